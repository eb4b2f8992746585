#pragma once
// Lists what friends on a network have sent: gifts, of which the player can take one per friend and day, and requests,
// which can be answered with a gift.
#include <optional>

#include "game/social/GiftInbox.h"
#include "game/social/TickList.h"

namespace social {

class PageSNSHelpFriends : public forms::View {
 public:
  // `preloaded`: requests that are shown first, without asking the network.
  PageSNSHelpFriends(
      const resources::Drawing& drawing, Network network, std::function<void()> close,
      std::optional<FriendsRequests> preloaded);
  void onCreate() override;
  void load();  // loads the list, unless it is already shown; input is blocked meanwhile

 private:
  void getFriendsAppRequests();
  void show(const FriendsRequests& requests, bool good = true);  // `good`: the list could be loaded
  void showPhotos(const IAppRequestHelper::People& people);
  void accept();

  const resources::Drawing drawing_;
  const Network network_;
  const GiftInbox inbox_;
  const base::Ref<IAppRequestHelper> friendNetwork_;
  const std::function<void()> close_;
  std::optional<FriendsRequests> requests_;  // those in the list; null until it is shown
  base::Ref<TickList> list_;
};

}  // namespace social
