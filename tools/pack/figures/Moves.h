#pragma once
// The tables that say how figures move. Their form and meaning stand in content/art/moves/moves.md.
#include <functional>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "pack/Package.h"

namespace pack {

enum Channel { kX, kY, kTurn, kSquash, kSize, kWide, kTall, kNumbers, kLook = kNumbers, kStep, kChannels };

struct Key {
  double time = 0, value = 0;
  bool hard = false;  // like a ball at the floor
  std::string word;   // of looks
};
using Keys = std::vector<Key>;

// The value at a time: soft through the keys, at rest where the direction changes.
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
  std::optional<double> hit, every;
  std::vector<Row> rows;
};

// A kind or a figure: its own actions and loose parts; the rest it has from the kind that it is like.
struct Table {
  bool isFigure = false;
  std::string name, like;
  std::map<std::string, std::string> options;
  std::vector<Action> actions;
  std::vector<std::pair<std::string, std::vector<double>>> loose;
  fs::path file;
  int line = 0;

  const Action* action(std::string_view name) const;
};

using Tables = std::map<std::string, Table>;
Tables readMoves(Package& package);

// Small tools that the other tables of movements share.
std::vector<std::string> words(std::string_view line);  // parted by blanks, without the remark
double number(const std::string& word);                 // throws what is told as a fault of the line
Keys readKeys(const std::vector<double>& moments, const std::vector<std::string>& words, std::size_t first, bool texts);
// Calls `read` for the words of each line that has some; what it throws becomes a fault with file and line.
void eachLine(
    Package& package, const fs::path& file, const std::function<void(const std::vector<std::string>&, int)>& read);

}  // namespace pack
