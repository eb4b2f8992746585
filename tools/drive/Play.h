#pragma once
// Plays the program from a script: one command a line, "#" begins a comment.
//
//   until name:btnStart 5000   wait for an object to be shown, at most so many ms
//   tap name:btnStart          or: tap 480 320 (units of the stage)
//   drag 100 300 700 300 250   from, to, ms
//   press 1 480 320 | move 1 500 320 | lift 1      single fingers
//   key BACK | type abc        BACK, ENTER, BACKSPACE, TAB, SPACE or a character
//   size 1280 800 | minimise | restore | drop-context | memory 400000
//   line whole | line deaf | line cut              to the game service: cut at first; deaf: no answer comes back
//   wait 400 | shot title.png | tree | say text
//   stats                      also the processor time of the turns since the last ones, and of the slowest
//   expect draws 40            at most; also: expect name:x, expect log text, expect textures 300, expect input;
//                              each with "no" before it: expect no name:x
//   fight 300                  plays the battle to its end as people do, in at most so many seconds; "fight 20 won":
//                              it is won then, if it isn't before; "fight 20 on": it may
//                              go on
//   monkey 7 60                random taps, of two fingers at times, drags and back keys from a seed, for so many
//   seconds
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
struct Line;
}

namespace drive {

class Play {
 public:
  struct Options {
    bool stepped = true;       // time moves only with the play, as fast as the machine can
    std::string folder = ".";  // the folder into which pictures are written
    service::Line* line = nullptr;
  };
  explicit Play(Options options) : options_(std::move(options)) {}

  // False at the first expectation that fails; the reason stands in the log.
  bool run(const std::string& script);
  void wait(double milliseconds);
  double takeSlowest() { return std::exchange(slowest_, 0); }  // turn since the last call; ms of the processor's time

 private:
  using Words = std::vector<std::string>;
  bool execute(const Words& words);
  bool until(const Words& words);
  bool expect(const Words& words);
  void drag(base::Point from, base::Point to, double milliseconds);
  void tap(base::Point at);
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

}  // namespace drive
