#pragma once
// What the game needs of a social network, whoever speaks with it. Every question is answered once.
#include <functional>
#include <string>

#include "base/Value.h"
#include "platform/app/WebView.h"

namespace social {

// `code`: from 1 on it is done; 0: the player didn't want it; below 0: it failed, and `error` says why.
using Callback = std::function<void(int code, const std::string& error, const base::Value& data)>;
inline void tell(const Callback& callback, int code, const std::string& error = "", const base::Value& data = {}) {
  if (callback) callback(code, error, data);
}
// Errors of pages in a browser: the player has closed the page, or another game on this machine waits for its own.
inline constexpr const char *kCanceled = "user canceled", *kBusy = "another game waits for the browser";

class ISns : public base::Object {
 public:
  virtual void login(Callback callback) = 0;
  virtual void giveUp() {}  // the player has waited too long: no page for signing in opens any more
  // Whether the next start can sign the player in without asking him. A page in his own browser never opens by itself.
  virtual bool remembers() const { return bool(platform::WebView::withinGame); }
  virtual bool isLoggedIn() const = 0;
  virtual std::string getAccessToken() const = 0;  // tells the game service, too, who the player is
  virtual void logout(Callback callback) = 0;
  virtual void getProfile(Callback callback) = 0;
  virtual void getFriends(Callback callback) = 0;  // as the network lists them
};

}  // namespace social
