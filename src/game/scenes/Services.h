#pragma once
// What the rooms of the game do for one another. A room that offers a service hands it in, in `game/shell/Wiring.cpp`.
// Where none has, the player is told why nothing happens.
#include <array>
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/forms/Toast.h"
#include "game/scenes/Scenes.h"

namespace common {
class MenuPage;
}

namespace scenes {

constexpr int kOwnAccount = -1;  // beside the networks' numbers: 0 Facebook, 1 Twitter, 2 Google

template <class Request>
struct Maker {
  // Loads what the scene will need, so that it finds everything in memory.
  std::function<void(const Request& request, const base::Life& life, Done done)> load = {};
  std::function<base::Ref<Scene>(const Request& request, Done built)> make = {};
  bool opens = true;  // the curtain opens when the scene is built; otherwise the scene has to call `uncover`
};

// A result that a player shows to his friends.
struct Shared {
  int stage = 0, level = 0;
  int score = -1;   // the score of a challenge with its bonus, or -1 for a cleared level
  int points = -1;  // the score without the bonus
};
struct Sharer {
  int network;
  // Signs the player in first; `posted` is called only when the result was posted, or he has closed Facebook's dialog.
  std::function<void(const Shared& what, Done posted)> post;
};

// How far a downloaded pack has come.
struct LoadingBar {
  std::function<void()> show = [] {}, remove = [] {};
  std::function<void(std::size_t loaded, std::size_t total)> move = {};
};

struct Services {
  Maker<Title> title;
  Maker<Menu> menu;
  std::array<Maker<Battle>, 4> battles;
  Maker<Battle>& battle(Mode mode) { return battles[std::size_t(mode)]; }

  std::function<void(const Profile& request)> enterGame;
  std::function<void()> exitGame;  // ends the program
  std::function<void(const std::string& code)> switchLanguage;

  std::function<void(int page)> openLogin;  // 0 log in, 1 register
  // What stands in the field for a friend's invite code, while there is such a field; the player then sees it.
  std::function<std::optional<std::string>()> showInviteCode;
  // Without `loggedIn` the network signs in by itself, as it did the last time.
  std::function<void(int network, Done loggedIn)> login;
  std::function<void(Done loggedOut)> logout;  // `loggedOut` isn't called when the player stays signed in
  std::function<void()> automaticLogin;
  // The way out of the networks for a player whose account belongs to this one. `left` isn't called when he stays.
  std::function<void(int network, Done left)> leaveNetworks;
  std::function<void(std::function<void(bool online)>)> checkOnline;
  std::vector<Sharer> sharers;  // those that are set up, in the order of their buttons
  std::function<void(bool toPlay, bool online, std::function<void(int mode)> chosen)> chooseDifficulty;
  std::function<void()> inviteFriends, openingMovie, settings;

  // The menu's pages; `detail` is their own matter. One that nobody makes comes later, as the player is told.
  std::map<Page, std::function<base::Ref<common::MenuPage>(int detail)>> pages;
  std::function<void(Page page, int detail)> openPage;  // can be called while the menu is shown
  // What its small buttons open. Two of them look again at what is due once that has closed.
  std::function<void(Done closed)> dailyAwards, firstRecharge;
  std::function<void()> promotions, mail;
  std::function<void()> calendar;                    // shows it if the player hasn't seen today's
  std::function<void(Done closed)> challengeOpened;  // tells the player in the menu that the challenge is open
  std::function<bool(int award)> isAwardWaiting;     // whether this daily award can be fetched; -1 asks for any
  std::function<void(int network)> gifts;            // 99: the player's own, without a network
  std::function<void(int page)> help;
  std::function<void(int page)> lessonHelp;  // without touches, while the battle goes on; -1 closes it
  LoadingBar packBar;
  // The last versus battle brought a new level, which the player hasn't been shown yet.
  std::function<bool()> isSelfPVPLevelUp;
};

inline Services& services() {
  static Services all;
  return all;
}

template <class... Parameters, class... Arguments>
void ask(const std::function<void(Parameters...)>& service, const std::string& absent, Arguments&&... arguments) {
  if (service)
    service(std::forward<Arguments>(arguments)...);
  else
    forms::toast(absent);
}

}  // namespace scenes
