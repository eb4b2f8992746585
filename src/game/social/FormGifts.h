#pragma once
// A form with two pages: the first shows the player's own gifts, the second what friends on one network have sent.
// Without a network, there is only the first page.
#include "engine/forms/DragStrip.h"
#include "engine/forms/PageIndex.h"
#include "engine/forms/Window.h"
#include "engine/resources/ScreenAtlases.h"
#include "game/social/PageSNSAskForGift.h"
#include "game/social/PageSNSHelpFriends.h"

namespace social {

class FormGifts : public forms::Window<FormGifts> {
 public:
  struct Request {
    Network network = SNS_GIFT;
    int page = 0;                                  // 0: the player's own gifts; 1: what friends have sent
    std::optional<FriendsRequests> requests = {};  // for page 1, if they have already been loaded
    std::function<void()> closed = {};
  };
  // Opens the form. If it is already open, it stays as it is. In both cases `closed` is called when it closes.
  static void getInstance(Request request);
  explicit FormGifts(Request request) : Window("FormFacebook"), request_(std::move(request)) {}
  static auto& art() { return resources::FormSNSResourceManager; }

 private:
  void build() override;
  void onOpened() override;
  void onDisposed() override;
  bool hasFriends() const { return friendNetworks().contains(request_.network); }
  void showPages();
  void handleRest();
  void turnTo(int page);

  Request request_;
  std::vector<std::function<void()>> closedCallbacks_;
  base::Ref<forms::DragStrip> strip_;
  base::Ref<PageSNSAskForGift> ownGifts_;
  base::Ref<PageSNSHelpFriends> friendsGifts_;
  base::Ref<forms::PageIndex> arrows_;
};

}  // namespace social
