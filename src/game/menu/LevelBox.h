#pragma once
// The card of a level, with its number and stars. A tap opens the information about the battle. A locked level has a
// padlock, which shakes when the card is tapped.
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
  void addHopper();
  void addCrown();

  const int stage_, level_;
  bool locked_;
  base::Ref<platform::DisplayObject> lock_;
};

}  // namespace menu
