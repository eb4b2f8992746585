#pragma once
// Starts the game in the open window: it plays a small loading animation, reads the configuration files and waits for
// the window's size. Then it shows the splash, and creates the display with `Game` as its root.
#include <string>

#include "base/Scope.h"
#include "engine/loading/FileLoader.h"
#include "platform/display/TimelineMovie.h"

namespace shell {

class GameStartLogo;

class Entry : public platform::Container {  // it stays on the native stage until the window closes
 public:
  static void start();
  void onCreate() override;

 private:
  using Apply = void (*)(const platform::Xml&);
  // Reads a configuration file, or the copy `fallback` if that fails. Then it calls `next`, even if both have failed.
  void read(
      const std::string& file, const std::string& fallback, loading::Kind kind, Apply apply, void (Entry::*next)());
  void readVersion();
  void readDynamic();
  void configured();
  void resized();
  void init();  // called when both the configuration and the window's size are known
  void showLoadingMovie();

  base::Scope scope_;
  base::Ref<platform::TimelineMovie> loadingMovie_;
  base::Ref<GameStartLogo> splash_;
  bool isConfigured_ = false, isSizeKnown_ = false, hasBegun_ = false;
};

}  // namespace shell
