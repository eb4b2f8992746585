#pragma once
// An animated movie with sounds and named parts that take touches. Its file has no scripts, only data.
//
// The file is a zip with the images `page-0`, `page-1`… and `movie.json`:
//   {"width", "height", "rate", "loop",
//    "pictures": [[page, x, y, width, height, left, top, density]…],
//    "frames": [[picture, a, b, c, d, tx, ty, alpha, picture, …]…],               back to front
//    "children": [{"name", "from", "to", "draws": [picture, a, b, c, d, tx, ty, alpha…]}…],
//    "sounds": [[frame, file]…], "languages": {"cn": [[picture, replacement]…]…}}
// A picture is a rectangle of a page, in pixels. `density` is how many of its pixels make one unit of the movie. `left`
// and `top` are its upper left corner in these units, before the matrix of a draw applies.
//
// A draw is eight numbers: the index of a picture, a matrix (a, b, c, d, tx, ty) and an opacity. A frame lists its
// draws from back to front.
//
// Frames count from 1. `from` and `to` are the first and the last frame that show a child.
#include <functional>
#include <map>

#include "base/Value.h"
#include "platform/display/DisplayObject.h"
#include "platform/display/Texture.h"

namespace platform {

class Channel;
class Sound;

class TimelineMovie : public Container {
 public:
  using Volume = std::function<double(const std::string& sound)>;  // 0 to 1, for a sound file
  // Null if unreadable. `language` selects the images that contain text. Without `volume`, all sounds have full volume.
  static base::Ref<TimelineMovie> fromBytes(
      const base::Bytes& file, const std::string& language = "en", Volume volume = {});
  // The same, but images and sounds are decoded in the background. `done` gets null if the file is unreadable.
  static void load(
      const base::Life& life, const base::Bytes& file, const std::string& language, Volume volume,
      std::function<void(base::Ref<TimelineMovie>)> done);
  ~TimelineMovie() override;

  int currentFrame() const { return current_ + 1; }
  int totalFrames() const { return int(frames_.size()); }
  double framesPerSecond() const { return rate_; }
  base::Rect size() const { return {0, 0, width_, height_}; }
  void play();
  void stop();
  void gotoAndStop(int frame);                          // the first frame is 1
  base::Signal<>& frameEnded() { return frameEnded_; }  // sent whenever a frame's time is over, even the last one's
  // The named parts are children: `childByName` finds them, and their signal `touched` reports touches.

  void advanceTime(double seconds) override;
  void dispose() override;
  base::Rect ownBounds() const override { return size(); }

 protected:
  void draw(Painter& painter) override;

 private:
  struct Draw {
    int picture;
    base::Matrix matrix;
    double alpha;
  };
  struct Piece {  // null and empty if its page is missing
    base::Ref<Texture> texture;
    base::Rect area;  // in the movie, before the matrix of a draw applies
  };
  class Part;
  struct Content;
  static std::vector<Draw> readDraws(const base::Value& flat);
  static base::Ref<TimelineMovie> make(Content& content, const std::string& language, Volume volume);
  void readPictures(const Content& content);
  void localizePictures(const base::Value& changes);  // replaces images with those of a language
  bool hasAllPictures(const std::vector<Draw>& draws) const;
  void paint(Painter& painter, const std::vector<Draw>& draws);
  void showFrame(int frame);

  std::vector<Piece> pictures_;
  std::vector<std::vector<Draw>> frames_;
  std::vector<base::Ref<Part>> parts_;
  std::multimap<int, std::string> sounds_;
  std::map<std::string, std::shared_ptr<const Sound>> decoded_;
  Volume volume_;
  std::vector<base::Ref<Channel>> playing_;
  double width_ = 0, height_ = 0, rate_ = 15, time_ = 0;
  bool loop_ = false;
  int current_ = 0;
  base::Signal<> frameEnded_;
};

}  // namespace platform
