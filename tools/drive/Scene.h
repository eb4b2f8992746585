#pragma once
// Small scenes for plays that need no whole game. A file in scenes/ registers one:
//
//   static drive::Scene fingers("fingers", [] { platform::Stage::current()->addChild(…); });
//   static drive::Scene shop("shop", [] {
//     drive::onKey('P', [] { Player::setGold(0); });
//     drive::beginGame([] { scenes::gotoHudMenuMain({}); });
//   });
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "service/Connection.h"

namespace drive {

inline service::Connection& connection() {                                   // from the game to its service
  static service::Connection connection{.state = service::Connection::Cut};  // until a play wants it
  return connection;
}
void serve(const std::unique_ptr<service::Service>& service);  // that line leads to whichever stands there

struct Scene {
  Scene(std::string name, std::function<void()> build) { all()[std::move(name)] = std::move(build); }
  static std::map<std::string, std::function<void()>>& all() {
    static std::map<std::string, std::function<void()>> scenes;
    return scenes;
  }
};

bool show(const std::string& name);  // once the program is open; false: there is none of that name

// A command that such a file adds to the plays' own: what stands behind its name comes as words. False: it has failed.
class Play;
struct Command {
  using Act = std::function<bool(Play& play, const std::vector<std::string>& words)>;
  Command(std::string name, Act act) { all()[std::move(name)] = std::move(act); }
  static std::map<std::string, Act>& all() {
    static std::map<std::string, Act> commands;
    return commands;
  }
};

// What a scene of the game stands on: layers, keys, the game clock, fonts, common pictures and texts, in the language
// of the launch parameter "language" (en, cn, kr). Then goes on.
void begin(std::function<void()> then);
void beginGame(std::function<void()> then);  // the same with the game's tables and the fonts of its battles
void applySettings();                        // the package's, before a scene's own

void onKey(char key, std::function<void()> act);  // for what no finger can do
int parameter(const char* name, int usual = 0);   // a launch parameter: "players=8"

}  // namespace drive
