#include "base/Log.h"
#include "game/shell/Start.h"
#include "platform/app/App.h"

int main(int count, char** arguments) {
  platform::App::Options options;
  options.arguments.assign(arguments + 1, arguments + count);
  if (!platform::App::open(options)) return 1;
  shell::start();
  platform::App::run();
  platform::App::close();
  if (std::string alive = base::livingObjects(); !alive.empty()) base::log("still alive:\n{}", alive);
}
