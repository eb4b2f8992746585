#pragma once
// Reads the tables of movements. content/art/moves/moves.md explains their format.
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "pack/Package.h"

namespace pack {

// The channels of a part. Those before `kNumericChannels` have a number as value, `kLook` has a word, and `kStep` has
// the settings of a walking foot.
enum Channel {
  kX,
  kY,
  kTurn,
  kSquash,
  kSize,
  kWide,
  kTall,
  kNumericChannels,
  kLook = kNumericChannels,
  kStep,
  kChannelCount
};

struct Key {
  double time = 0, value = 0;
  bool isAbrupt = false;  // changes direction abruptly, like a ball on the floor
  std::string word;       // replaces `value` in channels with words, such as `kLook`
};
using Keys = std::vector<Key>;

// Returns the value at `time`, on a smooth curve through all keys. The curve is level at keys where the value changes
// direction, unless they are abrupt. In a loop of `length` ms, it also leads from the last key to the first one of the
// next round.
double curve(const Keys& keys, double time, double length, bool loop);

struct Row {
  std::string part;
  Channel channel;
  Keys keys;
  int line;
};

struct Action {
  std::string name;
  double length = 0;
  std::optional<bool> loop;
  std::optional<double> hit, interval;
  std::vector<Row> rows;
};

// The table of a figure, or of a kind of figure. It only has what differs from the kind `like`.
struct MoveTable {
  bool isFigure = false;
  std::string name, like;
  std::map<std::string, std::string> options;
  std::vector<Action> actions;
  // Parts that swing when the figure moves, such as hair, each with six settings. Without settings, the part doesn't
  // swing, even if it does in the kind `like`.
  std::vector<std::pair<std::string, std::vector<double>>> looseParts;
  fs::path file;
  int line = 0;

  const Action* action(std::string_view name) const;
};

using MoveTables = std::map<std::string, MoveTable>;
MoveTables readMoves(Package& package);

// These functions are also used to read the opening movie and the particles.
std::vector<std::string> splitWords(std::string_view line);  // splits a line at blanks, without its comment
double number(const std::string& word);                      // throws if `word` isn't a number
// Reads the values of a row, which begin at the index `first` of its words. They belong to the times in `moments`, in
// the same order; "." leaves out a time. With `areWords`, the values are words instead of numbers.
Keys readKeys(
    const std::vector<double>& moments, const std::vector<std::string>& words, std::size_t first, bool areWords);
// Calls `read` for each line that isn't empty, with its words and its number. If `read` throws, the error is reported
// for that line.
void eachLine(
    Package& package, const fs::path& file, const std::function<void(const std::vector<std::string>&, int)>& read);

}  // namespace pack
