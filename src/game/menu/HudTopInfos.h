#pragma once
// The menu's upper bar: gold, then either diamonds or hearts with the time until the next one, and the small buttons.
#include "engine/core/Event.h"
#include "engine/forms/View.h"
#include "engine/media/TextFieldDigit.h"
#include "engine/resources/Drawing.h"
#include "game/common/MenuPage.h"
#include "game/menu/Cards.h"
#include "game/menu/HudInviteFriendsHandler.h"
#include "game/menu/HudMailBtn.h"

namespace menu {

class HudMenuMain;

class HudTopInfos : public forms::View {
 public:
  explicit HudTopInfos(HudMenuMain& menu);
  void onCreate() override;
  void show(common::Counter counter);
  void tweenBtnInviteGiftToAppear();
  void setBtnMouse(bool enabled);

 private:
  // A group of counters and buttons, and the drawing in the state that shows them.
  struct Group {
    base::Ref<media::Sprite> view;
    resources::Drawing drawing;
  };
  Group addGroup(const char* state = "");
  void addFriends();
  void addNetworks();
  void addDiamonds();
  void addHearts();
  void addButton(const Group& group, const char* picture, int log, std::function<void()> press);
  base::Ref<media::TextFieldDigit> addDigits(const Group& group, const char* name);
  base::Ref<media::TextFieldDigit> addMoney(
      const Group& group, const char* name, core::Event<> changed, int (*value)());
  void showTimer();
  void showBonus();

  HudMenuMain& menu_;
  const resources::Drawing drawing_;
  base::Ref<media::Sprite> buttons_, diamonds_, hearts_;
  base::Ref<media::TextFieldDigit> diamondCount_;
  base::Ref<platform::DisplayObject> bonus_;
  base::Ref<platform::TextField> timer_;
  base::Ref<HudInviteFriendsHandler> invitations_;
};

}  // namespace menu
