#pragma once
// Small scenes for plays that need no whole game. A file in tests/plays registers one:
//
//   static drive::Scene fingers("fingers", [] { platform::Stage::current()->addChild(…); });
#include <functional>
#include <map>
#include <string>

namespace drive {

struct Scene {
  Scene(std::string name, std::function<void()> build) { all()[std::move(name)] = std::move(build); }
  static std::map<std::string, std::function<void()>>& all() {
    static std::map<std::string, std::function<void()>> scenes;
    return scenes;
  }
};

}  // namespace drive
