#pragma once
// What the title screen asks of the shell, of the game service and of the social networks. They hand themselves in;
// where nobody has, the player hears why nothing happens.
#include <functional>
#include <string>

#include "engine/core/Event.h"
#include "engine/forms/RaiseTipsManager.h"

namespace accounts {

inline constexpr core::Event kLocalDataReset{"event_local_data_reset"};  // the local slot is empty

constexpr int kOwnAccount = -1;  // beside the networks' numbers: 0 Facebook, 1 Twitter, 2 Google

struct Services {
  // Difficulty mode (-1: the stored one), account ("": the local slot), page of the menu, and what runs once the
  // curtain has closed.
  std::function<void(int mode, const std::string& account, int page, std::function<void()> covered)> enterGame;
  std::function<void()> exitGame, leaveGame;  // ends the program; goes back to the title screen
  std::function<void(const std::string& code)> switchLanguage;

  std::function<void(int page)> openLogin;  // 0 log in, 1 register
  std::function<void(int network, std::function<void()> loggedIn)> login;
  std::function<void(int network, std::function<void()> loggedOut)> logout;
  std::function<void()> automaticLogin;
  std::function<void(bool toPlay, bool online, std::function<void(int mode)> chosen)> chooseDifficulty;
  std::function<void()> inviteFriends, openingMovie;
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
    forms::RaiseTipsManager::addRaiseTips(absent);
}

}  // namespace accounts
