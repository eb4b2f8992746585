#include "game/battle/GemScene.h"

#include "engine/core/GlobalEventManager.h"
#include "engine/core/TickManager.h"
#include "engine/core/Util.h"
#include "engine/media/SoundManager.h"
#include "engine/resources/Skeletons.h"
#include "game/battle/AddBloodMovie.h"
#include "game/common/BattleSpecialUtil.h"
#include "game/common/EffectHeartBroken.h"
#include "game/guide/GuideManager.h"
#include "rules/profile/EnergyManager.h"
#include "rules/profile/Progress.h"

namespace battleview {
namespace {

using base::make, base::Ref;
using battle::Battle, battle::Hold, battle::Result;
using battleui::Exit;
using common::BattleSpecialUtil;
using guide::GuideManager;
using platform::Container;

}  // namespace

void GemScene::onCreate() {
  Scene::onCreate();
  name = "GemScene";
  resources::UIBattleResourceManager.initResource(scope_, [this] {
    Battle::prepare(scope_, wish_.stage, wish_.level, arena::Mode::Campaign, [this](const Ref<Battle>& battle) {
      battle ? build(battle) : scenes::returnBackToMenuForm(scenes::Page::Stages, wish_.stage);
      std::exchange(built_, nullptr)();
    });
  });
}

void GemScene::build(const Ref<Battle>& battle) {
  battle_ = battle;
  turn_.emplace(*battle_);
  resources::Drawing drawing(resources::UIBattleResourceManager, "UIBattle");
  drawing.state = "campaign";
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
  auto interface = layer(), board = layer(), shade = layer(), menu = layer(), lane = layer();
  suns_ = layer();
  above_ = layer();
  above_->setTouchable(false);

  interface->addChild(make<battleui::UIBattleMain>(*battle_, drawing, above_));
  board_ = make<BoardView>(*battle_->board, suns_, above_);
  touch_ = make<BoardTouch>(*battle_->board, *board_);
  interface->addChild(touch_);
  board->addChild(board_);
  mask_ = make<platform::Quad>(960, 640, 0, 0.3);
  mask_->setVisible(false);
  shade->addChild(mask_);
  menu_ = make<battleui::UIBattleSystem>(*battle_, drawing, [this] { giveUp(); });
  menu->addChild(menu_);
  lane_ = make<SceneLanx>(*battle_->lane, drawing);
  lane->addChild(lane_);
  lane->addChild(make<AddBloodMovie>(*battle_, *lane_));

  using Bus = core::GlobalEventManager;
  Bus::add(this, Battle::SYNC_FLIGHT, base::handler(this, &GemScene::showFlight));
  Bus::add(this, Battle::SYNC_UNIT_HIT, base::handler(this, &GemScene::showHit));
  Bus::add(this, Battle::SYNC_ALL_HIT, base::handler(this, &GemScene::flash));
  Bus::add(this, Battle::SYNC_OPEN_FORM_BATTLE_RESULT, base::handler(this, &GemScene::ending));
  Bus::add(this, battle::TickSuperManTimeManager::kSuperTimeWord, base::handler(this, &GemScene::dropWord));
  Bus::add(this, hazards::AISpecialmanager::SYNC_JOKER_ANGRY, base::handler(this, &GemScene::turnRed));
  core::TickManager::instance().addEventListener(base::handler(this, &GemScene::tick));
  frame().add(base::handler(this, &GemScene::follow));
}

void GemScene::shown() {
  if (!battle_) return;
  media::SoundManager::getInstance().playGameBGM();
  auto begin = [this, life = base::Life(scope_)] {
    if (life.over()) return;
    battle_->pause(Hold::Start);
    showBanner();
  };
  auto info = profile::Progress::getStageLevelInfo(wish_.stage, wish_.level);
  bool isWon = info && info->second > 0;
  if (isWon || !GuideManager::playOnce(battle_->scene().StartscriptID, begin)) return showBanner();
  battle_->pause(Hold::Guide);  // which lets go of the board when the player has to move
  battle_->resume(Hold::Start);
}

void GemScene::showBanner() {
  battleui::FormStageStart::show(*battle_, [this, life = base::Life(scope_)] {
    if (!life.over()) battle_->resume(Hold::Start);
  });
}

void GemScene::tick(const core::TickEvent& event) {
  if (!scope_.over()) battle_->tick(event.interval);
}

void GemScene::follow() {
  bool isTaught = GuideManager::isSeen();
  mask_->setVisible(battle_->isGamePaused() && !isTaught);
  touch_->setTouchable(battle_->runs(battle::Board));
  bool isOver = battle_->judge->result() != Result::None;
  if (isOver && !isOver_) GuideManager::destroy();  // else its end would begin the battle anew
  isOver_ = isOver;
  freeze(!isTaught);
  if (picking_ == battle_->powers.isKnockingHammer()) return;
  picking_ = !picking_;
  touch_->pickCell(picking_ ? [this](board::Cell cell) { strike(cell); } : std::function<void(board::Cell)>());
}

// A lesson may speak of the bases, so these go on.
void GemScene::freeze(bool bases) {
  bool still = battle_->isStill(battle::Lane);
  lane_->freeze(still, still && bases);
  board_->frozen = battle_->isStill(battle::Board);
  suns_->frozen = battle_->isStill(battle::Rest);
  above_->frozen = board_->frozen && still;
}

void GemScene::showFlight(const base::Value& value) {
  auto* flight = value.object<battle::Flight>();
  if (!flight) return;
  common::fly(
      scope_, above_,
      {.from = flight->from,
       .to = flight->to,
       .seconds = flight->time / 1000.,
       .trail = flight->what == battle::Flight::UnitHit ? common::Flight::White : common::Flight::Purple});
}

void GemScene::showHit(const base::Value& hit) {
  constexpr std::uint32_t kRed = 0xFF0000;
  common::raiseNumber(above_, int(hit.at(0).integer()), {hit.at(1).real(), hit.at(2).real()}, kRed);
}

void GemScene::dropWord() { BattleSpecialUtil::wordDropOntoScreenEffect(scope_, BattleSpecialUtil::SuperTime, {}); }

void GemScene::turnRed() { BattleSpecialUtil::playColorMaskOnScene(scope_, 0xFF0000, 0.5); }

// The blow falls when the hammer does.
void GemScene::strike(board::Cell cell) {
  if (!battle_->powers.knock(cell)) return;
  media::SoundManager::getInstance().playBGSCached("bgs_cell_hammer");
  base::Point at = board::GemCoord::getStandLocFromCoord(cell) + base::Point{-15, 20};
  resources::createSimpleAnimationMovie(
      scope_, resources::KNOCK_HAMMER_SPINE_MOVIE_RES_ID, [this, at](const Ref<platform::SkeletonAnimation>& hammer) {
        if (!hammer) return;
        hammer->setPosition(at.x, at.y);
        above_->addChild(hammer);
        core::Util::callFunctionDelay(
            scope_,
            [hammer] {
              BattleSpecialUtil::shakeScreen();
              hammer->removeFromParent(true);
            },
            battle::Powers::kBlow);
      });
}

void GemScene::flash() { BattleSpecialUtil::playColorMaskOnScene(scope_, 0xFFFFFF); }

// A lost battle can be taken up again before the result stands.
void GemScene::ending(const base::Value& value) {
  menu_->setShielded(true);
  auto show = [this, life = base::Life(scope_)] {
    if (!life.over())
      battleui::FormBattleResult::show(*battle_, [this, life](Exit exit) {
        if (!life.over()) leave(exit);
      });
  };
  if (Result(value.integer()) == Result::Won)
    return BattleSpecialUtil::playColorMaskOnScene(scope_, 0xFFFFFF, 0.5, [this, show] {
      if (!GuideManager::playOnce(battle_->scene().WinscriptID, show)) show();
    });
  battleui::FormRebornGuide::show(
      [this, life = base::Life(scope_)] {
        if (life.over() || !battle_->judge->doRebornHandle()) return false;
        leave(Exit::PlayOn);
        return true;
      },
      show);
}

void GemScene::leave(Exit exit) {
  using scenes::Page;
  bool lost = battle_->judge->result() == Result::Lost;
  if (exit != Exit::PlayOn && lost) profile::EnergyManager::getInstance().reduceEnergyPoints();
  switch (exit) {
    case Exit::Levels:
      return scenes::returnBackToMenuForm(Page::Stages, wish_.stage);
    case Exit::Again:
      return scenes::replayBattle();
    case Exit::Research:
      return scenes::returnBackToMenuForm(Page::Techs, wish_.stage);
    case Exit::Shop:
      return scenes::returnBackToMenuFormShop(wish_.stage);
    case Exit::PlayOn:
      break;
  }
  menu_->setShielded(false);
  media::SoundManager::getInstance().playGameBGM();
  BattleSpecialUtil::wordDropOntoScreenEffect(scope_, BattleSpecialUtil::Reborn, {});
}

// Whoever leaves a battle after his first turn has lost it.
void GemScene::giveUp() {
  if (battle_->board->totalTurnCount() > 0) profile::EnergyManager::getInstance().reduceEnergyPoints();
  scenes::returnBackToMenuForm(scenes::Page::Stages, wish_.stage);
}

void GemScene::interrupted() {
  if (menu_) menu_->setPaused(true);
}

void GemScene::leaving() {
  if (battle_) battle_->career->left(battle_->statistics);
}

void GemScene::ended() {
  GuideManager::destroy();
  turn_.reset();
  if (battle_) battle_->clear();
}

}  // namespace battleview
