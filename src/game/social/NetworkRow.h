#pragma once
// What differs from network to network: the sentences that the player reads, and where a network's answers say who
// somebody is.
#include <string>

#include "base/Value.h"
#include "game/social/Friends.h"

namespace social {

// Where a network's answer holds a person's id, name and photo; `online::find` reads such paths.
struct PersonPaths {
  const char *id, *name, *photo;
  const char* surname = nullptr;  // none: the name is whole
  FriendsRequestInfo::Person read(const base::Value& answer) const;
};

struct NetworkRow {
  // Of its button, and in the ranks for who isn't signed in; none: no list offers it.
  const std::string *name = nullptr, *tip = nullptr, *rankTip = nullptr;
  // What the player reads:
  const std::string &unfinished, &tooLate;             // the game can't speak with the network; it is too slow
  const std::string &connecting, &loggedIn, &waiting;  // he signs in
  const std::string &canceled, &noLogin, &noProfile, &noPlayer;  // why he couldn't
  const std::string &loggedOut, &notLoggedOut;                   // he signs out

  // The name of players who have none there; none: the game service makes one up.
  const std::string* nameless = nullptr;
  bool keepsNames = false;  // a name that was changed there becomes the account's, too
  IAppRequestHelper::Events events;
  PersonPaths player;
  const char* friends;            // the list of them
  const char* hasGame = nullptr;  // which friends play; none: all, or the network doesn't tell
  PersonPaths aFriend;
};

const NetworkRow& networkRow(int network);

}  // namespace social
