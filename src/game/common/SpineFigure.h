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

  void play();  // goes on after `stop`, which freezes it
  void stop();

  // Before the figure is there, these do nothing.
  void loop(const char* action);
  void once(const char* action);                    // then it idles
  void hold(const char* action);                    // keeps the last pose
  void then(const char* action, double delay = 0);  // once, after the present one, or so many s after its start

 protected:
  virtual void arrived() { loop(idle_); }
  void ended() override;
  base::Ref<platform::SkeletonAnimation> figure_;

 private:
  resources::SkeletonTable& table_;
  const std::uint32_t key_;
  const double mix_;
  const char* const idle_;  // what it does between all else
};

}  // namespace common
