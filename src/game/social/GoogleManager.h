#pragma once
// On this network, gift requests are letters between accounts of the game, and there are no posts.
#include "game/social/Google.h"
#include "game/social/SnsManager.h"

namespace social {

class GoogleManager : public SnsManager {
 public:
  explicit GoogleManager(base::Ref<Google> client);
  void showRequestToFriendsForGift() override;

 private:
  const base::Ref<Google> google_;
};

}  // namespace social
