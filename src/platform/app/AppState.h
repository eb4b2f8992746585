#pragma once
// The state of the open application. Only `App` and `DisplayPlatform` use it.
#include <map>
#include <memory>

#include "platform/input/Touches.h"

struct SDL_Window;

namespace platform {

constexpr double kDefaultFrameRate = 60;

struct AppState {
  SDL_Window* window = nullptr;
  int width = 0, height = 0;  // pixels
  base::Ref<Stage> native, stage;
  base::Ref<Container> overlay;
  base::Ref<Touches> nativeTouches, touches;
  base::Ref<DisplayObject> root;
  base::Rect viewPort = kStageArea;
  base::Scope display;
  bool refusesExit = false, started = false, stopped = false, active = true, exiting = false, failed = false,
       isSizeSent = false, usesTouchScreen = false;
  bool wasMaximized = false;  // before the game became full screen
  bool isSwitching = false;   // the second step of `toggleFullScreen` is still due
  double frameRate = kDefaultFrameRate, lastFrame = -1;
  std::map<std::string, std::string> parameters;
  std::vector<std::vector<std::string>> invocations;
  base::Handler<const std::vector<std::string>&> onInvoke;
  std::function<void(std::function<void()> go)> beforeExit;

  static std::unique_ptr<AppState> current;
};
inline std::unique_ptr<AppState> AppState::current;

}  // namespace platform
