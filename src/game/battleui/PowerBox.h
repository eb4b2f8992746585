#pragma once
// One button of a battle: a magic for mana or an item from the stock. It shows its price or count, darkens while it
// cools down or the board is busy, and says why when it refuses.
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
    const char* picture;  // its name in the drawing
    const char* field;    // the drawing's field for its price or count
    int tooltip;
    int log;  // sub-type in the usage log; with 0 its use isn't logged
  };
  static const std::vector<Row>& magics();
  static const std::vector<Row>& items(bool versus = false);

  PowerBox(battle::Battle& battle, const resources::Drawing& drawing, const Row& row, bool locked = false)
      : battle_(battle), drawing_(drawing), row_(row), locked_(locked) {}
  void onCreate() override;
  base::Point middle() const;
  Power power() const { return row_.power; }

  // Called when the power has begun.
  std::function<void(PowerBox&)> used;
  // Called when an item has run out, to offer the player more of it.
  std::function<void(int item)> lacking;

 private:
  void follow();
  void use();
  void showText();
  void swing();

  battle::Battle& battle_;
  resources::Drawing drawing_;
  const Row& row_;
  const bool locked_;
  base::Ref<platform::Container> button_;
  base::Ref<media::BitmapMovie_Timer> hammer_;  // swings while the player aims
  base::Ref<platform::TextField> text_;
  base::Ref<platform::Quad> shade_;
  bool wasCooling_ = false;
  int shown_ = -1;
};

}  // namespace battleui
