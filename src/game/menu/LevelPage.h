#pragma once
// The fifteen levels of a stage, in three rows.
#include "engine/forms/View.h"
#include "engine/resources/Drawing.h"

namespace menu {

class LevelPage : public forms::View {
 public:
  explicit LevelPage(int stage) : stage_(stage) {}
  void onCreate() override;

 private:
  void addCard(int level);
  int stage_;
};

}  // namespace menu
