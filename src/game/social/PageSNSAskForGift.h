#pragma once
// Shows how many gifts the player has, and buttons that open one, exchange it for hearts, or ask friends for more.
#include "engine/forms/View.h"
#include "engine/resources/Drawing.h"
#include "game/social/Friends.h"

namespace social {

class PageSNSAskForGift : public forms::View {
 public:
  PageSNSAskForGift(const resources::Drawing& drawing, Network network, std::function<void()> close)
      : drawing_(drawing), network_(network), close_(std::move(close)) {}
  void onCreate() override;

 private:
  void openGift();
  void exchangeGift();
  void addGifts();
  void addNetwork();
  void setGiftState();
  void setLoginState();
  bool isLoggedIn() const { return friendNetwork_ && friendNetwork_->isLoggedIn(); }

  const resources::Drawing drawing_;
  const Network network_;
  const std::function<void()> close_;
  const base::Ref<IAppRequestHelper> friendNetwork_ =
      friendNetworks().contains(network_) ? friendNetworks()[network_] : nullptr;
  base::Ref<platform::TextField> count_;
  base::Ref<media::Sprite> open_, exchange_, logout_;
  base::Ref<platform::DisplayObject> connect_, ask_;
};

}  // namespace social
