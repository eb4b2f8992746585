#pragma once
// Posts and gift requests open the network's own dialogs. The network keeps each request until the game deletes it.
#include "engine/config/ConfigDynamic.h"
#include "game/social/Facebook.h"
#include "game/social/SnsManager.h"

namespace social {

class FacebookManager : public SnsManager {
 public:
  explicit FacebookManager(base::Ref<Facebook> client);

  void getFriendsAppRequests(
      std::function<void(bool good, const FriendsRequests& requests)> callback, bool waits = true) override;
  void deleteFriendsAppRequests(const std::string& request, std::function<void(bool deleted)> callback) override;
  void meetFriendsGiftRequest(const FriendsRequests& requests, Done done) override;
  void showRequestToFriendsForGift() override;

  bool canPost() const override { return true; }
  std::string gamePage() const override { return config::ConfigDynamic::DEFAULT_FACEBOOK_GAME_PAGES_URL; }
  // Posts the score to the network's own ranking. Not called by the game today.
  void uploadChallengeScoreToFacebook(int score, Done posted);

 protected:
  Post resultPost(const SharedResult& result) const override;
  Post invitationPost() const override;
  void publish(const Post& post, Callback callback) override;

 private:
  FriendsRequests filterRequests(const base::Value& requests);

  const base::Ref<Facebook> facebook_;
};

}  // namespace social
