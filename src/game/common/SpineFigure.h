#pragma once
// A figure with a skeletal animation. It idles until another action is requested. The names of the actions are pinyin,
// as in the animation files.
#include "engine/forms/View.h"
#include "engine/resources/AssetTables.h"

namespace common {

class SpineFigure : public forms::View {
 public:
  static constexpr const char* kIdle = "DaiJi";

  SpineFigure(resources::SkeletonTable& table, std::uint32_t key, double mixSeconds = 0.1, const char* idle = kIdle)
      : table_(table), key_(key), mixSeconds_(mixSeconds), idle_(idle) {}
  void onCreate() override;

  void play();  // continues the animation after `stop`
  void stop();

  // These do nothing until the figure has loaded.
  void loop(const char* action);
  void once(const char* action);  // plays the action once, then idles
  void hold(const char* action);  // plays the action once, and keeps its last pose
  // Plays the action once, after the last one that was requested, or `delay` seconds after that one has begun.
  void then(const char* action, double delay = 0);

 protected:
  virtual void onLoaded() { loop(idle_); }
  void onDisposed() override;
  base::Ref<platform::SkeletonAnimation> figure_;

 private:
  resources::SkeletonTable& table_;
  const std::uint32_t key_;
  const double mixSeconds_;
  const char* const idle_;  // the action that is repeated while no other is requested
};

}  // namespace common
