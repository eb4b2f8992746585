#pragma once
// A page of a network, over the game: to sign in, to post, to choose friends. The game waits until the page leads to
// the address at which it ends, or to one where it has no business, or until the player cancels. Only one page is open
// at a time: a new one cancels the older.
#include "base/Geometry.h"
#include "game/social/ISns.h"
#include "rules/online/Wire.h"

namespace social {

struct WebPage {
  std::string address;
  online::Fields query = {};
  std::string end;                    // how the last address begins; "": whatever isn't its own
  std::vector<std::string> own = {};  // how its other addresses begin; none: they may be any
  std::string state = {};             // the last address must carry it, or another page has led the browser there
  std::string question = {};          // for pages whose end a browser doesn't show: has the player got there?
  base::Point inset = {40, 50};       // from the sides of the game, in pixels
  // What is told when it goes wrong, the last with the reason.
  std::string notOpened, astray = {}, failed;

  void show(Callback callback) const;  // with what its last address carries
  static bool isUp();
};

// A page on which the player words a message and chooses who gets it. The page's own service keeps both for the game,
// which asks for them by a key: {content, friends_name}.
struct PickerPage : WebPage {
  std::string cache;
  std::string withoutKey, notKept;
  void pick(Callback callback) const;
};

}  // namespace social
