#pragma once
// The game's side of a social network: logs the player in and out, posts results, lists friends and asks them for
// gifts. The texts of each network are in its `NetworkRow`. Subclasses know how the network sends posts and requests.
#include <optional>

#include "game/social/FriendLetters.h"
#include "game/social/ISns.h"
#include "game/social/NetworkRow.h"

namespace social {

// A result that the player posts on a social network.
struct SharedResult {
  int stage = 0, level = 0;
  int score = -1;   // the score of a challenge with its bonus, or -1 for a cleared level
  int points = -1;  // the score without the bonus
};

class SnsManager : public FriendLetters {
 public:
  // Factories for clients that the device itself provides, by network.
  inline static std::map<Network, std::function<base::Ref<ISns>()>> clientFactories;
  static void begin();  // fills `friendNetworks()` with the networks that are set up
  // Also works for networks that aren't set up. Their login only shows a message.
  static SnsManager& of(Network network);
  static std::vector<Network> sharers();  // the networks on which results can be posted
  // Logs out of the networks when the player logs out of the game. `accountNetwork`: the network of the player's
  // account, or `SNS_LOCAL`. `done` isn't called if the player stays logged in to the account's network.
  static void logoutAll(Network accountNetwork, Done done);

  SnsManager(Network network, base::Ref<ISns> client) : FriendLetters(network), client_(client) {}
  ISns* client() const { return client_.get(); }

  // Login to the game with the player's account on the network. The game service asks the network whether the access
  // token is valid.
  void loginAccount(Done done);
  // Repeats the last login when the game starts. If the network doesn't remember the player, opens the login form.
  void loginAtStart();
  void logoutAccount(Done done);  // logs out of the network; `done` isn't called if that fails

  // Login to the network only. The game account stays as it is.
  bool isLoggedIn() const override { return client_ && client_->isLoggedIn(); }
  void login(Done done) override;
  void logout(Done done) override;
  Events events() const override;

  void getFriendsList(std::function<void(const People* friends)> callback) override;
  void getPhoto(std::function<void(const std::string& address)> callback);  // the player's own photo, or ""

  void showRequestToFriendsForGift() override;  // asks all friends; subclasses let the player choose

  virtual bool canPost() const { return false; }       // whether results can be posted on this network
  virtual std::string gamePage() const { return ""; }  // address in invitations; "": the network has no invitations
  // These two log the player in first if necessary. They call `posted` only if the post was sent. Closing Facebook's
  // dialog counts as sent.
  void share(const SharedResult& result, Done posted);
  void postInviteFriendsShare(Done posted);

 protected:
  // Blocks input until the returned function is called, or until the network hasn't answered for `SNS_TIMEOUT_LIMIT`
  // ms. A later answer is still used, unless `giveUpLogin` has ended the login.
  std::function<void()> startWaiting(const std::string& text = "") const;
  void sendRequests(const std::string& words, const std::vector<std::string>& accounts, std::function<void()> endWait);
  void showRequestResult(int code, const std::string& error) const;  // tells the player whether the requests were sent
  // Shows `message` after a failure, `canceled` if the player has canceled, or the text for `kBusy`. The client's own
  // error only goes to the log.
  static void showError(int code, const std::string& error, const std::string& canceled, const std::string& message);

  struct Post {
    std::string name, text, page, picture;
    std::string successText = {};  // toast after the post was sent
  };
  virtual Post resultPost(const SharedResult&) const { return {}; }
  virtual Post invitationPost() const { return {}; }
  virtual void publish(const Post&, Callback) {}
  std::string photo() const override;

  base::Value profile_;  // the player's profile on the network; none until it is loaded

 private:
  const NetworkRow& row() const { return networkRow(network_); }
  void loginWithProfile(const base::Weak<base::Object>& previousAccount, Done done, std::function<void()> endWait);
  void post(const Post& post, Done posted, std::function<void()> answered = {});
  void clearProfile();

  const base::Ref<ISns> client_;
  std::optional<People> friends_;
};

std::string levelName(const SharedResult& result);  // such as "3-5"
std::string challengeName(const SharedResult& result);

}  // namespace social
