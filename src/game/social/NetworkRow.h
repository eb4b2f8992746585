#pragma once
// The differences between the social networks: the texts that players read, and the format of the network's replies.
#include <string>

#include "base/Value.h"
#include "game/social/Friends.h"

namespace social {

// Paths to a person's id, name and photo in a network's reply, such as "image.url" (see `online::find`).
struct PersonPaths {
  const char *id, *name, *photo;
  const char* surname = nullptr;  // null: `name` leads to the full name
  FriendsRequestInfo::Person read(const base::Value& reply) const;
};

struct NetworkRow {
  // The network's name, the tip at its login button, and the hint in its friends' ranking while the player is logged
  // out there. Null if the game has no button for the network.
  const std::string *name = nullptr, *tip = nullptr, *rankTip = nullptr;
  // Texts for the player. The comments explain the texts of their line in order.
  const std::string &notAvailable, &timedOut;              // there is no client; the network doesn't answer
  const std::string &connecting, &loggedIn, &openingGame;  // during the login; after it; while the game account opens
  const std::string &canceled, &loginFailed, &profileFailed, &gameFailed;  // reasons why a login failed
  const std::string &loggedOut, &logoutFailed;                             // results of a logout

  // Nickname for players who have no name on the network. Null: the game service makes one up.
  const std::string* defaultName = nullptr;
  bool updatesNickname = false;  // each login replaces the nickname in the game with the name on the network
  IAppRequestHelper::Events events;
  PersonPaths playerPaths;
  const char* friendsPath;             // path to the list of friends; "": the reply itself
  const char* hasGameField = nullptr;  // field that is true for friends who have the game; null: list all
  PersonPaths friendPaths;
};

const NetworkRow& networkRow(Network network);

}  // namespace social
