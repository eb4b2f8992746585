#pragma once
// What friends on a network have sent: gifts to take, one from each a day, and asks to answer with a gift.
#include <optional>

#include "game/social/GiftPost.h"
#include "game/social/TickList.h"

namespace social {

class PageSNSHelpFriends : public forms::View {
 public:
  // `preloaded`: shown first, without asking for them.
  PageSNSHelpFriends(
      const resources::Drawing& drawing, int network, std::function<void()> close,
      std::optional<FriendsRequests> preloaded);
  void onCreate() override;

 private:
  void getFriendsAppRequests();
  void show(const FriendsRequests& requests, bool good = true);  // `good`: these are all
  void showPhotos(const IAppRequestHelper::People& people);
  void accept();

  const resources::Drawing drawing_;
  const int network_;
  const GiftPost post_;
  const base::Ref<IAppRequestHelper> friends_;
  const std::function<void()> close_;
  std::optional<FriendsRequests> preloaded_;
  FriendsRequests requests_;
  base::Ref<TickList> list_;
};

}  // namespace social
