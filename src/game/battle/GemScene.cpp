#include "game/battle/GemScene.h"

#include "engine/config/Config.h"
#include "engine/core/FuncOrderManager.h"
#include "engine/core/GlobalEventManager.h"
#include "engine/core/TickManager.h"
#include "engine/forms/Sound.h"
#include "engine/forms/Toast.h"
#include "engine/media/SoundManager.h"
#include "engine/resources/Skeletons.h"
#include "engine/texts/Text.h"
#include "game/battle/EffectHeartBroken.h"
#include "game/battle/FormLanx.h"
#include "game/battleui/UICombos.h"
#include "game/common/FormConfirmShop.h"
#include "game/effects/BattleSpecialUtil.h"
#include "game/effects/FlyItem.h"
#include "game/guide/GuideManager.h"
#include "game/scenes/Services.h"
#include "rules/battle/Preparation.h"
#include "rules/profile/EnergyManager.h"
#include "rules/profile/Progress.h"
#include "rules/profile/Statistics.h"

namespace battle {
namespace {

using base::make, base::Ref;
using battleui::Exit;
using effects::BattleSpecialUtil;
using guide::GuideManager;
using platform::Container, platform::Tween;
namespace prop = platform::prop;

bool isOfCampaign(int stage) {
  return !hazards::GemSceneAIManager::judgeStageBattleInfiniteChallengeByStageIndex(stage);
}

}  // namespace

void GemScene::onCreate() {
  Scene::onCreate();
  name = "GemScene";
  resources::UIBattleResourceManager.initResource(scope_, [this] {
    auto prepared = [this](const Ref<Battle>& battle) {
      if (battle) {
        build(battle);
      } else {
        forms::toast(texts::Text::TEXT_LEVEL_NOT_OPENED);
        scenes::returnBackToMenuForm(scenes::Page::Stages, request_.stage);
      }
      std::exchange(built_, nullptr)();
    };
    if (behavior_.prepare) return behavior_.prepare(scope_, request_, prepared);
    Battle::prepare(scope_, request_.stage, request_.level, arena::Mode::Campaign, prepared);
  });
}

void GemScene::build(const Ref<Battle>& battle) {
  battle_ = battle;
  Battle::setCurrent(battle_.get());
  // Messages cover exactly the time bar, and neither the board nor the goals beside it. The clock must not show
  // through.
  constexpr forms::ToastBar kTimeBar{.left = 42, .width = 626, .round = 40, .color = 0x4A1F42, .alpha = 0.95};
  forms::keepToastsLow(scope_, kTimeBar);
  auto& drawing = drawing_.emplace(resources::UIBattleResourceManager, "UIBattle");
  drawing.state = battle->mode.isVersus() ? "versus" : isOfCampaign(request_.stage) ? "campaign" : "challenge";
  ignoresSecondTaps = true;  // they would undo the first one, such as a pause, or use up an item
  auto layer = [this] {
    auto made = make<Container>();
    addChild(made);
    return made;
  };
  auto background = make<media::Bitmap>();
  addChild(background);
  resources::DataLanxSceneResource.getSingleData(
      scope_, std::uint32_t(battle_->options.stage), [background](const Ref<media::BitmapData>* picture) {
        if (picture) background->setBitmapData(*picture);
      });
  interface_ = layer();
  auto board = layer(), shade = layer(), lane = layer();
  suns_ = layer();
  above_ = layer();
  above_->setTouchable(false);
  auto menu = layer();

  interface_->addChild(main_ = make<battleui::UIBattleMain>(*battle_, drawing, above_));
  board_ = make<BoardView>(*battle_->board, drawing, suns_, above_);
  boardTouch_ = make<BoardTouch>(*battle_, *board_);
  interface_->addChild(boardTouch_);
  board->addChild(board_);
  board->addChild(make<battleui::UICombos>(*battle_->board, drawing));  // large numbers reach over the board
  backdrop_ = make<platform::Quad>(platform::kStageWidth, platform::kStageHeight, 0, 0.3);
  backdrop_->setAutoAlpha(0);
  backdrop_->setTouchable(false);
  shade->addChild(backdrop_);
  menu_ = make<battleui::UIBattleSystem>(*battle_, drawing, [this] { giveUp(); });
  menu_->setVisible(behavior_.pauses);
  menu->addChild(menu_);
  lane_ = make<SceneLanx>(*battle_, drawing, behavior_.baseStyles);
  lane->addChild(lane_);
  if (behavior_.baseStyles.empty()) lane->addChild(nurse_ = make<AddBloodMovie>(*battle_, *lane_));

  // Loads the images of the enemies in the waves, since the two largest aren't kept in memory.
  for (const auto& wave : battle_->scene().waveArr)
    for (const auto& enemy : wave->enemySchedules)
      resources::DataLanxModelResource.getSingleData(scope_, std::uint32_t(enemy.UnitData->dataLanx->resIndex), {});

  using Bus = core::GlobalEventManager;
  Bus::add(this, Battle::SYNC_FLIGHT, base::handler(this, &GemScene::showFlight));
  Bus::add(this, Battle::SYNC_UNIT_HIT, base::handler(this, &GemScene::showHit));
  Bus::add(this, Battle::SYNC_ALL_HIT, base::handler(this, &GemScene::flashWhite));
  Bus::add(this, Battle::SYNC_OPEN_FORM_BATTLE_RESULT, base::handler(this, &GemScene::handleResult));
  Bus::add(this, hazards::AISpecialManager::SYNC_SPECIAL_AWARD, base::handler(this, &GemScene::showAward));
  Bus::add(this, hazards::AISpecialManager::SYNC_JOKER_ANGRY, base::handler(this, &GemScene::flashRed));
  auto dropBannerOn = [this](auto event, BattleSpecialUtil::Banner banner) {
    auto show = [=, this] {
      if (battle_->judge->result() == Result::None) BattleSpecialUtil::wordDropOntoScreenEffect(scope_, banner, {});
    };
    Bus::add(this, event, {scope_, show});
  };
  dropBannerOn(TickSuperManTimeManager::kSuperTimeBanner, BattleSpecialUtil::SuperTime);
  dropBannerOn(hazards::AISpecialManager::SYNC_CHALLENGE_LEVEL_CHANGED_VIEW, BattleSpecialUtil::LevelUp);
  core::TickManager::instance().addEventListener(base::handler(this, &GemScene::tick));
  frame().add(base::handler(this, &GemScene::update));
}

void GemScene::shown() {
  if (!battle_) return;
  media::SoundManager::getInstance().playGameBGM(battle_->scene().bgMusicID);
  if (behavior_.begin) return behavior_.begin(*this);
  auto begin = base::ifAlive(scope_, [this] {
    battle_->pause(PauseReason::Start);
    showBanner();
  });
  auto info = profile::Progress::getStageLevelInfo(request_.stage, request_.level);
  bool isWon = info && info->second > 0;
  if (isWon || !GuideManager::play(battle_->scene().startScriptID, begin)) return showBanner();
  battle_->pause(PauseReason::Guide);  // the script resumes the board when the player has to make a move
  battle_->resume(PauseReason::Start);
}

void GemScene::placeHeroes() {
  battle_->pause(PauseReason::Start);
  if (laneTouch_)
    return FormLanx::show(
        battle_, laneTouch_, base::ifAlive(scope_, [this] { battle_->resume(PauseReason::Start); }),
        base::ifAlive(scope_, [this] { giveUp(); }));
  loadHeroes(scope_, [this] {
    laneTouch_ = make<LanxTouch>(*battle_, [this] { placeHeroes(); });
    lane_->parent()->addChildAt(laneTouch_, 1);  // above the soldiers, below the nurse
    placeHeroes();
  });
}

void GemScene::showBanner() {
  battleui::FormStageStart::show(battle_, base::ifAlive(scope_, [this] { battle_->resume(PauseReason::Start); }));
}

void GemScene::tick(const core::TickEvent& event) {
  if (!disposed()) battle_->tick(event.interval);
}

void GemScene::update() {
  bool isLessonVisible = GuideManager::isSeen();
  bool isPaused = battle_->isGamePaused() && !isLessonVisible;
  if (isPaused != backdrop_->touchable()) {
    backdrop_->setTouchable(isPaused);
    Tween::to(
        backdrop_.get(), 0.2, {{prop::autoAlpha, double(isPaused)}}, platform::ease::quadOut,
        {.life = scope_, .replaceAll = true});
  }
  bool wasOver = std::exchange(isOver_, battle_->judge->result() != Result::None);
  if (isOver_ && !wasOver) handleDecision();
  setTouchable(!battle_->runs(Board) || battle_->powers.targets().empty());  // magic or an item may be flying to gems
  interface_->setTouchable(!isPaused && !isOver_);
  // While the player aims the hammer, a tap is meant for the board, and must not collect a sun.
  suns_->setTouchable(!isPaused && !isOver_ && !battle_->powers.isHoldingHammer());
  boardTouch_->setTouchable(battle_->runs(Board));
  freeze(!isLessonVisible);
  // The hammer's mask would hide the pause menu.
  if (isPaused && battle_->powers.isHoldingHammer()) battle_->powers.cancelKnockHammer();
  if (bool(aimMask_) != battle_->powers.isHoldingHammer()) setAiming(!aimMask_);
}

// Called once the result is decided, before it is shown. Ends lessons, which would otherwise resume the battle at their
// end. Closes offers, and disables the pause menu. After a win in the campaign, the lane stays animated.
void GemScene::handleDecision() {
  GuideManager::destroy();
  common::FormConfirmShop::removeForm();
  battle_->resume(PauseReason::Offer);
  if (nurse_) nurse_->dismiss();
  menu_->setPaused(false);
  menu_->setVisible(false);
  if (!battle_->judge->isVictory()) return;
  main_->celebrate();
  lane_->celebrate();
}

// While the player aims the hammer, frames blink around the board and the hammer's box, and everything else is dark. A
// tap on the dark part puts the hammer away.
void GemScene::setAiming(bool isAiming) {
  constexpr double kFade = 0.2;  // s
  if (!isAiming) {
    if (battle_->powers.coolDownLeft(Powers::KnockHammer) > 0)
      BattleSpecialUtil::shakeScreen();  // the hammer has struck
    auto mask = std::exchange(aimMask_, nullptr);
    mask->setTouchable(false);
    input::DisplayUtil::fadeAway(mask.get(), kFade);
    return boardTouch_->pickCell({});
  }
  boardTouch_->pickCell([this](board::Cell cell) { useHammer(cell); });
  aimMask_ = make<guide::ScreenTwoBlock>(0.8);
  auto light = [this, lit = drawing_->in("hammer")](guide::ScreenBlock& side, const char* place) {
    const base::Rect& box = lit.at(place).box;
    side.addHole(box.x + box.width / 2 - side.x(), box.y + box.height / 2, box.width, box.height);
    side.registerMouseTouch([this] { battle_->powers.putHammerAway(); });
  };
  light(aimMask_->left(), "litBoard");
  light(aimMask_->right(), "litBox");
  addChild(aimMask_);
  Tween::to(aimMask_.get(), kFade, {{prop::alpha, 0}}, platform::ease::quadOut, {.life = scope_, .from = true});
}

// Stops the animations of everything that is paused. Without `bases` the bases stay animated, for lessons that talk
// about them. After a win in the campaign, the lane stays animated, and gems that are still falling can land.
void GemScene::freeze(bool bases) {
  auto isStill = [this](Part part) { return battle_->isShownFrozen(part) && !battle_->judge->isVictory(); };
  lane_->freeze(isStill(Lane), isStill(Lane) && bases);
  board_->freeze(isStill(Board));
  suns_->frozen = battle_->isShownFrozen(Rest);
  above_->frozen = isStill(Lane) && isStill(Board);
}

base::Point GemScene::endOf(const Flight& flight) const {
  bool isRight = flight.side == Side::Right;
  switch (flight.what) {
    case Flight::Soldier:
      return drawing_->point(isRight ? "entersRight" : "entersLeft");
    case Flight::BaseHit:
      return drawing_->point(isRight ? "hitRight" : "hitLeft");
    case Flight::UnitHit:
      break;
  }
  return flight.to;
}

// Returns the position of `spot` on the stage. If it is the patient, `patient` is the name of a point in the drawing.
base::Point GemScene::pointOf(const arena::Spot& spot, const char* patient) const {
  if (spot.kind == arena::Spot::Patient) return drawing_->point(patient);
  return spot.point;
}

void GemScene::showFlight(const Flight& flight) {
  const base::Point from = pointOf(flight.from, "patientGives"), to = endOf(flight);
  effects::fly(
      scope_, above_,
      {.from = from,
       .to = to,
       .seconds = flight.time / 1000.,
       .trail = flight.what == Flight::UnitHit ? effects::Flight::White : effects::Flight::Purple});
  if (flight.what == Flight::BaseHit && flight.side == Side::Right) sendDemon(from, to, flight.time);
  if (flight.what == Flight::Soldier && flight.side == Side::Right && battle_->hooks.sendTroops) {
    // In online versus play, the room sends the soldier, who then walks in like any other, without an explosion. So the
    // explosion is shown here.
    auto burst = [this, to] {
      lane_->addBigBombEffect(to);
      BattleSpecialUtil::shakeScreen();
    };
    battle_->laneTime.after(flight.time, base::ifAlive(scope_, burst));
  }
}

// Makes a sneeze bug fly to the player's base together with the trail, and bite it.
void GemScene::sendDemon(base::Point from, base::Point to, int time) {
  effects::makeLooping(
      scope_, resources::DataGameEffectResource, resources::Demon,
      [this, from, to, time](const Ref<media::BitmapMovie_Timer>& demon) {
        if (!demon) return;
        demon->gotoAndStop(1);
        media::VexelUtil::put(*above_, demon, from);
        Tween::to(
            demon.get(), time / 1000., {{prop::x, to.x}, {prop::y, to.y}}, platform::ease::quadOut,
            {.life = scope_, .completed = [demon = demon.get()] { demon->goStartToEndThenStopDo(true); }});
      });
}

void GemScene::showHit(int damage, base::Point at) {
  constexpr std::uint32_t kRed = 0xFF0000;
  effects::raiseNumber(above_, damage, at, kRed);
}

void GemScene::showAward(const hazards::Award& award) {
  effects::FlyAward::show(effects::FlyItem::Score, award.points, pointOf(award.at, "patientAward"), {.parent = above_});
}

void GemScene::flashRed() { BattleSpecialUtil::playColorMaskOnScene(scope_, 0xFF0000, 0.5); }

// Plays the animation of the hammer, which hits the gem at the moment when `Powers` removes it. Then the hammer fades
// together with the mask.
void GemScene::useHammer(board::Cell cell) {
  if (!battle_->powers.knock(cell)) return;
  forms::playSound("bgs_cell_hammer");
  base::Point at = board::GemCoord::getStandLocFromCoord(cell) + base::Point{-15, 20};
  resources::createSimpleAnimationMovie(
      scope_, resources::KNOCK_HAMMER_SPINE_MOVIE_RES_ID, [this, at](const Ref<platform::SkeletonAnimation>& hammer) {
        if (!hammer || !aimMask_) return;
        hammer->setPosition(at.x, at.y);
        hammer->setTouchable(false);
        aimMask_->addChild(hammer);
      });
}

void GemScene::flashWhite() { BattleSpecialUtil::playColorMaskOnScene(scope_, 0xFFFFFF); }

// After a defeat, the game offers to continue the battle, if the player has the diamonds for it, or can buy them.
void GemScene::handleResult(Result result) {
  if (behavior_.over) return behavior_.over(*this, result);
  if (battle_->judge->winAward().challengeOpened) core::FuncOrderManager::push(scenes::services().challengeOpened);
  auto showResult = base::ifAlive(scope_, [this] { this->showResult(); });
  if (result != Result::Won && battleui::canOfferReborn())
    return battleui::FormRebornGuide::show(base::ifAlive(scope_, [this] { playOn(); }), showResult);
  if (result != Result::Won || !GuideManager::play(battle_->scene().winScriptID, showResult)) showResult();
}

void GemScene::showResult() {
  battleui::FormBattleResult::show(battle_, base::ifAlive(scope_, [this](Exit exit) { leave(exit); }));
}

void GemScene::leave(Exit exit) {
  using scenes::Page;
  if (exit != Exit::PlayOn && battle_->judge->result() == Result::Lost) breakHeart();
  switch (exit) {
    case Exit::Levels:
      // A new stage and the challenge both appear on the page of all stages.
      if (const auto& winAward = battle_->judge->winAward();
          winAward.challengeOpened || (winAward.opened && !winAward.opened->second))
        return scenes::returnBackToMenuForm(Page::Stages, -1);
      return scenes::returnFromBattle(request_.stage);
    case Exit::Again:
      return scenes::replayBattle();
    case Exit::Research:
      return scenes::returnBackToMenuForm(Page::Techs, request_.stage);
    case Exit::Shop:
      return scenes::returnBackToMenuFormShop(request_.stage);
    case Exit::PlayOn:
      return playOn();
  }
}

// The battle resumes once the big text has landed.
void GemScene::playOn() {
  if (!battle_->judge->doRebornHandle()) return showResult();
  battle_->pause(PauseReason::Start);
  BattleSpecialUtil::wordDropOntoScreenEffect(scope_, BattleSpecialUtil::Reborn, [this] {
    media::SoundManager::getInstance().playGameBGM(battle_->scene().bgMusicID);
    battle_->resume(PauseReason::Start);
    menu_->setVisible(true);
  });
}

void GemScene::giveUp() {
  // Testers win the battle instead.
  if (config::Config::IS_DEBUGGING || profile::Statistics::getPlayerDebugPrivilege()) {
    menu_->setPaused(false);
    battle_->resume(PauseReason::Start);
    return battle_->judge->playerWin();
  }
  if (battle_->isLostByLeaving()) breakHeart();
  scenes::returnFromBattle(request_.stage);
}

// Takes one heart from the player. The menu shows how it breaks.
void GemScene::breakHeart() {
  profile::EnergyManager::getInstance().reduceEnergyPoints();
  core::FuncOrderManager::push([](core::FuncOrderManager::Next next) { EffectHeartBroken::show(next); });
}

void GemScene::interrupted() {
  if (menu_ && behavior_.pauses) menu_->setPaused(true);
}

// Versus battles don't count for statistics and medals.
void GemScene::leaving() {
  if (behavior_.ended) behavior_.ended(*this);
  if (!battle_) return;
  if (!std::exchange(hasLeft_, true) && !battle_->mode.isVersus()) battle_->career->onBattleLeft(battle_->statistics);
}

void GemScene::onDisposed() {
  if (behavior_.ended) behavior_.ended(*this);
  if (auto* form = FormLanx::getExistInstance()) form->dispose();
  battleui::closeBattleForms();
  GuideManager::destroy();
  Battle::setCurrent(nullptr);
}

}  // namespace battle
