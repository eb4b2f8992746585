#pragma once
// A movie of moving pictures with named parts and sounds, from one file of the package. Nothing in the file is run.
//
// The file is a zip with `page-0`, `page-1`… (pictures) and `movie.json`:
//   {"width", "height", "rate", "loop",
//    "pictures": [[page, x, y, width, height, left, top, density]…],
//    "frames": [[picture, a, b, c, d, tx, ty, alpha, picture, …]…],               back to front
//    "children": [{"name", "from", "to", "draws": [picture, a, b, c, d, tx, ty, alpha…]}…],
//    "sounds": [[frame, file]…], "languages": {"cn": [[picture, other]…]…}}
#include <functional>
#include <map>

#include "base/Value.h"
#include "platform/display/DisplayObject.h"
#include "platform/display/Texture.h"

namespace platform {

class Channel;
class Sound;

class NativeMovie : public Container {
 public:
  using Volume = std::function<double(const std::string& sound)>;  // from 0 to 1, by its file
  // None when unreadable. `language` chooses among lettered pictures. Without a `volume` all sounds are loud.
  static base::Ref<NativeMovie> fromBytes(
      const base::Bytes& file, const std::string& language = "en", Volume volume = {});
  // The same, with pages and sounds decoded beside the main thread; none when unreadable.
  static void load(
      const base::Life& life, const base::Bytes& file, const std::string& language, Volume volume,
      std::function<void(base::Ref<NativeMovie>)> done);
  ~NativeMovie() override;

  int currentFrame() const { return current_ + 1; }
  int totalFrames() const { return int(frames_.size()); }
  double framesPerSecond() const { return rate_; }
  base::Rect size() const { return {0, 0, width_, height_}; }
  void play();
  void stop();
  void gotoAndStop(int frame);                    // from 1
  base::Signal<>& entered() { return entered_; }  // after every frame
  // Parts are children by name; their `touched` tells presses, leaving and releases.

  void advanceTime(double seconds) override;
  void dispose() override;
  base::Rect ownBounds() const override { return size(); }

 protected:
  void draw(Painter& painter) override;

 private:
  struct Draw {
    int picture;
    base::Matrix place;
    double alpha;
  };
  class Part;
  struct Film;
  static std::vector<Draw> readDraws(const base::Value& flat);
  static base::Ref<NativeMovie> make(Film& film, const std::string& language, Volume volume);
  void readPictures(const Film& film);
  void changePictures(const base::Value& changes);  // to those of a language
  bool knows(const std::vector<Draw>& draws) const;
  base::Rect area(std::size_t picture) const;  // in units of the movie; empty for one that is missing
  void paint(Painter& painter, const std::vector<Draw>& draws);
  void enter(int frame);

  std::vector<base::Ref<Texture>> pictures_;
  std::vector<base::Point> corners_;  // upper left ones, in units of the picture
  std::vector<double> scales_;        // units for each of the texture's
  std::vector<std::vector<Draw>> frames_;
  std::vector<base::Ref<Part>> parts_;
  std::multimap<int, std::string> sounds_;
  std::map<std::string, std::shared_ptr<const Sound>> decoded_;
  Volume volume_;
  std::vector<base::Ref<Channel>> playing_;
  double width_ = 0, height_ = 0, rate_ = 15, time_ = 0;
  bool loop_ = false;
  int current_ = 0;
  base::Signal<> entered_;
};

}  // namespace platform
