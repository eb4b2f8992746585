#pragma once
// A level's card: its number and what was won there, or a lock, which shakes its head. A tap leads to the battle's
// information.
#include "engine/forms/View.h"

namespace menu {

class LevelBox : public forms::View {
 public:
  LevelBox(int stage, int level, bool locked) : stage_(stage), level_(level), locked_(locked) {}
  void onCreate() override;
  void unlock();
  void mouseClickHandler();

 private:
  void build();
  void addBottles();
  void addLock();
  void addBaby();
  void addCrown();

  const int stage_, level_;
  bool locked_;
  base::Ref<platform::DisplayObject> lock_;
};

}  // namespace menu
