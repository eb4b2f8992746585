#pragma once
// A web page of a network for logging in or out, posting, or choosing friends. It opens within the game if the device
// can do that, otherwise in the player's browser. The game waits until the page reaches its last address or leads
// somewhere else, or until the player cancels. Only one page is open at a time: a new one cancels the old one.
#include "base/Geometry.h"
#include "game/social/ISns.h"
#include "rules/online/Wire.h"

namespace social {

struct WebPage {
  std::string address;
  online::Fields query = {};
  std::string end;  // beginning of the last address; "": the first one that isn't in `own` is the last
  std::vector<std::string> own = {};  // beginnings of all other addresses of this page; empty: any
  std::string state = {};             // value in the last address, which proves that it belongs to this page
  std::string question = {};          // asked if the page is in a browser and can't report its end
  base::Point inset = {40, 50};       // margins within the game's window, in pixels
  // Errors: the page can't be opened; it leads to a wrong address; it can't be loaded (the reason is appended).
  std::string notOpened, wrongAddress = {}, failed;

  void show(Callback callback) const;  // `data` has the parameters of the last address
  static bool isUp();
};

// A page on which the player edits a message and chooses its receivers. The page's service stores both and returns a
// key, with which the game fetches them as {content, friends_name}.
struct PickerPage : WebPage {
  std::string cacheAddress;      // address from which the game fetches the message and its receivers
  std::string noKey, notStored;  // errors: the page returned no key; the service has nothing under this key
  void pick(Callback callback) const;
};

}  // namespace social
