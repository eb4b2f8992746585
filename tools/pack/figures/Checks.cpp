/*
 * Compares the movement tables with the drawings, and units.tsv with both. Tables of figures come
 * first, then drawings that have parts but no table, then the units. Mistakes in tables and
 * drawings go to `reportError()`, while a row of units.tsv throws `ContentError` at its first
 * mismatch. The time of a hit is read from a `Move`, that is, after tables of more general kinds
 * are merged in and stretched to the figure's own length.
 */
#include "pack/figures/Checks.h"

#include <fmt/format.h>

#include <map>
#include <set>
#include <sstream>

#include "pack/ContentError.h"
#include "pack/data/SourceTable.h"
#include "pack/figures/Sequences.h"

namespace pack {
namespace {

void checkFigure(Package& package, const Figure& figure) {
  // Check only the figure's own table. Those of its kinds may name parts that this figure doesn't have.
  const MoveTable& table = *figure.tableChain.back();
  // `Figure` gives the variant "plain" to groups without `data-variant`, so this look is accepted
  // even if no group names it.
  std::set<std::string> looks{"plain"};
  for (const Figure::Group& group : figure.groups) looks.insert(group.variant);
  for (const Action& action : table.actions)
    for (const Row& row : action.rows) {
      if (figure.findPart(row.part) < 0)
        package.reportError(table.file, row.line, fmt::format("{} has no part {}", figure.name, row.part));
      for (const Key& key : row.keys) {
        if (row.channel != kLook) continue;
        std::istringstream words(key.word);
        bool any = false;
        // One known look is enough, because `Move::isVisible()` passes over looks that no group
        // has. If the drawing has only "open", the word "open+wide" is accepted and "wide" is
        // reported.
        for (std::string look; std::getline(words, look, '+');) any |= looks.count(look) > 0;
        if (!any) package.reportError(table.file, row.line, fmt::format("{} has no look {}", figure.name, key.word));
      }
    }
  std::map<std::pair<int, int>, std::string> shownLooks;  // by the part and the group around it
  for (const Figure::Group& group : figure.groups) {
    if (group.hidden) continue;
    // The first visible group sets the look for its part. Further groups with the same look are
    // accepted, so a part can be drawn in several pieces.
    auto [shown, isFirst] = shownLooks.try_emplace({group.part, group.enclosingGroup}, group.variant);
    if (!isFirst && shown->second != group.variant)
      package.reportError(
          package.content / "art" / figure.symbol.sheet->file, 0,
          fmt::format(
              R"({} shows two looks of {}: hide {} with display="none")", figure.name,
              figure.parts[std::size_t(group.part)].name, group.variant));
  }
  for (const std::string& action : figure.actions()) {
    Move move(figure, action);
    // An attack without a hit has a share of 0 and is reported too. `Move` throws if the length is
    // 0, so this never divides by zero.
    double share = move.hit.value_or(0) / move.length;
    if (action == "attack" && (share < 0.4 || share > 0.6))
      package.reportError(
          table.file, table.line,
          fmt::format("{}: the hit is at {:.0f} % of the attack, but must be at 40 to 60 %", figure.name, share * 100));
  }
}

// Compares each unit with its animation: the unit must do damage at the moment at which the animation shows the hit,
// and it must move as fast as its feet do.
void checkUnits(Package& package, const Symbols& symbols, const MoveTables& tables) {
  SourceTable(package, package.content / "data/units.tsv").forEach([&](const SourceTable::Row& row) {
    std::string name = figureOf(row.number("art"));
    const Symbols::Symbol* symbol = symbols.find(name);
    if (!symbol || !tables.count(name)) return;
    Figure figure(tables, name, *symbol);
    double hit = Move(figure, "attack").hit.value_or(0);
    // This comparison is exact. If a kind's hit is at 200 of 400 ms and the figure's attack takes
    // 600 ms, the delay must be 300.
    if (row.number("delay") != hit)
      throw ContentError(
          row.line, fmt::format("the delay is {}, but the animation of {} hits at {:g} ms", row["delay"], name, hit));
    if (row["speed"] != figure.option("speed"))
      throw ContentError(
          row.line,
          fmt::format(
              "the speed is {}, but the animation of {} walks at {} px/s", row["speed"], name, figure.option("speed")));
  });
}

}  // namespace

void checkMoves(Package& package, const Symbols& symbols, const MoveTables& tables) {
  for (auto& [name, table] : tables) {
    if (!table.isFigure) continue;
    if (const Symbols::Symbol* symbol = symbols.find(name))
      checkFigure(package, Figure(tables, name, *symbol));
    else
      package.reportError(table.file, table.line, "there is no drawing " + name);
  }
  for (auto& [id, symbol] : symbols.all())
    if (!tables.count(id) &&
        symbol.node.find_node([](pugi::xml_node node) { return bool(node.attribute("data-pivot")); }))
      package.reportError(
          package.content / "art" / symbol.sheet->file, 0, id + " has parts, but no table of movements");
  checkUnits(package, symbols, tables);
}

}  // namespace pack
