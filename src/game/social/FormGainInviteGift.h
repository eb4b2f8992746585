#pragma once
// The window in which players collect their awards for invitations.
#include "engine/forms/Window.h"
#include "engine/resources/ScreenAtlases.h"
#include "game/social/InviteCodeManager.h"
#include "game/social/TickList.h"

namespace social {

// Gifts for having invited friends, and for having registered with a friend's invite code.
class FormGainInviteGift : public forms::Window<FormGainInviteGift> {
 public:
  static auto& art() { return resources::FormSNSResourceManager; }
  FormGainInviteGift() : Window("FormFacebook") { name = "FormGainInviteGift"; }

 private:
  void build() override;
  void handleAwardsChanged();
  void refresh();
  void accept();
  base::Ref<TickList> list_;
  std::vector<InviteGiftData> awards_;
};

}  // namespace social
