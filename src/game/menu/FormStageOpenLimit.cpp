/*
 * Builds the form that offers several ways to open a stage, and carries out the one the player
 * takes. The two counted conditions compare what the player has played with `limit_` and record
 * success in `canOpen_`, which the price box and the unlock button go by. Paying runs through a
 * confirmation and a deal with the profile. All ways end in `openStage`, which records the stage,
 * closes the form and passes control to `opened_`.
 */
#include "game/menu/FormStageOpenLimit.h"

#include <fmt/format.h>

#include "engine/forms/FormConfirm.h"
#include "engine/forms/Toast.h"
#include "engine/texts/Text.h"
#include "game/effects/FlyItem.h"
#include "rules/profile/Challenge.h"
#include "rules/profile/Statistics.h"
#include "rules/profile/Versus.h"
#include "rules/shop/Purchase.h"

namespace menu {

using profile::Player, profile::Progress;
using texts::Text;

void FormStageOpenLimit::build() {
  std::string number = std::to_string(stage_);
  for (const char* picture : {"bgFrame", "bg2", "wordTitle"}) drawing_.picture(*this, picture);
  drawing_.in("stage-" + number).picture(*this, "WordStage" + number);
  addCondition(
      0, "iconVersus", Text::TEXT_FORM_STAGE_LIMIT_PVP, limit_.versus, profile::Versus::getPVPBattleCountTotal(),
      scenes::Page::Versus);
  addCondition(
      1, "iconChallenge", Text::TEXT_FORM_STAGE_LIMIT_VS, limit_.challenges,
      profile::Challenge::getVSChallengeCountTotal(0), scenes::Page::Challenges);
  // Has to come after both conditions, because the box for paying is usable only if neither of
  // them has set `canOpen_`.
  addPrice();
  drawing_.field(*this, "tips", Text::TEXT_FORM_STAGE_LIMIT_TIPS);
  auto open = drawing_.group(*this, {"btnUnLockBack", "wordUnlock"});
  media::VexelUtil::turnBtnSpriteEnableView(open.get(), canOpen_);
  // Bound even when no condition is met, so that a tap then gets an explanation from
  // `onBtnUnLock`.
  bind(open, [this] { onBtnUnLock(); });
  bind(drawing_.picture(*this, "btnClose"), [this] { close(); });
}

FormStageOpenLimit::Box FormStageOpenLimit::addBox(int number, const char* icon, const std::string& text, int need) {
  auto drawing = drawing_.of("box" + std::to_string(number));
  auto box = drawing.group(*this, {"bgBox", icon});
  // `addCondition` uses this name to find the box's part of the drawing again.
  box->name = "box" + std::to_string(number);
  drawing.field(*box, "content-" + std::to_string(number), texts::fill(text, {{"[%count%]", need}}));
  return box;
}

// Adds a condition that counts battles. If the player has fought enough of them, a tap opens the stage; otherwise it
// opens the page on which the player can fight more.
void FormStageOpenLimit::addCondition(
    int number, const char* icon, const std::string& text, int need, int have, scenes::Page page) {
  auto box = addBox(number, icon, text, need);
  auto drawing = drawing_.of(box->name);
  // Surplus battles aren't shown: with 5 needed, 3 read "3/5" and 8 read "5/5".
  drawing.field(*box, "state-" + std::to_string(number), fmt::format("{}/{}", std::min(have, need), need));
  bool isMet = have >= need;
  if (isMet) drawing.picture(*box, "gou");
  // Keeps an earlier success: if the first condition is met and the second isn't, this stays true.
  canOpen_ |= isMet;
  auto openPage = [page] { scenes::services().openPage(page, -1); };
  bind(
      box,
      [=, this] {
        if (isMet) {
          openStage();
        } else {
          close(openPage);
        }
      },
      input::Press::Fade);
}

void FormStageOpenLimit::addPrice() {
  auto box = addBox(2, "iconUnlock", Text::TEXT_FORM_STAGE_LIMIT_OTHER, limit_.diamonds);
  drawing_.picture(*box, "iconMo");
  drawing_.field(*box, "state-2", std::to_string(limit_.diamonds));
  // Once a condition is met, the box gets no handler and is disabled, so nobody pays for a stage
  // that can be opened for free.
  if (!canOpen_) return bind(box, [this] { onBtnOtherClick(); }, input::Press::Fade);
  media::VexelUtil::enable(*box, false);
}

void FormStageOpenLimit::onBtnUnLock() {
  if (canOpen_) {
    openStage();
  } else {
    forms::toast(Text::TEXT_FORM_STAGE_UNLOCK_TIPS);
  }
}

void FormStageOpenLimit::onBtnOtherClick() {
  if (!shop::canGetDiamonds(limit_.diamonds)) return shop::showTooFewDiamonds({});
  std::string question = texts::fill(Text::TEXT_FORM_STAGE_LIMIT_OTHER, {{"[%count%]", limit_.diamonds}});
  // The answer may come when the form is gone or on its way out, and must not start a payment
  // then.
  auto yes = base::ifAlive(scope_, [this] {
    if (!closing()) shop::ensureDiamonds(scope_, limit_.diamonds, [this] { pay(); });
  });
  forms::FormConfirm::show(question, {.yes = yes});
}

// Paying and opening the stage are one deal, so neither can happen without the other.
void FormStageOpenLimit::pay() {
  // Takes copies of the stage and the price, so the change itself doesn't depend on the form.
  auto change = [stage = stage_, price = limit_.diamonds] {
    Player::addDiamond(-price);
    profile::Statistics::addElixirConsumeStatis(price);
    Progress::setStageOpenIndex(stage);
  };
  Player::deal(scope_, change, [this](bool made) {
    if (!made) return;
    effects::flyCost(effects::FlyItem::DiamondsSpent, limit_.diamonds);
    drawing_.of("box2").picture(*this, "gou");
    openStage();
  });
}

void FormStageOpenLimit::openStage() {
  // The index must never go down: if it is 4 already, opening stage 3 leaves it at 4. After `pay`,
  // the deal has set it, so nothing is written here.
  if (Progress::getStageOpenIndex() < stage_) Progress::setStageOpenIndex(stage_);
  // Copies `opened_`, since the callback must not rely on a member of a form that has closed.
  close([opened = opened_] {
    forms::toast(Text::TEXT_FORM_STAGE_OPEN_SUCCESS);
    opened();
  });
}

}  // namespace menu
