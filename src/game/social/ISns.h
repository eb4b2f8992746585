#pragma once
// The interface of the clients for social networks. Each call runs its callback exactly once, except for a login that
// `giveUpLogin` has ended.
#include <functional>
#include <string>

#include "base/Value.h"
#include "platform/app/WebView.h"

namespace social {

// `code` above 0: success; 0: the player has canceled; below 0: failure, with the reason in `error`. Most clients
// report a cancel as a failure with the error `kCanceled`.
using Callback = std::function<void(int code, const std::string& error, const base::Value& data)>;
inline void respond(const Callback& callback, int code, const std::string& error = "", const base::Value& data = {}) {
  if (callback) callback(code, error, data);
}
// `kBusy`: the page can't be opened, since another program uses the port through which the browser returns to the game.
inline constexpr const char *kCanceled = "user canceled", *kBusy = "another game waits for the browser";

class ISns : public base::Object {
 public:
  virtual void login(Callback callback) = 0;
  virtual void giveUpLogin() {}  // ends a login that has taken too long, unless its page is already open
  // Whether the game can log the player in again at its next start without asking. By default, it can if the device
  // shows web pages within the game. A page in the player's own browser must never open by itself.
  virtual bool remembersLogin() const { return bool(platform::WebView::openInGame); }
  virtual bool isLoggedIn() const = 0;
  virtual std::string getAccessToken() const = 0;  // also proves to the game service who the player is
  virtual void logout(Callback callback) = 0;
  // These two pass on the network's reply unchanged. `NetworkRow` describes its format.
  virtual void getProfile(Callback callback) = 0;
  virtual void getFriends(Callback callback) = 0;
};

}  // namespace social
