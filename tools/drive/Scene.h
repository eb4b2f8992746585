#pragma once
// Small test scenes, for scripts that don't need the whole game. The files in scenes/ register them:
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

// The connection from the game to its service. It is offline until a script changes that.
inline service::Connection& connection() {
  static service::Connection connection{.state = service::Connection::Cut};
  return connection;
}
// From now on, requests of the game go through `connection()` to the service that `service` holds at that moment.
void serve(const std::unique_ptr<service::Service>& service);

struct Scene {
  Scene(std::string name, std::function<void()> build) { all()[std::move(name)] = std::move(build); }
  static std::map<std::string, std::function<void()>>& all() {
    static std::map<std::string, std::function<void()>> scenes;
    return scenes;
  }
};

// Opens a test scene. Returns false if there is none of this name. Call `platform::App::open` first.
bool show(const std::string& name);

class Play;
// Adds a command to those that scripts can use. `Act` gets the words after the command's name, and returns false if the
// command has failed.
struct Command {
  using Act = std::function<bool(Play& play, const std::vector<std::string>& words)>;
  Command(std::string name, Act act) { all()[std::move(name)] = std::move(act); }
  static std::map<std::string, Act>& all() {
    static std::map<std::string, Act> commands;
    return commands;
  }
};

// Prepares what every screen of the game needs: layers, keys, the game clock, fonts, common images and texts. Then
// calls `then`. The launch parameter "language" selects the language (en, cn, kr).
void begin(std::function<void()> then);
void beginGame(std::function<void()> then);  // also loads the game's tables, and the fonts of the battles
void applySettings();                        // applies the package's settings; a scene can change them afterwards

void onKey(char key, std::function<void()> act);  // lets a scene offer actions that have no button
int parameter(const char* name, int usual = 0);   // returns a launch parameter such as "players=8"

}  // namespace drive
