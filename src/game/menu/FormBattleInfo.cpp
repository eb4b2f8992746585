/*
 * Presents a level before its battle. `showLevel` loads the level and opens the form, and `build`
 * composes it from one of three states of the same drawing: challenge, level with a restriction,
 * or ordinary level. The play button leads through the online check and the heart check, then
 * closes the form, and the battle is entered from the callback of that closing.
 */
#include "game/menu/FormBattleInfo.h"

#include "engine/core/StringUtil.h"
#include "engine/texts/Text.h"
#include "game/battleui/GoalView.h"
#include "game/common/AssetsManager.h"
#include "game/effects/FlyingHeart.h"
#include "game/menu/HudMenuMain.h"
#include "game/rewards/FormHelp.h"
#include "game/shop/HeartOffer.h"
#include "rules/battle/Preparation.h"
#include "rules/hazards/GemSceneAIManager.h"
#include "rules/profile/Challenge.h"
#include "rules/profile/EnergyManager.h"
#include "rules/profile/Progress.h"
#include "rules/tables/StageDataManager.h"

namespace menu {

using battleui::GoalView;
using profile::EnergyManager, profile::Progress;

void FormBattleInfo::showLevel(const base::Life& life, int stage, int level) {
  auto wait = forms::LoadingAction::start(0);
  // The hold on popups is taken when loading starts, not when the form opens, so no popup can slip
  // in between. The callback carries it and passes it on to the form.
  battle::loadLevel(
      life, stage, level, [=, popupHold = core::FuncOrderManager::hold()](const battle::LevelData& scene) {
        wait.end();
        if (scene) {
          show(scene, stage, level, popupHold);
        } else {
          comingSoon();
        }
      });
}

FormBattleInfo::FormBattleInfo(
    base::Ref<tables::XmlLanxSceneData> scene, int stage, int level, core::FuncOrderManager::Hold popupHold)
    : Window("formBattleInfo", {.slide = 600}),
      popupHold_(std::move(popupHold)),
      scene_(std::move(scene)),
      stage_(stage),
      level_(level),
      challenge_(hazards::GemSceneAIManager::judgeStageBattleInfiniteChallengeByStageIndex(stage)) {}

// The hold is dropped here rather than left to the destructor, since a remaining reference could
// keep the object in memory after the form is gone.
void FormBattleInfo::onDisposed() {
  popupHold_ = nullptr;
  Window::onDisposed();
}

void FormBattleInfo::build() {
  common::AssetsManager::preloadLevelPictures(stage_);
  addPlayerHelpType();
  // The state must be set before the first picture is placed, because the later calls look up
  // their places in it. A challenge takes precedence: its restriction, if it has one, doesn't
  // change the state.
  drawing_.state = challenge_ ? "challenge" : GoalView::restriction(*scene_).empty() ? "level" : "limit";
  drawing_.picture(*this, "bg");
  if (challenge_) {
    drawing_.field(*this, "title", "V S");
    initVSChallengeUI();
  } else {
    battleui::addLevelName(*this, drawing_, stage_, level_);
    setStarBottleView();
  }
  setWinRequirementView();
  const auto* row = tables::StageDataManager::getStageLevelData(stage_, level_);
  // A level without a row in the table gets an empty description.
  drawing_.field(*this, "description", row ? row->description : "");
  const char* sheet = scene_->noTroops ? "tipsSigns" : "tips";
  drawing_.put(*this, base::make<media::Bitmap>(drawing_.atlas().picture(sheet)), "tips");
  bind(drawing_.picture(*this, "ask"), [this] { rewards::FormHelp::show(scene_->firstHelpPage()); });
  bind(drawing_.group(*this, {"exit", "exit_Zi"}), [this] { close(); });
  // Kept in a member because `onBtnStartBattle` needs its position for the flying heart.
  play_ = drawing_.group(*this, {"play", "play_Zi"});
  bind(play_, [this] { onBtnStartBattle(); });
}

// From now on, the player can open the help pages of this level.
void FormBattleInfo::addPlayerHelpType() const {
  // A value such as "3,7" opens pages 3 and 7. Empty parts are skipped because `atoi` would turn
  // them into page 0.
  for (const std::string& page : core::StringUtil::splitString(scene_->sceneHelpType, ","))
    if (!page.empty()) Progress::openHelp(std::atoi(page.c_str()));
}

void FormBattleInfo::setWinRequirementView() {
  // There are places for two goals, so `goalCount` must not exceed 2. The backs are added before
  // the `GoalView`, which has to lie on top of them.
  const char* backs[] = {"goalBack", "goalBack1"};
  for (int i = 0; i < GoalView::goalCount(*scene_); ++i)
    drawing_.put(*this, base::make<media::Bitmap>(drawing_.atlas().picture("goalBack")), backs[i]);
  addChild(base::make<GoalView>(
      *scene_, drawing_,
      GoalView::Options{
          .stage = stage_,
          .level = level_,
          .goal = "win",
          .restriction = "extra",
          .counts = GoalView::Counts::Required}));
}

// Shows a bottle for each star of the level. If the star hasn't been won yet, its bottle is gray and asleep.
void FormBattleInfo::setStarBottleView() {
  // `won` counts down from bottle to bottle. With 2 stars, the tests see 2, 1 and 0, so blue and
  // yellow get their colors and the third place gets "glay". A level without a record counts as 0
  // stars.
  auto record = Progress::getStageLevelInfo(stage_, level_);
  int won = record ? record->first : 0;
  auto all = drawing_.in("limit");  // this state of the drawing has all three bottles
  for (const char* bottle : {"blue", "yellow", "purple"})
    all.put(*this, base::make<media::Bitmap>(drawing_.atlas().picture(won-- > 0 ? bottle : "glay")), bottle);
}

void FormBattleInfo::initVSChallengeUI() {
  const auto* mode = Progress::getStageLevelVSModeInfos(stage_, level_);
  profile::Challenge::startWeek();  // a new week may have begun since the player logged in
  drawing_.picture(*this, "IconChallengeScoreBack");
  drawing_.picture(*this, "IconChallengeScore");
  // The score is read after `startWeek`, so that it belongs to the current week. A level without a
  // mode shows 0.
  drawing_.field(*this, "score", std::to_string(mode ? profile::Challenge::getVsScore(mode->mode) : 0));
}

// Starting a challenge costs a heart. A level of the campaign costs one only if the player loses it.
void FormBattleInfo::onBtnStartBattle() {
  // The form may be closed before the check or the offer is finished; `ifAlive` then drops the
  // continuation.
  scenes::checkOnlineIfNeed(base::ifAlive(scope_, [this] {
    EnergyManager& energy = EnergyManager::getInstance();
    // At least one heart is needed even for a campaign level, although starting it costs none.
    // After the offer, the whole method runs again, so both checks are repeated.
    if (energy.getEnergyPoints() <= 0) return shop::offerHearts(base::ifAlive(scope_, [this] { onBtnStartBattle(); }));
    if (!challenge_) return startBattleAction();
    // The heart is paid before its flight begins, and the battle starts only when the flight ends.
    energy.reduceEnergyPoints();
    const base::Point middle{play_->x() + play_->width() / 2, play_->y() + play_->height() / 2};
    effects::FlyingHeart::fly(*this, middle, [this] { startBattleAction(); });
  }));
}

void FormBattleInfo::startBattleAction() {
  // The request is built now and copied into the callback, which therefore doesn't need the form's
  // members after closing.
  close([request = scenes::Battle{.stage = stage_, .level = level_}] { scenes::enterGemSceneAction(request); });
}

}  // namespace menu
