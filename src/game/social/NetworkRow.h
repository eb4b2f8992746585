#pragma once
// What differs from network to network: the sentences that the player reads, and where a network's answers say who
// somebody is.
#include <string>

#include "base/Value.h"
#include "game/social/Friends.h"

namespace social {

// Where an answer holds them, as `online::find` reads it.
struct PersonPaths {
  const char *id, *name, *photo;
  const char* surname = nullptr;  // where it stands apart
  FriendsRequestInfo::Person read(const base::Value& answer) const;
};

struct NetworkRow {
  const std::string *name = nullptr, *tip = nullptr;  // of its button; none: no list offers it
  // Without a client, and when the network is slow.
  const std::string &unfinished, &tooLate;
  // On the way in, and why somebody isn't.
  const std::string &connecting, &loggedIn, &waiting;
  const std::string &canceled, &noLogin, &noProfile, &noPlayer;
  const std::string &loggedOut, &notLoggedOut;

  const std::string* nameless = nullptr;  // who has no name there; none: the game service finds one
  bool keepsNames = false;                // a name that was changed there becomes the account's, too
  IAppRequestHelper::Events events;
  PersonPaths player;
  const char* friends;            // the list of them
  const char* hasGame = nullptr;  // which friends play; none: all, or the network doesn't tell
  PersonPaths aFriend;
};

const NetworkRow& networkRow(int network);

}  // namespace social
