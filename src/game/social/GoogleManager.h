#pragma once
// On this network, gift requests are letters between accounts of the game, and there are no posts.
#include "engine/config/ConfigDynamic.h"
#include "game/social/Google.h"
#include "game/social/SnsManager.h"

namespace social {

class GoogleManager : public SnsManager {
 public:
  explicit GoogleManager(base::Ref<Google> client);
  void showRequestToFriendsForGift() override;

 protected:
  std::string pageInLetters() const override { return config::ConfigDynamic::DEFAULT_CHROME_GAME_PAGES_URL; }

 private:
  const base::Ref<Google> google_;
};

}  // namespace social
