#pragma once
// The shelf for the stars that the player has won in this battle. Each is drawn as a bottle, and flies there from its
// gem.
#include "engine/forms/View.h"
#include "engine/resources/Drawing.h"
#include "rules/battle/JudgeStarManager.h"

namespace battleui {

class StarShelf : public forms::View {
 public:
  // The bottles fly in the top layer, `above`.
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
