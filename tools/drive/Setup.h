#pragma once
// A `Setup` is a small test scene, for scripts that don't need the whole game. The files in scenes/ define them:
//
//   static drive::Setup fingers("fingers", [] { platform::Stage::current()->addChild(…); });
//   static drive::Setup shop("shop", [] {
//     drive::onKey('P', [] { Player::setGold(0); });
//     drive::prepareGame([] { scenes::gotoHudMenuMain({}); });
//   });
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "service/Connection.h"

namespace drive {

// The connection from the game to its service. It is offline until a script or a test scene changes that.
inline service::Connection& connection() {
  static service::Connection connection{.state = service::Connection::Cut};
  return connection;
}
// Sends the game's requests through `connection()` to `*service`, which can be replaced later.
void sendRequestsTo(const std::unique_ptr<service::Service>& service);
inline std::function<void()> restartService;  // restarts the game service of this process, with the same data

struct Setup {
  Setup(std::string name, std::function<void()> build) { all()[std::move(name)] = std::move(build); }
  static std::map<std::string, std::function<void()>>& all() {
    static std::map<std::string, std::function<void()>> scenes;
    return scenes;
  }
};

// Opens a test scene. Returns false if there is none of this name. Call `platform::App::open` first.
bool openSetup(const std::string& name);

class ScriptRunner;
// Adds a command to those that scripts can use. `Action` gets the words after the command's name, and returns false if
// the command has failed.
struct Command {
  using Action = std::function<bool(ScriptRunner& runner, const std::vector<std::string>& words)>;
  Command(std::string name, Action action) { all()[std::move(name)] = std::move(action); }
  static std::map<std::string, Action>& all() {
    static std::map<std::string, Action> commands;
    return commands;
  }
};

// Prepares what every screen of the game needs: layers, keys, the game clock, fonts, common images and texts. Then
// calls `then`. The launch parameter "language" selects the language (en, cn, kr).
void prepareScreens(std::function<void()> then);
void prepareGame(std::function<void()> then);  // also loads the game's tables, and the fonts of the battles
void applySettings();                          // applies the package's settings; a scene can change them afterwards

void onKey(char key, std::function<void()> action);     // for actions of a test scene that have no button
int parameter(const char* name, int defaultValue = 0);  // returns a launch parameter such as "players=8"

}  // namespace drive
