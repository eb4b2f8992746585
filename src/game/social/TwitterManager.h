/*
 * Fits Twitter into the game's common handling of social networks, with direct messages for gift
 * requests and tweets for posts. The base class gets the client for the general calls, while this
 * class uses it for messages and tweets.
 */
#pragma once
// On this network, gift requests are direct messages. `GiftText` appends the request's data to the text.
#include "engine/config/ConfigDynamic.h"
#include "game/social/SnsManager.h"
#include "game/social/Twitter.h"

namespace social {

class TwitterManager : public SnsManager {
 public:
  explicit TwitterManager(base::Ref<Twitter> client);

  void getFriendsAppRequests(
      std::function<void(bool good, const FriendsRequests& requests)> callback, bool waits = true) override;
  void deleteFriendsAppRequests(const std::string& request, std::function<void(bool deleted)> callback) override;
  void showRequestToFriendsForGift() override;

  bool canPost() const override { return true; }
  std::string gamePage() const override { return config::ConfigDynamic::DEFAULT_CHROME_GAME_PAGES_URL; }

 protected:
  std::string pageInLetters() const override { return config::ConfigDynamic::DEFAULT_TWITTER_GAME_PAGES_URL; }
  void send(
      GiftType type, const std::string& words, const std::vector<std::string>& people,
      std::function<void(int sent)> callback) override;
  Post resultPost(const SharedResult& result) const override;
  Post invitationPost() const override;
  // `successText` isn't passed on; the client only reports through the callback whether the tweet
  // was made.
  void publish(const Post& post, Callback callback) override {
    twitter_->tweet(post.page, post.text, std::move(callback));
  }

 private:
  // The same client as the base class has, kept with its full type because `tweet` and the direct
  // message functions belong to `Twitter` itself.
  const base::Ref<Twitter> twitter_;
};

}  // namespace social
