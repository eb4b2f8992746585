#pragma once
// From the open window to the game's root: the small loading animation, the configuration files one after another, the
// first size of the window, then splash and display.
#include <string>

#include "base/Scope.h"
#include "engine/loading/FileLoader.h"
#include "platform/display/NativeMovie.h"

namespace shell {

class GameStartLogo;

class Entry : public platform::Container {  // it stays on the native stage until the window closes
 public:
  static void start();
  void onCreate() override;

 private:
  using Apply = void (*)(const platform::Xml&);
  // Reads a configuration file, else its packaged copy; `next` runs in any case.
  void read(
      const std::string& file, const std::string& fallback, loading::Kind kind, Apply apply, void (Entry::*next)());
  void readVersion();
  void readDynamic();
  void configured();
  void resized();
  void init();  // called once both the configuration and the window's size are known
  void showLoadingMovie();

  base::Scope scope_;
  base::Ref<platform::NativeMovie> loadingMovie_;
  base::Ref<GameStartLogo> splash_;
  bool configured_ = false, sized_ = false, begun_ = false;
};

}  // namespace shell
