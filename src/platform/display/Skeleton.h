#pragma once
// Figures in parts that move by named animations. One data object serves many views and lives as long as the last.
#include <map>

#include "platform/display/DisplayObject.h"
#include "platform/display/Texture.h"

namespace platform {

class SkeletonData : public base::Object {
 public:
  // None when the JSON is unreadable. Pictures that the atlas lacks stay blank.
  static base::Ref<SkeletonData> fromJson(const base::Bytes& json, base::Ref<TextureAtlas> atlas);
  virtual bool hasAnimation(std::string_view name) const = 0;
  virtual double length(std::string_view name) const = 0;  // s
  virtual std::vector<std::string> animations() const = 0;
};

// Cross-fade times for ordered pairs of animations. Names that a skeleton lacks do no harm.
class SkeletonMix {
 public:
  void set(std::string_view from, std::string_view to, double seconds) { times_[{std::string(from), std::string(to)}] = seconds; }
  double get(const std::string& from, const std::string& to) const {
    auto time = times_.find({from, to});
    return time == times_.end() ? 0 : time->second;
  }

 private:
  std::map<std::pair<std::string, std::string>, double> times_;
};

class SkeletonAnimation : public DisplayObject {
 public:
  SkeletonAnimation(base::Ref<SkeletonData> data, SkeletonMix mix);
  void clearTracks();
  void setAnimation(std::string_view name, bool loop);  // unknown name: nothing happens
  // `delay` in s from the start of the previous entry; 0 = after its end.
  void addAnimation(std::string_view name, bool loop, double delay = 0);
  const std::string& currentAnimation() const;
  SkeletonData* data() const;

  void advanceTime(double seconds) override;
  base::Rect ownBounds() const override;  // of its resting pose: known before it is shown
  void dispose() override;

 protected:
  void draw(Painter& painter) override;

 private:
  struct State;
  std::shared_ptr<State> state_;
};

}  // namespace platform
