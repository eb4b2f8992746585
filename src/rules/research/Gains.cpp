/*
 * Turns a research line and its level into a short text, and joins the texts of two levels with an
 * arrow. `describeLevel` looks for the line first among the rules, which are calculated at once,
 * then among the magics, whose data is requested through a callback, and treats what is left as a
 * line for units. An empty text means that there is nothing to show, and it ends the search for a
 * next level.
 */
#include "rules/research/Gains.h"

#include <fmt/format.h>

#include "engine/texts/Text.h"
#include "rules/profile/Codes.h"
#include "rules/profile/Progress.h"
#include "rules/tables/DataLanxMagic.h"
#include "rules/tables/DataTechLine.h"

namespace research {
namespace {

using profile::MagicConst, profile::Progress, profile::TechConst;
using tables::DataLanx;
using Callback = std::function<void(const std::string&)>;

// Only the first buff counts. Its duration is in milliseconds: 2500 gives "2.5", and 3000 gives
// "3" without decimals.
std::string seconds(const DataLanx& magic) {
  double time = magic.atkBuffs.empty() ? 0 : magic.atkBuffs[0].durationTime / 1000.;
  return texts::fill(texts::Text::TEXT_SECONDS, {{"[%count%]", fmt::format("{:g}", time)}});
}
// `effect` is a fraction: 0.25 gives "+25%".
std::string strength(const DataLanx& magic) {
  return fmt::format("+{:.0f}%", magic.atkBuffs.empty() ? 0 : magic.atkBuffs[0].effect * 100);
}
std::string damage(const DataLanx& magic) { return std::to_string(magic.atkMagic); }

// Research lines that strengthen a magic. `magic` is the id of the magic without research. The next ids belong to
// research level 0, 1 and so on.
struct MagicRow {
  int tech, magic;
  std::string (*describe)(const DataLanx& magic);
};
constexpr MagicRow kMagics[] = {
    {TechConst::TECH_INDEX_GERMS_FREEZER, MagicConst::MAGIC_ID_GERMS_FREEZER, seconds},
    {TechConst::TECH_INDEX_MAGIC_ANTIBIOTIC, MagicConst::MAGIC_ID_ANTIBIOTIC, damage},
    {TechConst::TECH_INDEX_STRIPE_ENERGY, MagicConst::MAGIC_ID_STRIPE_EXCHANGE_BUFF, strength},
    {TechConst::TECH_INDEX_TIME_STASIS, MagicConst::MAGIC_ID_COLORFUL_EXCHANGE_TIME_FREEZE, seconds},
};

// Describes the catalyst, the magic that turns plain cells into special ones, by the average number of cells that it
// changes. Every level increases this average.
std::string cells(int level) {
  // Chances of 30 and 10 percent add 0.4 cells on average to the one that is certain: "x1.4".
  int more = TechConst::chanceOfSecondCell(level) + TechConst::chanceOfThirdCell(level);  // percent
  return fmt::format("x{:g}", 1 + more / 100.);
}

struct RuleRow {
  int tech;
  std::string (*describe)(int level);
};
// The chance of a combo cell is in hundredths of a percent: 1500 gives "15%", and the integer
// division drops any remainder.
constexpr RuleRow kRules[] = {
    {TechConst::TECH_INDEX_ADRENALINE, [](int level) { return std::to_string(Progress::maxHpAt(level)); }},
    {TechConst::TECH_INDEX_PSI_ENERGY, [](int level) { return std::to_string(Progress::maxMpAt(level)); }},
    {TechConst::TECH_INDEX_CELL_STRENGTHEN, cells},
    {TechConst::TECH_INDEX_CHAIN_REACTION,
     [](int level) { return fmt::format("{}%", TechConst::chanceOfComboCell(level) / 100); }},
};

// A line that isn't loaded gives an empty text, but a loaded one without an entry for `level`
// gives "+0%". Values are in hundredths of a percent, so 5000 gives "+50%".
std::string describeUnits(int tech, int level) {
  auto line = tables::DataTechLine::instance().loaded(tech);
  if (!line) return "";
  auto reached = line->infos.find(level);
  bool adds = reached != line->infos.end() && !reached->second.soldierStrengthenInfos.empty();
  return fmt::format("+{}%", adds ? reached->second.soldierStrengthenInfos[0].value / 100 : 0);
}

void describeLevel(const base::Life& life, int tech, int level, const Callback& callback) {
  for (const RuleRow& row : kRules)
    if (row.tech == tech) return callback(row.describe(level));
  // The `+ 1` makes level -1 lead to the magic without research and level 0 to the id after it.
  // The callback may hold `row` by reference because the table is static.
  for (const MagicRow& row : kMagics)
    if (row.tech == tech)
      return tables::DataLanxMagic::instance().getSingleData(
          life, row.magic + level + 1, [callback, &row](const tables::XmlLanxMagicData* magic) {
            callback(magic ? row.describe(*magic->magicData->data) : "");
          });
  callback(describeUnits(tech, level));
}

}  // namespace

// The lambdas copy `life` and `callback`, since they may run after this function has returned. For
// a unit line that isn't researched, the result can be "+0% → +50%".
void describeGain(const base::Life& life, int tech, int level, bool isTop, const Callback& callback) {
  describeLevel(life, tech, level, [=](const std::string& now) {
    if (isTop || now.empty()) return callback(now);
    describeLevel(life, tech, level + 1, [=](const std::string& next) {
      // If the next level has no text, the present one is shown alone, without an arrow.
      callback(next.empty() ? now : fmt::format("{} → {}", now, next));
    });
  });
}

}  // namespace research
