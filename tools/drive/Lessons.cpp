#include "drive/Lessons.h"

#include <fmt/format.h>

#include <algorithm>
#include <cstdio>
#include <fstream>
#include <optional>
#include <sstream>

#include "drive/Play.h"
#include "engine/resources/Places.h"
#include "game/guide/ScreenBlock.h"
#include "platform/display/DisplayObject.h"
#include "sim/Campaign.h"

namespace drive {
namespace {

using board::Cell, board::Patterns, board::Types;
using platform::DisplayObject;

// Whether a visible part of the object covers this point.
bool covers(const DisplayObject& object, base::Point place) {
  if (!object.visible() || object.alpha() == 0) return false;
  auto* container = dynamic_cast<const platform::Container*>(&object);
  if (!container) return object.stageBounds().contains(place);
  for (int i = 0; i < container->numChildren(); ++i)
    if (covers(*container->childAt(i), place)) return true;
  return false;
}

std::ifstream scriptOf(int number) { return std::ifstream(fmt::format("content/guide/guide_{:04}.txt", number)); }

// Finds out from the comments of the guide script what swapping these two cells should make, such as "three".
std::string promiseOf(int script, Cell a, Cell b) {
  std::ifstream file = scriptOf(script);
  const std::string there = fmt::format("{},{} {},{} make ", a.row, a.col, b.row, b.col);
  for (std::string line; std::getline(file, line);) {
    const std::size_t place = line.find(there);
    if (place == line.npos) continue;
    const std::size_t from = place + there.size();
    return line.substr(from, line.find_first_of(" \r", from) - from);
  }
  return "";
}

// Returns the center of a cell, such as "1,4", or of a part of the battle's drawing. For other words, returns nothing.
std::optional<base::Point> placeOf(const std::string& word) {
  constexpr const char* kState = "campaign";
  const resources::Places& drawing = resources::Places::of("UIBattle");
  int row, column;
  if (std::sscanf(word.c_str(), "%d,%d", &row, &column) == 2)
    return board::GemCoord::getStandLocFromCoord({row, column});
  if (!drawing.has(word, kState)) return std::nullopt;
  const resources::Place& part = drawing.at(word, kState);
  return base::Point{part.box.x + part.box.width * part.scaleX / 2, part.box.y + part.box.height * part.scaleY / 2};
}

// Counts the neighboring cells of the same color in the row (`right` is 1) or column (`down` is 1) of a cell, including
// the cell itself.
int lengthThrough(const Types& types, Cell cell, int down, int right) {
  const int type = types[Patterns::index(cell)];
  int length = 1;
  for (int way : {-1, 1})
    for (Cell at{cell.row + way * down, cell.col + way * right};
         board::GemCoord::isCellValid(at) && types[Patterns::index(at)] == type;
         at = {at.row + way * down, at.col + way * right})
      ++length;
  return length;
}

bool keeps(const std::string& promise, Types types, Cell a, Cell b, bool isPair) {
  if (promise == "pair") return isPair;
  std::swap(types[Patterns::index(a)], types[Patterns::index(b)]);
  int sets = 0;
  bool isMade = false;
  for (Cell cell : {a, b}) {
    const int down = lengthThrough(types, cell, 1, 0), right = lengthThrough(types, cell, 0, 1);
    const int longest = std::max(down, right), shortest = std::min(down, right);
    if (longest < 3) continue;
    ++sets;
    if (promise == "three") isMade |= longest == 3 && shortest < 3;
    if (promise == "four") isMade |= longest == 4 && shortest < 3;
    if (promise == "corner") isMade |= shortest >= 3;
  }
  if (promise == "two") return sets == 2;
  if (promise == "match") return sets > 0;
  return isMade;
}

}  // namespace

std::string coveredHole() {
  auto* mask = dynamic_cast<::guide::ScreenBlock*>(findShown("screenBlock"));
  const DisplayObject* talk = findShown("talk");
  if (!mask || !talk) return "";
  for (base::Point hole : mask->holes())
    if (covers(*talk, hole)) return fmt::format("the dialog covers the hole at {:.0f} {:.0f}", hole.x, hole.y);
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
    if (std::sscanf(line.c_str() + line.find(',', hole), ", %lf, %lf, %lf, %lf", &x, &y, &width, &height) != 4)
      continue;
    const base::Rect box{x - width / 2, y - height / 2, width, height};
    if (!std::ranges::any_of(holes, [&](base::Point at) { return std::abs(at.x - x) + std::abs(at.y - y) < 1; }))
      continue;
    std::istringstream words(line.substr(over + kOver.size()));
    for (std::string word; words >> word && word != "make";)
      if (const auto place = placeOf(word); place && !box.contains(*place))
        return fmt::format(
            "the hole at {} {} doesn't include {}, which is at {:.0f} {:.0f}", x, y, word, place->x, place->y);
  }
  return "";
}

std::string brokenPromise(int script, int level, const board::Move& swap) {
  const std::string promise = promiseOf(script, swap.anchor, swap.partner);
  if (promise.empty()) return "the comment after the hole doesn't say what the swap makes";
  const battle::Battle::Options options = sim::prepare(level / 10000, level % 10000 - 1);
  constexpr int kDeals = 1000;
  for (int deal = 1; deal <= kDeals; ++deal) {
    battle::Battle::Options own = options;
    own.career = nullptr;
    own.seed = std::uint64_t(deal);
    const auto battle = base::make<battle::Battle>(std::move(own));
    auto isSpecial = [&](Cell cell) { return battle->board->gem(cell)->isGemSpecial(); };
    if (keeps(
            promise, battle->board->types(), swap.anchor, swap.partner,
            isSpecial(swap.anchor) && isSpecial(swap.partner)))
      continue;
    return fmt::format(
        "the swap doesn't always make what the comment says ({}), such as with seed {}: fix its cells in "
        "data/openings.tsv",
        promise, deal);
  }
  return "";
}

}  // namespace drive
