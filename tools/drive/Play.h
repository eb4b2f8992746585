#pragma once
// Plays the program from a script: one command a line. `drive --help` lists them.
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "base/Geometry.h"
#include "base/Random.h"

namespace platform {
class DisplayObject;
}
namespace service {
struct Connection;
}

namespace drive {

class Play {
 public:
  struct Options {
    bool stepped = true;       // time moves only with the play, as fast as the machine can
    std::string folder = ".";  // the folder into which pictures are written
    service::Connection* line = nullptr;
  };
  explicit Play(Options options) : options_(std::move(options)) {}

  // False at the first expectation that fails; the reason stands in the log.
  bool run(const std::string& script);
  void wait(double milliseconds);
  double takeSlowest() { return std::exchange(slowest_, 0); }  // turn since the last call; ms of the processor's time

 private:
  using Words = std::vector<std::string>;
  bool execute(const Words& words);
  bool act(const Words& words);
  void befall(const Words& words);
  void pressKey(const std::string& name);
  void tellStats();
  void reach(const std::string& name);
  bool until(Words words);
  bool expect(const Words& words);
  void drag(base::Point from, base::Point to, double milliseconds);
  void tap(base::Point at);
  void tapOn(const std::string& name);
  void monkey(std::uint64_t seed, double seconds);
  bool fight(double seconds, bool won);
  void turn(double milliseconds = 1000. / 60);
  base::Point place(const Words& words, std::size_t first) const;  // a name's middle, or two numbers

  Options options_;
  std::map<int, base::Point> fingers_;  // in the window
  double work_ = 0, slowest_ = 0;       // ms
};

// The topmost object of that name which has a size and is shown.
platform::DisplayObject* findShown(const std::string& name);
bool takesTap(const std::string& name);  // false also while the stage takes no input

}  // namespace drive
