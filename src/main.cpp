/*
 * Starts the game and shuts it down: it checks the arguments, the storage lock and the saves
 * before it opens the app, then runs the main loop and closes everything.
 */
#include <cstdio>

#include "base/Log.h"
#include "base/Random.h"
#include "game/shell/Entry.h"
#include "platform/app/App.h"
#include "platform/app/DesktopKeyring.h"
#include "platform/files/CredentialStore.h"
#include "platform/files/Files.h"
#include "platform/files/Store.h"

int main(int count, char** arguments) {
  platform::App::Options options;
  options.arguments.assign(arguments + 1, arguments + count);
  // The first argument with a leading dash ends the program, with 0 for help and 2 for anything
  // else. Other arguments go on to App::open.
  for (const std::string& argument : options.arguments)
    if (argument.starts_with("-")) {
      std::puts("Usage: velbrook\n\nStarts the game. Your progress is saved in ~/.local/share/velbrook.");
      return argument == "--help" || argument == "-h" ? 0 : 2;
    }
  if (!platform::Files::lockStorage()) {
    platform::App::showMessage("The game is running already.");
    return 1;
  }
  if (auto save = platform::Store::findForbiddenSave()) {
    platform::App::showMessage(fmt::format(
        "The game may not open {}. It seems to belong to another user. Your save comes back with:\n\n"
        "sudo chown -R $USER {}",
        save->string(), platform::Files::path(platform::Files::Place::Storage, "")->string()));
    return 1;
  }
  platform::CredentialStore::useKeyring(platform::desktopKeyring());
  if (!platform::App::open(options)) return 1;
  base::Random::seedRandomly();
  shell::Entry::start();
  int code = platform::App::run();
  platform::App::close();
  // Checked after close, which has already disposed of the stage and timers, so what is listed
  // here was kept alive by something else.
  if (std::string alive = base::livingObjects(); !alive.empty())
    base::log("objects that still exist at the end:\n{}", alive);
  return code;
}
