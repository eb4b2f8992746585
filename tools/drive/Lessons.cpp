/*
 * Compares a lesson on the screen with what its guide script says about it. `coveredHole` and
 * `misplacedHole` read the holes from the mask that is shown now, so they must run while the
 * lesson stands there; without a mask they report nothing. `wrongSwapResult` doesn't need the
 * screen: it creates battles from numbered seeds and works out the result of the swap from the
 * colors of their opening boards. The announced result and the words after a hole both come from
 * comments in the script, so the format of these comments matters here.
 */
#include "drive/Lessons.h"

#include <fmt/format.h>

#include <algorithm>
#include <cstdio>
#include <fstream>
#include <optional>
#include <sstream>

#include "drive/ScriptRunner.h"
#include "engine/resources/Places.h"
#include "game/guide/ScreenBlock.h"
#include "platform/display/DisplayObject.h"
#include "sim/Campaign.h"

namespace drive {
namespace {

using board::Cell, board::Patterns, board::Types;
using platform::DisplayObject;

// Whether a visible part of the object covers this point.
bool covers(const DisplayObject& object, base::Point position) {
  // A hidden or transparent container ends the search here, even if its children are visible
  // themselves.
  if (!object.visible() || object.alpha() == 0) return false;
  auto* container = dynamic_cast<const platform::Container*>(&object);
  // A container counts through its children alone. Its own bounds would also include the gaps
  // between them.
  if (!container) return object.stageBounds().contains(position);
  for (int i = 0; i < container->numChildren(); ++i)
    if (covers(*container->childAt(i), position)) return true;
  return false;
}

// The number is padded to four digits, so 7 opens guide_0007.txt. If the file can't be opened, the
// loops of the callers read no line.
std::ifstream scriptOf(int number) { return std::ifstream(fmt::format("content/guide/guide_{:04}.txt", number)); }

// Returns the result that a comment in the guide script announces for swapping these two cells, such as "three".
std::string announcedResultOf(int script, Cell a, Cell b) {
  std::ifstream file = scriptOf(script);
  // For the cells 1,4 and 2,4 this is "1,4 2,4 make ". The comment must name the cells in the
  // order of the swap.
  const std::string pattern = fmt::format("{},{} {},{} make ", a.row, a.col, b.row, b.col);
  for (std::string line; std::getline(file, line);) {
    const std::size_t position = line.find(pattern);
    if (position == line.npos) continue;
    const std::size_t from = position + pattern.size();
    // The word ends at a space, at the \r of a Windows line end, or at the end of the line. In the
    // last case the length is huge, and `substr` cuts it.
    return line.substr(from, line.find_first_of(" \r", from) - from);
  }
  return "";
}

// Returns the center of a cell, such as "1,4", or of a part of the battle's drawing. For other words, returns nothing.
std::optional<base::Point> centerOf(const std::string& word) {
  constexpr const char* kState = "campaign";
  const resources::Places& drawing = resources::Places::of("UIBattle");
  int row, column;
  if (std::sscanf(word.c_str(), "%d,%d", &row, &column) == 2)
    return board::GemCoord::getStandLocFromCoord({row, column});
  if (!drawing.has(word, kState)) return std::nullopt;
  const resources::Place& part = drawing.at(word, kState);
  // The scale applies to the size but not to the corner: a part at x 100 with width 40 and scale
  // 0.5 has its center at 110.
  return base::Point{part.box.x + part.box.width * part.scaleX / 2, part.box.y + part.box.height * part.scaleY / 2};
}

// Counts the cells that are connected to this one and have its color, including the cell itself. Looks only along its
// row if `right` is 1, or along its column if `down` is 1.
int lengthThrough(const Types& types, Cell cell, int down, int right) {
  const int type = types[Patterns::index(cell)];
  int length = 1;
  // Walks backward, then forward, until the color changes or the board ends. In a row A B B B A,
  // the middle B finds one neighbor on each side, which gives 3. The cell must be valid before its
  // index is used.
  for (int direction : {-1, 1})
    for (Cell at{cell.row + direction * down, cell.col + direction * right};
         board::GemCoord::isCellValid(at) && types[Patterns::index(at)] == type;
         at = {at.row + direction * down, at.col + direction * right})
      ++length;
  return length;
}

// Takes the types by value, because it swaps two of them. "pair" is decided before that, as it
// depends on the gems and not on colors. An unknown word gives false.
bool hasResult(const std::string& announced, Types types, Cell a, Cell b, bool isPair) {
  if (announced == "pair") return isPair;
  std::swap(types[Patterns::index(a)], types[Patterns::index(b)]);
  int matches = 0;
  bool isAsAnnounced = false;
  for (Cell cell : {a, b}) {
    const int down = lengthThrough(types, cell, 1, 0), right = lengthThrough(types, cell, 0, 1);
    // Lengths of 4 and 1 make a "four", but 4 and 3 make a "corner", since both lines are long
    // enough to match. It is enough if one of the two cells has the announced result.
    const int longest = std::max(down, right), shortest = std::min(down, right);
    if (longest < 3) continue;
    ++matches;
    if (announced == "three") isAsAnnounced |= longest == 3 && shortest < 3;
    if (announced == "four") isAsAnnounced |= longest == 4 && shortest < 3;
    if (announced == "corner") isAsAnnounced |= shortest >= 3;
  }
  if (announced == "two") return matches == 2;
  if (announced == "match") return matches > 0;
  return isAsAnnounced;
}

}  // namespace

std::string coveredHole() {
  auto* mask = dynamic_cast<::guide::ScreenBlock*>(findShown("screenBlock"));
  const DisplayObject* dialog = findShown("talk");
  if (!mask || !dialog) return "";
  for (base::Point hole : mask->holes())
    if (covers(*dialog, hole)) return fmt::format("the dialog covers the hole at {:.0f} {:.0f}", hole.x, hole.y);
  return "";
}

std::string misplacedHole(int script) {
  auto* mask = dynamic_cast<::guide::ScreenBlock*>(findShown("screenBlock"));
  if (!mask) return "";
  const auto holes = mask->holes();
  std::ifstream file = scriptOf(script);
  for (std::string line; std::getline(file, line);) {
    constexpr std::string_view kHole = ".addHole(", kOver = "// over: ";
    const std::size_t hole = line.find(kHole), over = line.find(kOver);
    if (hole == line.npos || over == line.npos) continue;
    double x, y, width, height;
    // Starts at the first comma, which skips the first argument of `addHole`. The numbers are the
    // center and the size: 480, 300, 80, 60 gives a box from 440 to 520 and from 270 to 330.
    if (std::sscanf(line.c_str() + line.find(',', hole), ", %lf, %lf, %lf, %lf", &x, &y, &width, &height) != 4)
      continue;
    const base::Rect box{x - width / 2, y - height / 2, width, height};
    // The script also lists holes that aren't open now. A line counts if the mask has a hole
    // within one unit of its center, with both distances added.
    if (!std::ranges::any_of(holes, [&](base::Point at) { return std::abs(at.x - x) + std::abs(at.y - y) < 1; }))
      continue;
    std::istringstream words(line.substr(over + kOver.size()));
    // Words without a position, such as "cells", are passed over. The words from "make" on
    // describe the result.
    for (std::string word; words >> word && word != "make";)
      if (const auto position = centerOf(word); position && !box.contains(*position))
        return fmt::format(
            "the hole at {} {} doesn't include {}, which is at {:.0f} {:.0f}", x, y, word, position->x, position->y);
  }
  return "";
}

std::string wrongSwapResult(int script, int level, const board::Move& swap) {
  const std::string announced = announcedResultOf(script, swap.anchor, swap.partner);
  if (announced.empty()) return "the comment after the hole doesn't say what the swap makes";
  // Splits the level's number: 20005 becomes 2 and 4.
  const battle::Battle::Options options = sim::prepare(level / 10000, level % 10000 - 1);
  constexpr int kBoards = 1000;
  // Fixed seeds give the same boards in each run, so the seed in the message is enough to repeat a
  // failure.
  for (int seed = 1; seed <= kBoards; ++seed) {
    // The battle takes its options by move, so each seed needs a fresh copy.
    battle::Battle::Options own = options;
    own.career = nullptr;
    own.seed = std::uint64_t(seed);
    const auto battle = base::make<battle::Battle>(std::move(own));
    auto isSpecial = [&](Cell cell) { return battle->board->gem(cell)->isGemSpecial(); };
    if (hasResult(
            announced, battle->board->types(), swap.anchor, swap.partner,
            isSpecial(swap.anchor) && isSpecial(swap.partner)))
      continue;
    return fmt::format(
        "the swap doesn't always make what the comment says ({}), for example with seed {}: fix its cells in "
        "data/openings.tsv",
        announced, seed);
  }
  return "";
}

}  // namespace drive
