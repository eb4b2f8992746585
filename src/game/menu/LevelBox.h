#pragma once
// The card of a level, with its number and stars. A tap opens the information about the battle. A locked level has a
// padlock instead.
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
  void addStars();
  void addLock();
  void addCrown();

  const int stage_, level_;
  bool locked_;
};

}  // namespace menu
