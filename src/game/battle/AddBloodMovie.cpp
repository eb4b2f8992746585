#include "game/battle/AddBloodMovie.h"

#include "engine/config/ConfigDynamic.h"
#include "engine/core/GlobalEventManager.h"
#include "engine/core/GuideEvents.h"
#include "engine/core/PhysicsSpecialManager.h"
#include "engine/core/Util.h"
#include "engine/forms/FormConfirm.h"
#include "engine/media/PhysicsPicture.h"
#include "engine/resources/Figure.h"
#include "engine/texts/Text.h"
#include "game/effects/BattleSpecialUtil.h"
#include "game/guide/GuideManager.h"
#include "rules/profile/Codes.h"
#include "rules/profile/Progress.h"
#include "rules/profile/Statistics.h"
#include "rules/shop/Purchase.h"

namespace battle {
namespace {

using effects::BattleSpecialUtil;
using guide::GuideManager;
using texts::Text;

constexpr base::Point kNursePosition{674, 132}, kExplosionPosition{664, 127};
constexpr int kItem = profile::ItemConst::ITEM_ID_ADD_BLOOD_DIRECTLY;

void sendToGuide(std::string_view what) { core::GlobalEventManager::dispatchEvent(core::kGuideActionDone, what); }

}  // namespace

void AddBloodMovie::onCreate() {
  View::onCreate();
  name = "AddBloodMovie";
  core::GlobalEventManager::add(this, lane::SYNC_PLAYER_HP, base::handler(this, &AddBloodMovie::handleHp));
}

// The nurse comes once the player's base has lost half of its health. She stays away when the battle is decided, is
// about to be won, or can only be lost, and if the player couldn't pay her.
bool AddBloodMovie::isNeeded() const {
  double hp = battle_.lane->baseOf(arena::Side::Right)->hp();
  bool canWin = battle_.judge->result() == Result::None && !battle_.judge->areGoalsMet() && !battle_.isHopeless();
  return canWin && hp > 0 && hp <= battle_.playerBaseHp() / 2 && shop::canGetDiamonds(price());
}

int AddBloodMovie::price() const { return profile::Statistics::getItemPurchasedStatis(kItem) < 1 ? 0 : kPrice; }

bool AddBloodMovie::isLessonDue() const {
  return config::ConfigDynamic::IS_NEWER_GUIDE_OPEN && !profile::Progress::hasFlag("hpGuide");
}

void AddBloodMovie::handleHp() {
  if (isBusy_) return;
  if (isNeeded() && !nurse_) appear();
  if (!isNeeded() && nurse_) leave();
}

void AddBloodMovie::appear() {
  constexpr double kFallHeight = 300, kGravity = 400, kScale = 0.5;
  lane_.addBigBombEffect(kExplosionPosition);
  lane_.makeRoomForNurse(true);
  nurse_ = base::make<resources::Figure>(resources::ADD_BLOOD_MOVIE_RESOURCE_ID);
  nurse_->name = "nurse";
  base::Point above{kNursePosition.x, kNursePosition.y - kFallHeight};
  nurse_->setPosition(above.x, above.y);
  nurse_->setScale(kScale);  // like the figure at the flower, whose place she takes
  nurse_->setAlpha(0);       // she begins to fall below the upper edge of the screen
  platform::Tween::to(nurse_.get(), 0.3, {{platform::prop::alpha, 1}}, platform::ease::quadOut, {.life = visit_});
  addChild(nurse_);
  bind(nurse_, [this] { offer(); }, input::Press::Fade);
  nurse_->setTouchable(!isLessonDue());
  core::PhysicsSpecialManager::instance().addParabola(
      visit_, {base::make<media::PhysicsPicture>(nurse_), above}, {.targetY = int(kNursePosition.y), .aY = kGravity},
      [this] { land(); });
}

// The lesson waits until the battle runs, since the player may have paused it while the nurse was falling.
void AddBloodMovie::land() {
  constexpr int kCheckMs = 100;
  BattleSpecialUtil::shakeScreen();
  if (nurse_->touchable()) return;
  core::Util::waitDo(visit_, kCheckMs, [this] { return battle_.runs(Whole); }, [this] { startLesson(); });
}

void AddBloodMovie::startLesson() {
  if (!isNeeded()) return leave();
  nurse_->setTouchable(true);
  if (GuideManager::getExistInstance()) return;
  battle_.pause(PauseReason::Guide);
  GuideManager::getInstance(GuideManager::GUIDE_ADD_BLOOD_ACTION_INDEX).overCallBack = [] {
    profile::Progress::setFlag("hpGuide");
  };
}

// Pauses the battle and asks the player. The battle goes on when the player declines, or when the nurse has left.
void AddBloodMovie::offer() {
  if (isBusy_) return;
  if (!isNeeded()) return leave();
  isBusy_ = true;
  battle_.pause(PauseReason::Offer);
  std::string question = texts::fill(Text::TEXT_BATTLE_ADD_BLOOD_TIPS, {{"[%count%]", kPrice}});
  if (!price()) question += Text::TEXT_BATTLE_ADD_BLOOD_GUIDING_TIPS;
  auto answer = [this, visit = base::Life(visit_)](bool yes) {
    if (visit.over()) return;
    if (yes) return accept();
    isBusy_ = false;
    battle_.resume(PauseReason::Offer);
  };
  forms::FormConfirm::show(
      question, {.yes = [answer] { answer(true); }, .no = [answer] { answer(false); }, .needBtnCancel = price() > 0});
  sendToGuide(core::GuideEvent::SYNC_ADD_BLOOD_NURSE_CLICKED);
}

void AddBloodMovie::accept() {
  auto declined = [this] {
    isBusy_ = false;
    battle_.resume(PauseReason::Offer);
  };
  shop::ensureDiamonds(visit_, price(), [this] { rise(); }, declined);
}

void AddBloodMovie::rise() {
  constexpr double kRiseHeight = 180;
  sendToGuide(core::GuideEvent::SYNC_ADD_BLOOD_NURSE_CONFIRMED);
  platform::Tween::to(
      nurse_.get(), 0.5, {{platform::prop::y, kNursePosition.y - kRiseHeight}}, platform::ease::quadOut,
      {.life = visit_, .completed = [this] { refill(); }});
}

// Pays, and restores the base's health immediately. The flash hides that the health bar jumps and the nurse vanishes.
void AddBloodMovie::refill() {
  constexpr std::uint32_t kGreen = 0x00FF00;
  if (battle_.career->pay(price(), kItem)) battle_.refillBase();
  BattleSpecialUtil::shakeScreen();
  BattleSpecialUtil::playColorMaskOnScene(scope_, kGreen, 0.8, [this] { dismiss(); });
  nurse_->setVisible(false);
}

void AddBloodMovie::dismiss() {
  if (nurse_) leave();
}

void AddBloodMovie::leave() {
  visit_.restart();
  isBusy_ = false;
  std::exchange(nurse_, nullptr)->removeFromParent(true);
  lane_.makeRoomForNurse(false);
  battle_.resume(PauseReason::Offer);
}

}  // namespace battle
