#pragma once
// The fifteen levels of a stage, in three rows.
#include "engine/resources/Drawing.h"
#include "game/common/MenuPage.h"

namespace menu {

class PageLevelSelect : public common::MenuPage {
 public:
  explicit PageLevelSelect(int stage) : stage_(stage) {}
  void onCreate() override;

 private:
  void addCard(int level);
  int stage_;
};

}  // namespace menu
