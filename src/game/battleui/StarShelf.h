#pragma once
// The shelf on which the won star bottles stand. Each flies there from its cell.
#include "engine/forms/View.h"
#include "engine/resources/Drawing.h"
#include "rules/battle/JudgeStarManager.h"

namespace battleui {

class StarShelf : public forms::View {
 public:
  // Bottles fly in the layer above everything.
  StarShelf(const resources::Drawing& drawing, base::Ref<platform::Container> above)
      : drawing_(drawing.in("campaign")), above_(std::move(above)) {}
  void onCreate() override;

 private:
  void addStar(battle::StarModel& star);
  void shelve(const char* bottle, int star);
  void loseStar(battle::StarModel& star);

  const resources::Drawing drawing_;
  const base::Ref<platform::Container> above_;
};

}  // namespace battleui
