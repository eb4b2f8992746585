/*
 * Reads the tables of movements and computes values between their keys. The meaning of a line
 * depends on those above it: rows belong to the last action, actions to the last table, and values
 * to the times of the last "at" line. `readMoves` checks the kinds only after all files are read,
 * so that a table can name a kind from a later file. The opening movie uses the same functions for
 * its lines, numbers, keys and curves.
 */
#include "pack/figures/Moves.h"

#include <algorithm>
#include <charconv>
#include <sstream>
#include <stdexcept>

#include "pack/ContentError.h"

namespace pack {
namespace {

// An index in this list is cast to `Channel`, so the names must stay in the order of that
// enumeration.
constexpr const char* kChannelNames[kChannelCount] = {"x",    "y",    "turn", "squash", "size",
                                                      "wide", "tall", "look", "step"};

Channel channelOf(const std::string& name) {
  auto* found = std::find(std::begin(kChannelNames), std::end(kChannelNames), name);
  if (found == std::end(kChannelNames)) throw std::runtime_error("unknown channel " + name);
  return Channel(found - kChannelNames);
}

Action readAction(const MoveTable& table, const std::vector<std::string>& words) {
  Action action{words[0], number(words[1])};
  for (std::size_t i = 2; i < words.size(); ++i) {
    const std::string& word = words[i];
    if (word == "loop" || word == "once") {
      action.loop = word == "loop";
      continue;
    }
    const std::string value = ++i < words.size() ? words[i] : "";
    if (word == "hit") {
      action.hit = number(value);
    } else if (word == "every") {
      action.interval = number(value);
    } else if (word == "like") {
      const Action* other = table.action(value);
      if (!other) throw std::runtime_error("there is no action " + value + " above this line");
      // Copies everything, rows included, and so overwrites options that stand before "like" in
      // the line. Those after it change the copy.
      action = *other;
      action.name = words[0];
      action.length = number(words[1]);
    } else {
      throw std::runtime_error("unknown word " + word);
    }
  }
  return action;
}

// Keeps at most one row for each part and channel, so that a new row replaces the one taken over
// by "like".
void addRow(Action& action, Row row) {
  for (Row& old : action.rows)
    if (old.part == row.part && old.channel == row.channel) {
      old = std::move(row);
      return;
    }
  action.rows.push_back(std::move(row));
}

void addRows(Action& action, const std::vector<double>& moments, const std::vector<std::string>& words, int line) {
  if (words.size() < 2) throw std::runtime_error("a row needs a part and a channel");
  Channel channel = channelOf(words[1]);
  Keys keys;
  // The settings of a step don't belong to times. They are kept in their order, each with the time
  // 0.
  if (channel == kStep)
    for (std::size_t i = 2; i < words.size(); ++i) keys.push_back({0, number(words[i])});
  else
    keys = readKeys(moments, words, 2, channel == kLook);
  // This happens if the values are only dots. `curve` needs at least one key.
  if (keys.empty()) throw std::runtime_error("the row has no value");
  std::istringstream parts(words[0]);
  for (std::string part; std::getline(parts, part, ',');) addRow(action, {part, channel, keys, line});
}

void readTable(Package& package, const fs::path& file, MoveTables& tables) {
  MoveTable* table = nullptr;
  std::vector<double> moments{0};
  eachLine(package, file, [&](const std::vector<std::string>& words, int line) {
    if (words[0] == "kind" || words[0] == "figure") {
      if (words.size() < 2) throw std::runtime_error(words[0] + " without a name");
      table = &(tables[words[1]] = MoveTable{words[0] == "figure", words[1], words.size() > 2 ? words[2] : "."});
      table->file = file;
      table->line = line;
      for (std::size_t i = 3; i < words.size(); i += 2) {
        if (words[i] != "looks" && words[i] != "speed" && words[i] != "origin")
          throw std::runtime_error("unknown option " + words[i]);
        if (i + 1 == words.size()) throw std::runtime_error("no value after " + words[i]);
        table->options[words[i]] = words[i + 1];
      }
    } else if (!table) {
      throw std::runtime_error("there is no figure or kind above this line");
    } else if (words[0] == "at") {
      moments.clear();
      for (std::size_t i = 1; i < words.size(); ++i) moments.push_back(number(words[i]));
    } else if (words[0] == "loose" && words.size() > 1) {
      std::vector<double> values;
      for (std::size_t i = 2; i < words.size(); ++i) values.push_back(number(words[i]));
      if (!values.empty() && values.size() != 6) throw std::runtime_error("loose needs six numbers or none");
      std::istringstream parts(words[1]);
      for (std::string part; std::getline(parts, part, ',');) table->looseParts.emplace_back(part, values);
    } else if (words.size() > 1 && std::isdigit(static_cast<unsigned char>(words[1][0]))) {
      // The second word tells actions from rows: an action has its length there, a row its
      // channel, which doesn't begin with a digit.
      table->actions.push_back(readAction(*table, words));
    } else if (table->actions.empty()) {
      throw std::runtime_error("there is no action above this row");
    } else {
      addRows(table->actions.back(), moments, words, line);
    }
  });
}

}  // namespace

double curve(const Keys& keys, double time, double length, bool loop) {
  int count = int(keys.size());
  double growth = 0;  // how much the value grows in each round of a loop, as the angle of a wheel does
  // Here the keys cover the whole round. For a wheel with 0 at 0 ms and 360 at 1000 ms, in a loop
  // of 1000 ms, `count` becomes 1 and `growth` 360, so the next round begins at 360.
  if (loop && keys.back().time >= length && keys.front().time <= 0) {
    --count;  // the last key is the first one of the next round
    growth = keys.back().value - keys.front().value;
  }
  if (keys.size() == 1 || (!loop && time <= keys.front().time)) return keys.front().value;
  if (!loop && time >= keys.back().time) return keys.back().value;
  // Continues the keys beyond both ends of a loop: index -1 is the last key, one `length` earlier,
  // and `count` is the first key of the next round.
  auto key = [&](int i) {
    int round = i < 0 ? -1 : i / count;
    const Key& at = keys[std::size_t(i - round * count)];
    return Key{at.time + round * length, at.value + round * growth, at.isAbrupt, {}};
  };
  auto slope = [&](int i) {
    Key from = key(i), to = key(i + 1);
    return (to.value - from.value) / (to.time - from.time);
  };
  int current = count - 1;
  while (current >= 0 && keys[std::size_t(current)].time > time) --current;
  auto tangent = [&](int i) {
    // Uses only the slope of the current span, so the two sides of the key can differ. If the
    // other end is level, the curve is a parabola, as in free fall.
    if (key(i).isAbrupt) return 2 * slope(current);
    if (!loop && (i == 0 || i == count - 1)) return 0.;
    // The harmonic mean stays closer to the flatter slope: 1 and 3 give 2 * 3 / 4 = 1.5.
    double before = slope(i - 1), after = slope(i);
    return before * after > 0 ? 2 * before * after / (before + after) : 0.;
  };
  Key from = key(current), to = key(current + 1);
  double span = to.time - from.time, u = (time - from.time) / span, v = 1 - u;
  // The cubic below runs over `u` from 0 to 1, so slopes per unit of time are multiplied by the
  // span.
  double leaving = tangent(current) * span, arriving = tangent(current + 1) * span;
  return from.value * (1 + 2 * u) * v * v + leaving * u * v * v + to.value * u * u * (3 - 2 * u) +
         arriving * u * u * (u - 1);
}

const Action* MoveTable::action(std::string_view name) const {
  for (const Action& action : actions)
    if (action.name == name) return &action;
  return nullptr;
}

MoveTables readMoves(Package& package) {
  MoveTables tables;
  std::vector<fs::path> files;
  for (auto& entry : fs::directory_iterator(package.content / "art/moves"))
    if (entry.path().extension() == ".txt") files.push_back(entry.path());
  // The order of directory entries is unspecified. As a table replaces an earlier one of the same
  // name, sorting keeps the result the same on each machine.
  std::sort(files.begin(), files.end());
  for (const fs::path& file : files) readTable(package, file, tables);
  for (auto& [name, table] : tables)
    if (table.like != "." && !tables.count(table.like)) {
      package.reportError(table.file, table.line, "there is no kind " + table.like);
      table.like = '.';
    }
  return tables;
}

std::vector<std::string> splitWords(std::string_view line) {
  std::istringstream in{std::string(line.substr(0, line.find('#')))};
  std::vector<std::string> result;
  for (std::string word; in >> word;) result.push_back(word);
  return result;
}

double number(const std::string& word) {
  double value = 0;
  auto end = word.data() + word.size();
  auto [stopped, error] = std::from_chars(word.data(), end, value);
  // The whole word must be used up, so "12ms" is refused.
  if (error != std::errc() || stopped != end) throw std::runtime_error("'" + word + "' isn't a number");
  return value;
}

Keys readKeys(
    const std::vector<double>& moments, const std::vector<std::string>& words, std::size_t first, bool areWords) {
  if (words.size() - first > moments.size())
    throw std::runtime_error("the row has more values than there are times in the line at");
  Keys keys;
  for (std::size_t i = first; i < words.size(); ++i) {
    // Times go by position, even past a dot: with the times 0 100 200, the values "5 . 9" get keys
    // at 0 and 200.
    double time = moments[i - first];
    if (words[i] == ".") continue;
    bool isAbrupt = !areWords && words[i].back() == '!';
    if (areWords)
      keys.push_back({time, 0, false, words[i]});
    else
      keys.push_back({time, number(isAbrupt ? words[i].substr(0, words[i].size() - 1) : words[i]), isAbrupt, {}});
  }
  return keys;
}

void eachLine(
    Package& package, const fs::path& file, const std::function<void(const std::vector<std::string>&, int)>& read) {
  std::istringstream text(readText(file));
  int line = 0;
  for (std::string content; std::getline(text, content);) {
    // Empty lines and comments count too, so that reported numbers match the file.
    ++line;
    auto found = splitWords(content);
    if (!found.empty()) runAndReport(package, file, [&] { read(found, line); }, line);
  }
}

}  // namespace pack
