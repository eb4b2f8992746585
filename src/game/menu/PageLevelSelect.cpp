#include "game/menu/PageLevelSelect.h"

#include "engine/config/ConfigDynamic.h"
#include "engine/core/FuncOrderManager.h"
#include "engine/core/TickManager.h"
#include "engine/core/Util.h"
#include "engine/forms/Input.h"
#include "engine/forms/Layers.h"
#include "engine/resources/Drawing.h"
#include "engine/resources/ScreenAtlases.h"
#include "game/common/Hand.h"
#include "game/effects/Effects.h"
#include "game/menu/Cards.h"
#include "rules/battle/Career.h"
#include "rules/profile/Progress.h"

namespace menu {

using battle::PlayerCareer;
using core::FuncOrderManager;
using Next = FuncOrderManager::Next;
using profile::Progress;

void PageLevelSelect::onCreate() {
  View::onCreate();
  if (!isAfterBattle_ && isLedToFirstBattle()) setButtons(Buttons::OnlyBack);
  if (PlayerCareer::lastOpened && PlayerCareer::lastOpened->first == stage_)
    newLevel_ = PlayerCareer::lastOpened->second;
  std::vector<Card> cards;
  for (int level = 0; level < Progress::kLevelsPerStage; ++level) {
    bool locked = level == newLevel_ || !Progress::isStageLevelOpen(stage_, level);
    levels_.push_back(base::make<LevelBox>(stage_, level, locked));
    addChild(levels_.back());
    cards.push_back(levels_.back());
    if ((level + 1) % Progress::kLevelsPerPatient) continue;
    patients_.push_back(
        media::VexelUtil::put(*this, base::make<PatientBox>(stage_, level / Progress::kLevelsPerPatient)));
    cards.push_back(patients_.back());
  }
  // If a new level's information is about to open, touches are off while the cards slide in. Otherwise the player could
  // open something else first.
  slideIn(scope_, cards, [this, hold = newLevel_ >= 0 ? forms::InputHold::take() : forms::InputHold()] {
    hold.release();
    initEvent();
  });
}

void PageLevelSelect::initEvent() {
  constexpr int kReactionIntervalMs = 3000;
  initFirstStageEffect();
  core::TickTimerManager::add(base::handler(this, &PageLevelSelect::patientRandomAction), kReactionIntervalMs);
  FuncOrderManager::push(base::ifAlive(scope_, [this](const Next& next) { checkVSOpenFrom(next); }));
}

// A hand points at the first level for new players, and in a stage that has just been opened.
void PageLevelSelect::initFirstStageEffect() {
  if (!config::ConfigDynamic::IS_NEWER_GUIDE_OPEN || (Progress::isStageLevelOpen(0, 1) && newLevel_ != 0)) return;
  resources::Drawing drawing(resources::HudMenuMainResourceManager, "HudMenuMain-levels");
  drawing.in("first").put(*this, base::make<common::Hand>(), "pointer");
}

// Called when the popups of the last battle have closed. Stamps the patients who were cured and unlocks the level that
// was opened, whose information then opens.
void PageLevelSelect::checkVSOpenFrom(const Next& next) {
  constexpr double kStampDelayMs = 1250;
  bool stamps = false;
  for (const auto& patient : patients_) stamps |= patient->stamp();
  if (newLevel_ < 0) return next();
  if (!stamps) return stageUnlockEffect(next);
  setTouchable(false);
  core::Util::callFunctionDelay(scope_, kStampDelayMs, [=, this] { stageUnlockEffect(next); });
}

void PageLevelSelect::stageUnlockEffect(const Next& next) {
  auto box = levels_[std::size_t(std::exchange(newLevel_, -1))];
  base::Rect card = box->bounds(this);
  base::Point middle{card.x + card.width / 2, card.y + card.height / 2};
  setTouchable(false);
  effects::playEffect(scope_, resources::Unlocks, this, middle, {}, [=, this] {
    // The first level of a stage is shown again until the player wins a battle.
    if (box != levels_[0]) PlayerCareer::lastOpened = {};
    box->unlock();
    showInformation(*box);
    next();
  });
}

// Only this page's cards are off during the effects above. The menu's buttons aren't, so that players can go straight
// to the gift of a new medal. If they have opened something, the level's information would cover it.
void PageLevelSelect::showInformation(LevelBox& box) {
  using forms::Layer, forms::Layers;
  setTouchable(true);
  if (stage()->input() && Layers::isEmpty(Layer::Form) && Layers::isEmpty(Layer::Confirm)) box.mouseClickHandler();
}

void PageLevelSelect::patientRandomAction() {
  patients_[std::size_t(nextPatient_++) % patients_.size()]->patientRandomAction();
}

}  // namespace menu
