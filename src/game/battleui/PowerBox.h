#pragma once
// One button of a battle, for a magic that costs mana or an item from the player's stock. It shows the price or the
// count. A shade covers the button while the power cools down, or has to wait until the board is at rest. If the power
// can't be used, a message usually says why.
#include "engine/forms/View.h"
#include "engine/media/BitmapMovie.h"
#include "engine/resources/Drawing.h"
#include "rules/battle/Battle.h"

namespace battleui {

class PowerBox : public forms::View {
 public:
  using Power = battle::Powers::Power;
  struct Row {
    Power power;
    const char* picture;  // name of the button's image in the drawing
    const char* field;    // field in the drawing for the price or the count
    int tooltipIndex;
    int logCode;  // code for the usage log; 0: not logged
  };
  static const std::vector<Row>& magics();
  static const std::vector<Row>& items(bool versus = false);

  PowerBox(battle::Battle& battle, const resources::Drawing& drawing, const Row& row, bool locked = false)
      : battle_(battle), drawing_(drawing), row_(row), locked_(locked) {}
  void onCreate() override;
  base::Point middle() const;
  Power power() const { return row_.power; }

  // Called when the power has been used, or the hammer has been picked up.
  std::function<void(PowerBox&)> used;
  // Called when the player taps an item that has run out, to offer more of it.
  std::function<void(int item)> offerItem;

 private:
  void update();
  void flash();
  void use();
  void showText();
  void animateHammer();

  battle::Battle& battle_;
  resources::Drawing drawing_;
  const Row& row_;
  const bool locked_;
  base::Ref<platform::Container> button_;
  base::Ref<media::BitmapMovie_Timer> hammer_;  // swings while the player aims the hammer
  base::Ref<platform::TextField> text_;
  base::Ref<platform::Quad> shade_;
  bool isCoolingDown_ = false;
  int shownNumber_ = -1;
};

}  // namespace battleui
