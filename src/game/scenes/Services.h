#pragma once
// Functions through which modules call others whose headers they can't include. `game/shell/Wiring.cpp` sets them. By
// default, as in most tests, they do nothing, so callers needn't check whether a function is set.
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "game/scenes/Scenes.h"
#include "rules/profile/Networks.h"

namespace common {
class MenuPage;
}

namespace scenes {

template <class Request>
struct SceneFactory {
  // Loads the resources of the scene before `make` creates it.
  std::function<void(const Request& request, const base::Life& life, Done done)> load = {};
  std::function<base::Ref<Scene>(const Request& request, Done built)> make = {};
  bool opensCurtain = true;  // the curtain opens when the scene is built; otherwise the scene has to call `openCurtain`
};

// The progress bar of a download.
struct LoadingBar {
  std::function<void()> show = [] {}, remove = [] {};
  std::function<void(std::size_t loaded, std::size_t total)> move = {};
};

struct Services {
  static constexpr auto doNothing = [](const auto&...) {};
  static constexpr auto closeNow = [](const Done& closed) { closed(); };

  SceneFactory<Title> title;
  SceneFactory<Menu> menu;
  std::map<arena::Mode::Kind, SceneFactory<Battle>> battles;
  SceneFactory<Battle>& battle(arena::Mode::Kind mode) { return battles[mode]; }

  std::function<void(const Profile& request)> enterGame = doNothing;
  std::function<void(const std::string& code)> switchLanguage = doNothing;

  std::function<void(int page)> openLogin = doNothing;  // pages: 0 log in, 1 register
  // If the player has typed an invite code into the login form, shows the page with it, and returns it. Returns "" if
  // the field is empty, and nothing if there is no such field.
  std::function<std::optional<std::string>()> showInviteCode = [] { return std::nullopt; };
  // Repeats the last login with an account of the network. If the network doesn't remember the player, opens the login
  // form.
  std::function<void(profile::Network network)> login = doNothing;
  // Logs out of the social networks when the player leaves an account of `network`. `left` isn't called if the player
  // stays logged in.
  std::function<void(profile::Network network, Done left)> leaveNetworks = [](auto, const Done& left) { left(); };
  std::function<void(bool toPlay, bool online, std::function<void(int mode)> chosen)> chooseDifficulty = doNothing;
  std::function<void()> openingMovie = doNothing, settings = doNothing;

  // Factories of the menu's pages. The meaning of `detail` depends on the page.
  std::map<Page, std::function<base::Ref<common::MenuPage>(int detail)>> pages;
  std::function<void(Page page, int detail)> openPage = doNothing;  // works only while the menu is shown
  std::function<void(Done closed)> challengeOpened = closeNow;      // tells the player that the challenge is open now
  // Shows a help page that ignores touches during a lesson; -1 closes it.
  std::function<void(int page)> lessonHelp = doNothing;
  LoadingBar downloadBar;
  // Whether the last versus battle has raised the player's level, and the player hasn't been told yet.
  std::function<bool()> isSelfPVPLevelUp = [] { return false; };
};

inline Services& services() {
  static Services all;
  return all;
}

}  // namespace scenes
