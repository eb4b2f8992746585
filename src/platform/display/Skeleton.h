#pragma once
// Figures in parts that move by named animations. One data object serves many views and lives as long as the last.
//
// The JSON: {"box": [x, y, width, height],
//            "parts": [{"name", "in": index of the part it hangs on, "x", "y": joint, "alpha"}…],
//            "pictures": [{"name", "part", "x", "y": corner from the joint}…]   back to front
//            "animations": {name: {"length": s, "keys": {index: {channel: [time, value, time, value…]}}}}}
// Channels: x, y (added to the joint), turn, wide, tall, alpha. Scale and turn are handed down, alpha is not.
#include <array>
#include <map>
#include <optional>

#include "platform/display/DisplayObject.h"
#include "platform/display/Texture.h"

namespace platform {

class SkeletonData : public base::Object {
 public:
  // None when the JSON is unreadable. Pictures that the atlas lacks stay blank.
  static base::Ref<SkeletonData> fromJson(const base::Bytes& json, const base::Ref<TextureAtlas>& atlas);
  static base::Ref<SkeletonData> fromJson(const base::Bytes& json);  // may run on any thread; `dress` it afterwards
  void dress(const base::Ref<TextureAtlas>& atlas);

  enum Channel { kX, kY, kTurn, kWide, kTall, kAlpha, kChannels };
  using Pose = std::array<double, kChannels>;
  struct Part {
    int in = -1;
    double x = 0, y = 0, alpha = 1;
  };
  struct Piece {
    std::string name;
    int part;
    double x, y;
    base::Ref<Texture> texture = {};
  };
  struct Track {  // one channel of one part
    int part;
    Channel channel;
    std::vector<std::pair<double, double>> keys;  // time in s, value
    double at(double time) const;
  };
  struct Animation {
    double length = 0;  // s
    std::vector<Track> tracks;
  };

  const Animation* animation(const std::string& name) const;
  bool hasAnimation(const std::string& name) const { return animation(name); }

  base::Rect box;
  std::vector<Part> parts;
  std::vector<Piece> pieces;
  std::map<std::string, Animation> animations;
};

// Cross-fade times for ordered pairs of animations. Names that a skeleton lacks do no harm.
class SkeletonMix {
 public:
  SkeletonMix(double seconds = 0) : usual_(seconds) {}  // for every pair that has no time of its own
  void set(const std::string& from, const std::string& to, double seconds) { times_[{from, to}] = seconds; }
  double get(const std::string& from, const std::string& to) const {
    auto time = times_.find({from, to});
    return time == times_.end() ? usual_ : time->second;
  }

 private:
  double usual_;
  std::map<std::pair<std::string, std::string>, double> times_;
};

class SkeletonAnimation : public DisplayObject {
 public:
  explicit SkeletonAnimation(base::Ref<SkeletonData> data, SkeletonMix mix = {});
  void clearTracks();
  void setAnimation(const std::string& name, bool loop);  // unknown name: nothing happens
  // `delay` in s from the start of the previous entry; 0 = after its end.
  void addAnimation(const std::string& name, bool loop, double delay = 0);
  SkeletonData* data() const { return data_.get(); }

  void advanceTime(double seconds) override;
  base::Rect ownBounds() const override;
  void dispose() override;

 protected:
  void draw(Painter& painter) override;

 private:
  struct Entry {
    std::string name;
    const SkeletonData::Animation* animation;
    bool loop;
    double start, time = 0;  // s: of the previous entry's time, and its own
  };
  std::vector<SkeletonData::Pose> rest() const;
  void apply(const Entry& entry, std::vector<SkeletonData::Pose>& poses) const;
  void pose();

  base::Ref<SkeletonData> data_;
  SkeletonMix mix_;
  std::vector<Entry> entries_;   // the present one, then those that wait
  std::optional<Entry> fading_;  // what the present one takes over from
  double fade_ = 0, faded_ = 0;  // s
  std::vector<SkeletonData::Pose> poses_, from_;
};

}  // namespace platform
