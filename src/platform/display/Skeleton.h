#pragma once
// Skeletal animation: figures of jointed parts, with named animations. Many `SkeletonAnimation` objects on the screen
// share one `SkeletonData`.
//
// The JSON: {"box": [x, y, width, height],
//            "parts": [{"name", "in": index of the parent part, "x", "y": joint, "alpha"}…],
//            "pictures": [{"name", "part", "x", "y": upper left corner, relative to the joint}…]   back to front
//            "animations": {name: {"length": s, "keys": {index of a part: {channel: [time, value, time, value…]}}}}}
// Channels: x and y (offset of the joint), turn (rotation in degrees), wide and tall (scale), alpha. A part moves with
// its parent, but doesn't inherit its alpha.
#include <array>
#include <map>
#include <optional>

#include "platform/display/DisplayObject.h"
#include "platform/display/Texture.h"

namespace platform {

class SkeletonData : public base::Object {
 public:
  // Null if the JSON is invalid. Images that the atlas lacks aren't drawn.
  static base::Ref<SkeletonData> fromJson(const base::Bytes& json, const base::Ref<TextureAtlas>& atlas);
  // Can be called on any thread, but doesn't set the images: call `setTextures` on the main thread afterwards.
  static base::Ref<SkeletonData> fromJson(const base::Bytes& json);
  void setTextures(const base::Ref<TextureAtlas>& atlas);

  enum Channel { kX, kY, kRotation, kScaleX, kScaleY, kAlpha, kChannels };
  using Pose = std::array<double, kChannels>;
  struct Part {
    int parentIndex = -1;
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

// How long the change from one animation to another takes. It can contain names that a skeleton lacks.
class SkeletonMix {
 public:
  SkeletonMix(double seconds = 0) : defaultTime_(seconds) {}  // default for pairs without their own time
  void set(const std::string& from, const std::string& to, double seconds) { times_[{from, to}] = seconds; }
  double get(const std::string& from, const std::string& to) const {
    auto time = times_.find({from, to});
    return time == times_.end() ? defaultTime_ : time->second;
  }

 private:
  double defaultTime_;
  std::map<std::pair<std::string, std::string>, double> times_;
};

class SkeletonAnimation : public DisplayObject {
 public:
  explicit SkeletonAnimation(base::Ref<SkeletonData> data, SkeletonMix mix = {});
  void clearTracks();
  void setAnimation(const std::string& name, bool loop);  // ignores unknown names
  // Queues an animation. It starts `delay` seconds after the previous one has started. If `delay` is 0, it starts when
  // the previous one ends, or finishes its current repetition.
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
    double start;     // s from the start of the previous entry
    double time = 0;  // s that have passed since it started
  };
  std::vector<SkeletonData::Pose> restPoses() const;
  void apply(const Entry& entry, std::vector<SkeletonData::Pose>& poses) const;
  void updatePoses();

  base::Ref<SkeletonData> data_;
  SkeletonMix mix_;
  std::vector<Entry> entries_;                 // the current animation, then the queued ones
  std::optional<Entry> previous_;              // the previous animation, during the change to the current one
  double fadeDuration_ = 0, fadeElapsed_ = 0;  // duration of that change, and time since it began, in s
  std::vector<SkeletonData::Pose> poses_, previousPoses_;
};

}  // namespace platform
