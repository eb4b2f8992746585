#pragma once
// A figure in parts that idles until something else is asked of it.
#include "engine/forms/View.h"
#include "engine/resources/AssetTables.h"

namespace common {

class SpineFigure : public forms::View {
 public:
  static constexpr const char* kIdle = "DaiJi";

  SpineFigure(resources::SkeletonTable& table, std::uint32_t key, double mix = 0.1, const char* idle = kIdle)
      : table_(table), key_(key), mix_(mix), idle_(idle) {}
  void onCreate() override;

  void play();  // lets the figure move on after `stop` has frozen it
  void stop();

  // These do nothing until the figure has loaded.
  void loop(const char* action);
  void once(const char* action);  // plays the action once, and then idles
  void hold(const char* action);  // plays the action once, and stays in its last pose
  // Plays the action once, after the present one, or `delay` seconds after the present one began.
  void then(const char* action, double delay = 0);

 protected:
  virtual void arrived() { loop(idle_); }
  void ended() override;
  base::Ref<platform::SkeletonAnimation> figure_;

 private:
  resources::SkeletonTable& table_;
  const std::uint32_t key_;
  const double mix_;
  const char* const idle_;  // the action that it repeats while nothing else is asked of it
};

}  // namespace common
