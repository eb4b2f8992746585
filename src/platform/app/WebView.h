#pragma once
// A page of the web on which the player signs in somewhere, or chooses something. A device that shows one within the
// game hands in how. A computer opens the player's own browser, and sees no more of it than its end, which must lead to
// a port of this machine: "http://127.0.0.1:8766/…".
#include <functional>
#include <string>

#include "base/Geometry.h"
#include "base/Object.h"

namespace platform {

class WebView : public base::Object {
 public:
  struct Options {
    base::Rect place = {};     // in the window; an empty one is not seen
    std::string end = {};      // how the last address begins; "": it may be any
    std::string goodbye = {};  // what a browser shows there
    // Before it goes to an address, and when it is there. True: that was the end.
    std::function<bool(const std::string& address, bool there)> goes = {};
    std::function<void(const std::string& error)> failed = {};
  };
  static base::Ref<WebView> open(const Options& options);  // none: it can't be shown, or its end not be seen
  static bool sees(const std::string& end);                // if the port is free
  virtual void load(const std::string& address) = 0;       // `clear` closes it, also from within what it tells

  inline static std::function<base::Ref<WebView>(const Options&)> withinGame;
};

}  // namespace platform
