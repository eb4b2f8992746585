#pragma once
// A web page on which the player logs in to a social network, or chooses something. It opens in the player's browser,
// and the game gets only the address of the last page. For that, the network must redirect to a port of this machine at
// the end, such as "http://127.0.0.1:8766/…". If `openInGame` is set, it shows the page within the game instead. Only
// tests set it today.
#include <functional>
#include <string>

#include "base/Geometry.h"
#include "base/Object.h"

namespace platform {

class WebView : public base::Object {
 public:
  struct Options {
    base::Rect area = {};      // only for `openInGame`: rectangle in the window; if empty, the page is invisible
    std::string end = {};      // beginning of the address of the last page; "": unknown
    std::string goodbye = {};  // text that the player's browser shows at the end
    // Returns true if this is the address of the last page. Within the game, it is called before each page is loaded,
    // and again with `isLoaded` afterwards. With the player's browser, it is called for redirects to this machine.
    std::function<bool(const std::string& address, bool isLoaded)> handleAddress = {};
    std::function<void(const std::string& error)> failed = {};
  };
  // Null if the page can't be shown, or if the game couldn't notice its end. With the last reference, a page within the
  // game closes, or the game stops waiting for the browser. The callbacks can release it, too.
  static base::Ref<WebView> open(const Options& options);
  // Whether the game can notice a last page whose address begins with `end`. Even then, `open` fails if the port in
  // that address is in use.
  static bool canNoticeEnd(const std::string& end);
  virtual void load(const std::string& address) = 0;

  inline static std::function<base::Ref<WebView>(const Options&)> openInGame;
};

}  // namespace platform
