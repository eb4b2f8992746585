#pragma once
// What the game does with a social network, the same with each: signs players in and out, posts their results, knows
// their friends, asks for gifts. What differs is a `NetworkRow`, and how a network carries posts and requests.
#include <optional>

#include "game/scenes/Services.h"
#include "game/social/FriendLetters.h"
#include "game/social/ISns.h"
#include "game/social/NetworkRow.h"

namespace social {

class SnsManager : public FriendLetters {
 public:
  // Networks for which a device has a client of its own, by their numbers.
  inline static std::map<int, std::function<base::Ref<ISns>()>> ofDevice;
  static void begin();                 // with those that are set up, which stand in `friends()` from then on
  static SnsManager& of(int network);  // any network; one that isn't set up tells the player so
  static std::vector<scenes::Sharer> sharers();
  // For who logs out of the game, with an account of network `own`, if of any. Not answered when the player stays.
  static void leaveAll(int own, Done left);

  SnsManager(int network, base::Ref<ISns> client) : FriendLetters(network), network_(network), client_(client) {}
  ISns* client() const { return client_.get(); }

  // An account of the game, for which the network vouches. The game service asks it whose the access token is.
  void loginAccount(Done in);
  void loginAgain();             // at a start: without the player where the network allows it, else by the form
  void logoutAccount(Done out);  // the network's part of it; not answered when the player stays

  // The network alone.
  bool isLoggedIn() const override { return client_ && client_->isLoggedIn(); }
  void login(Done done) override;
  void logout(Done done) override;
  Events events() const override;

  void getFriendsList(std::function<void(const People* friends)> answer) override;
  void getPhoto(std::function<void(const std::string& address)> answer);  // the player's own, or ""

  void showRequestToFriendsForGift() override;  // asks all friends, as the network has no page to choose them on

  // These sign the player in first, and answer only when something was posted, or he has closed Facebook's dialog.
  virtual bool posts() const { return false; }
  virtual std::string gamePage() const { return ""; }  // where friends find the game; none: nobody is invited there
  void share(const scenes::Shared& what, Done posted);
  void postInviteFriendsShare(Done posted);

 protected:
  enum Log { kInvited = 1, kAsked = 2, kGiven = 3 };
  void log(Log what) const;
  // Input is off until the returned function is called, and for `SNS_TIMEOUT_LIMIT` at most. A late answer counts.
  std::function<void()> wait(const std::string& text = "") const;
  void ask(const std::string& words, const std::vector<std::string>& accounts, std::function<void()> end);
  void asked(int code, const std::string& error) const;  // tells how asking friends for a gift went
  // Players read the same with every network; what its client says is for the log. True: something went wrong.
  static bool tellFailure(int code, const std::string& error, const std::string& canceled, const std::string& sentence);

  struct Post {
    std::string name, text, page, picture;
    std::string done = {};  // what the player reads then
  };
  virtual Post result(const scenes::Shared&) const { return {}; }
  virtual Post invitation() const { return {}; }
  virtual void publish(const Post&, Callback) {}
  std::string photo() const override;

 private:
  const NetworkRow& row() const { return networkRow(network_); }
  void identify(const base::Weak<base::Object>& before, Done in, std::function<void()> end);
  void post(const Post& post, Done posted, std::function<void()> answered = {});
  void forget();

  const int network_;
  const base::Ref<ISns> client_;
  base::Value profile_;
  std::optional<People> friends_;
};

// "3-5", and the name of the challenge that is fought there.
std::string levelName(const scenes::Shared& what);
std::string challengeName(const scenes::Shared& what);

}  // namespace social
