/*
 * Builds the two level-up forms from shared helpers: `awardsOf` and `gainsOf` turn a level's data
 * into rows, `addPanel` lays the rows out, and `addCommonParts` adds the figures, the level number
 * and the button. The challenge form also goes through the popup queue. Its level stays pending in
 * `CHALLENGE_NEED_LEVEL_UP_LEVEL` until the form is disposed.
 */
#include "game/common/LevelUpForms.h"

#include <cmath>

#include "engine/core/FuncOrderManager.h"
#include "engine/texts/Text.h"

namespace common {
namespace {

using resources::Drawing, texts::Text;

struct Row {
  const char* icon;
  std::string text;
};
using Rows = std::vector<Row>;

Rows awardsOf(const tables::Awards& awards) {
  Rows rows;
  // An award of zero gets no row, so there are at most three rows.
  for (auto [icon, count] :
       {std::pair{"icon_0", awards.awardsCP}, {"icon_1", awards.awardsElixir}, {"icon_2", awards.awardsEnergy}})
    if (count > 0) rows.push_back({icon, "+ " + std::to_string(count)});
  return rows;
}

Rows gainsOf(const tables::ChallengeLevelData& level) {
  Rows rows;
  // Ratios become percentages, while the time gain is shown as it is. Rounding matters because
  // 0.29 * 100 is slightly below 29 in double arithmetic, and a plain cast would show 28.
  for (const auto& [text, count] :
       {std::pair<const std::string&, double>{
            Text::TEXT_CHALLENGE_LEVEL_UP_WORD_SCORE_GAIN, level.scoreGainRatio * 100},
        {Text::TEXT_CHALLENGE_LEVEL_UP_WORD_SOLDIER_GAIN, level.soldierStrengthenRatio * 100},
        {Text::TEXT_CHALLENGE_LEVEL_UP_WORD_TIME_GAIN, level.timeGain}})
    if (count > 0) rows.push_back({"icon_3", texts::fill(text, {{"[%count%]", int(std::lround(count))}})});
  return rows;
}

// Adds one panel. It is `shift` pixels to the right of its place in the drawing.
void addPanel(
    platform::Container& form, const Drawing& drawing, const char* title, double shift, const Rows& rows,
    const char* field, double left) {
  // The number of rows selects the line of this table: two rows stand at 92 and 147. More than
  // three rows would read past its end. Without rows, the loop that uses it doesn't run.
  static constexpr double kHeights[][3] = {{123}, {92, 147}, {60, 103, 148}};
  constexpr double kTextLeft = 48;
  auto panel = drawing.picture(form, "bgBorder");
  panel->setX(panel->x() + shift);
  auto heading = drawing.picture(form, title);
  // Centres the heading on the panel, so the panel must have been shifted before.
  heading->setX(panel->x() + (panel->width() - heading->width()) / 2);
  for (std::size_t i = 0; i < rows.size(); ++i) {
    base::Point at{panel->x() + left, panel->y() + kHeights[rows.size() - 1][i]};
    drawing.picture(form, rows[i].icon)->setPosition(at.x, at.y);
    drawing.field(form, field, rows[i].text)->setPosition(at.x + kTextLeft, at.y);
  }
}

base::Ref<platform::Container> addCommonParts(platform::Container& form, const Drawing& drawing, int level) {
  constexpr std::uint32_t kGoldenLight = 10010;
  drawing.figure(form, "light", kGoldenLight);
  for (const char* part : {"LeftMan", "rightMan", "wordLevelUp"}) drawing.picture(form, part);
  // Levels count from 0 in the tables, so level 4 is shown as 5.
  drawing.field(form, "level", std::to_string(level + 1));
  return drawing.group(form, {"bgBtn", "wordBtn"});
}

}  // namespace

void FormChallengeLevelUp::showIfDue(const base::Life& life) {
  if (*CHALLENGE_NEED_LEVEL_UP_LEVEL <= 0) return;
  core::FuncOrderManager::push(base::ifAlive(life, [](const core::FuncOrderManager::Next& next) {
    // The level is read when the form's turn comes, not when it is queued. If the table has no
    // such level, no form will close later, so `next` must be called here.
    const auto* reached = tables::ChallengeLevelDataManager::getLevelData(*CHALLENGE_NEED_LEVEL_UP_LEVEL);
    return reached ? show(*reached, next) : next();
  }));
}

void FormChallengeLevelUp::build() {
  constexpr double kRight = 322;
  drawing_.state = "challenge";
  auto button = addCommonParts(*this, drawing_, reached_.level);
  addPanel(*this, drawing_, "wordAwardIcon", 0, awardsOf(reached_), "award0", 100);
  addPanel(*this, drawing_, "wordAwardPoint", kRight, gainsOf(reached_), "gain0", 20);
  bind(button, [this] { close(); });
}

// Clears the pending level only now, so that later calls of `showIfDue` don't announce it again.
void FormChallengeLevelUp::onDisposed() {
  *CHALLENGE_NEED_LEVEL_UP_LEVEL = -1;
  Window::onDisposed();
}

void FormPVPLevelUp::build() {
  constexpr double kMiddle = 162;
  drawing_.state = "versus";
  auto button = addCommonParts(*this, drawing_, reached_.level);
  // Uses the panel from the "challenge" state. As it is the only one here, it moves about half as
  // far as the second panel of the challenge form.
  addPanel(*this, drawing_.in("challenge"), "wordAwardIcon", kMiddle, awardsOf(reached_), "award0", 100);
  bind(button, [this] { close(); });
}

}  // namespace common
