/*
 * Turns what happens on the lane into pictures and sounds. On creation the scene stacks its
 * layers, subscribes to the global bus, and then draws the units and bases that are already there;
 * later ones arrive through the bus. Views of units are updated from here once a frame, while
 * bullets and some areas of magic get a view that follows its model by itself. Other effects are
 * played where they happen, on the effects layer. The order within a unit layer is restored when a
 * unit arrives or when ice forms or thaws.
 */
#include "game/battle/SceneLanx.h"

#include <algorithm>

#include "engine/core/GlobalEventManager.h"
#include "engine/core/PhysicsSpecialManager.h"
#include "engine/core/Util.h"
#include "engine/forms/Sound.h"
#include "engine/media/PhysicsPicture.h"
#include "game/battleui/UIBattleMain.h"
#include "game/effects/BattleSpecialUtil.h"
#include "platform/time/Clock.h"
#include "rules/hazards/Specials.h"
#include "rules/profile/Codes.h"

namespace battle {
namespace {

using base::make, base::Ref;
using lane::LanxManager, lane::ModelLanx, lane::Side, lane::UnitEvent;
using platform::Container, platform::Tween;
namespace ease = platform::ease;
namespace prop = platform::prop;

// Draws a bullet or an area of magic. The view follows its model, and disappears together with it.
class FollowingView : public forms::View {
 public:
  explicit FollowingView(Ref<ModelLanx> unit) : unit_(std::move(unit)) {}
  void onCreate() override {
    View::onCreate();
    setTouchable(false);
    unit_->events.add(base::handler(this, &FollowingView::handle));
    frame().add(base::handler(this, &FollowingView::update));
    // Places the view at once, so that it doesn't wait at the origin for the first frame callback.
    update();
  }

 private:
  void update() { setPosition(unit_->x(), unit_->y()); }
  void handle(UnitEvent event) {
    constexpr double kFade = 0.3;  // s
    // An explosion removes the view immediately. In the other two cases it fades for 0.3 s.
    if (event == UnitEvent::Explodes) return removeFromParent(true);
    if (event == UnitEvent::Dies || event == UnitEvent::Leaves) input::DisplayUtil::fadeAway(this, kFade);
  }
  Ref<ModelLanx> unit_;
};

}  // namespace

void SceneLanx::onCreate() {
  View::onCreate();
  setTouchable(false);
  // Enemies are drawn in front of the figures at the flowers: germs when they land on the player's, and the rival's
  // soldiers when they defend their own.
  for (auto* layer : {&bases_, &signs_, &rightUnits_, &above_, &leftUnits_, &bullets_, &effects_}) {
    *layer = make<Container>();
    // The order of the list is the order of drawing, so bases and signs are at the back and
    // effects in front of everything.
    addChild(*layer);
  }
  using Bus = core::GlobalEventManager;
  Bus::add(this, lane::SYNC_MODEL_PLANT_VIEW_ADDED, base::handler(this, &SceneLanx::addUnit));
  Bus::add(this, lane::SYNC_MODEL_ZOMBIE_VIEW_ADDED, base::handler(this, &SceneLanx::addUnit));
  Bus::add(this, lane::SYNC_MODEL_BULLET_VIEW_ADDED, base::handler(this, &SceneLanx::addBullet));
  Bus::add(this, lane::SYNC_MODEL_MAGIC_VIEW_ADDED, base::handler(this, &SceneLanx::addMagic));
  Bus::add(this, lane::SYNC_ATTACK_EFFECT_ADDED, base::handler(this, &SceneLanx::addAttack));
  Bus::add(this, board::SYNC_GEM_EFFECT_VIEW_ADDED, base::handler(this, &SceneLanx::handleBoardEffect));
  Bus::add(this, hazards::AISpecialManager::SYNC_RAISE_ICON_SCORE_TXT, base::handler(this, &SceneLanx::addScore));
  // Units that joined the lane before the scene subscribed are drawn here. Bases are left to the
  // loop below, or they would be added twice.
  battle_.lane->eachUnit([this](ModelLanx& unit) {
    if (!unit.isBase()) showUnit(&unit);
  });
  for (Side side : {Side::Left, Side::Right})
    if (auto* base = battle_.lane->baseOf(side)) addBase(static_cast<ModelLanx*>(base));
  addSigns();
  frame().add(base::handler(this, &SceneLanx::update));
}

// The layers form two groups that pause independently. `bases` also covers the effects, so
// explosions and scores aren't paused when only `units` is set. showUnit() reads the flag of the
// unit layers.
void SceneLanx::freeze(bool units, bool bases) {
  for (const auto& layer : {rightUnits_, leftUnits_, bullets_}) layer->frozen = units;
  for (const auto& layer : {bases_, signs_, above_, effects_}) layer->frozen = bases;
}

void SceneLanx::update() {
  // `units_` holds weak references, so views that are gone have to be dropped before the loop
  // calls them.
  std::erase_if(units_, [](const auto& view) { return !view || view->disposed(); });
  bool hasIceChanged = false;
  // `|=` doesn't short-circuit, so every view is updated even after one has reported a change.
  // With `||`, the rest would miss this frame.
  for (auto& view : units_) hasIceChanged |= view->update();
  if (hasIceChanged)
    for (Side side : {Side::Left, Side::Right}) sort(side);
}

void SceneLanx::handleBoardEffect(const board::GemEffect& effect) {
  // The flight time is in seconds and the clock in milliseconds. showUnit() reads this time once,
  // so the effect has to be announced before its unit is added.
  if (effect.what == board::GemEffect::TroopAppears && effect.leavesTrail)
    imageLandsAt_ = platform::Clock::now() + effects::BattleSpecialUtil::kSoldierFlight * 1000;
}

void SceneLanx::addUnit(ModelLanx& unit) {
  // showUnit() reads the type from `data`, so a model without it is not drawn.
  if (!unit.data) return;
  if (unit.isBase()) return addBase(&unit);
  showUnit(&unit);
}

void SceneLanx::showUnit(const Ref<ModelLanx>& unit) {
  bool isLeft = unit->side() == Side::Left;
  // A big soldier's figure stays hidden until the large image has landed.
  const bool isBig = !isLeft && unit->data->type >= profile::Soldier::MittBoxer;
  // With 600 ms left until the landing, the unit fades in after 0.6 s. If the image has already
  // landed, the difference is negative and becomes 0.
  const double delay = isBig ? std::max(0., imageLandsAt_ - platform::Clock::now()) / 1000 : 0;
  // Images of soldiers face left, so the rival's have to be mirrored.
  auto view = make<ModelLanxView>(unit, effects_, isLeft && !baseStyles_.empty(), delay);
  Container& layer = isLeft ? *leftUnits_ : *rightUnits_;
  layer.addChild(view);
  // While its layer is paused, a new unit couldn't fade in, and would stay invisible.
  if (layer.frozen) Tween::completeAll(view.get());
  units_.push_back(view);
  sort(unit->side());
  // `dropsIn` lives inside the handler, which is why it is `mutable`: DropsIn sets it and the next
  // Landed clears it, so only a landing after a drop shakes the screen. The unit is captured as a
  // plain pointer, because a `Ref` stored in the unit's own events would keep the unit alive.
  auto handle = [this, unit = unit.get(), dropsIn = false](UnitEvent event) mutable {
    if (event == UnitEvent::Landed && std::exchange(dropsIn, false)) effects::BattleSpecialUtil::shakeScreen();
    if (event == UnitEvent::DropsIn) dropsIn = true;
    if (event == UnitEvent::Bursts) {
      addBigBombEffect(unit->position());
      effects::BattleSpecialUtil::shakeScreen();
    }
    if (event == UnitEvent::Hurt) forms::playSound("bgs_hurt_1");
  };
  unit->events.add({scope_, handle});
}

// Units in ice are drawn behind the others, which would look frozen as well. Among the rest, units that are lower on
// the screen are in front. At the same height, the unit that has advanced further is in front.
void SceneLanx::sort(Side side) {
  Container& layer = side == Side::Left ? *leftUnits_ : *rightUnits_;
  std::vector<ModelLanxView*> views;
  // The cast is unchecked, so the two unit layers may contain nothing but views of units.
  for (int i = 0; i < layer.numChildren(); ++i) views.push_back(static_cast<ModelLanxView*>(layer.childAt(i)));
  // Units that tie in every respect keep their present order, because the sort is stable.
  // Otherwise they could swap places from one sort to the next.
  std::stable_sort(views.begin(), views.end(), [side](auto* a, auto* b) {
    if (a->isInIce() != b->isInIce()) return a->isInIce();
    if (a->y() != b->y()) return a->y() < b->y();
    // The factor turns x into progress. If it is 1, a unit at 100 comes before one at 150 and is
    // drawn behind it; if it is -1, the order is reversed.
    return (a->x() - b->x()) * lane::LanxCoord::ahead(side) < 0;
  });
  // Works from back to front, so the places below `i` are already final. If A, B, C should become
  // C, A, B, moving C to 0 is enough, and the other steps change nothing.
  for (int i = 0; i < int(views.size()); ++i)
    if (layer.childAt(i) != views[std::size_t(i)]) layer.setChildIndex(views[std::size_t(i)], i);
}

void SceneLanx::addBase(const Ref<ModelLanx>& base) {
  bool isLeft = base->side() == Side::Left;
  if (isLeft && baseStyles_.empty()) {
    // The view gets the effects layer only if the enemy base is the goal of the battle, and
    // otherwise a null reference.
    enemyBase_ = make<HellDoorView>(base, drawing_, battle_.isEnemyBaseGoal() ? effects_ : Ref<Container>());
    return bases_->addChild(enemyBase_);
  }
  // The styles are ordered left, right, so `!isLeft` is 0 for the left base and 1 for the right. A
  // list that isn't empty therefore needs both entries.
  BaseStyle style = baseStyles_.empty() ? BaseStyle() : baseStyles_[!isLeft];
  if (battle_.scene().noTroops) style.character = FlowerView::kNoCharacter;
  auto flower = make<FlowerView>(base, drawing_, above_, style);
  if (!isLeft) ownFlower_ = flower;
  bases_->addChild(flower);
  if (style.name.empty()) return;
  drawing_.field(*bases_, isLeft ? "nameGerms" : "nameOwn", style.name);
}

void SceneLanx::addBullet(ModelLanx& unit) {
  // The movie may arrive later, and the callback still reads the side, so it holds a reference to
  // the model.
  Ref<ModelLanx> bullet(&unit);
  auto view = make<FollowingView>(bullet);
  bullets_->addChild(view);
  effects::makeLooping(
      scope_, resources::DataGameEffectResource, std::uint32_t(bullet->data->resIndex),
      [view, bullet](const Ref<media::BitmapMovie_Timer>& movie) {
        // The bullet's view may have been removed before its movie was ready.
        if (!movie || view->disposed()) return;
        if (bullet->side() == Side::Left) movie->setScaleX(-1);
        view->addChild(movie);
      });
}

// Explosions and stench are played where the area appears and don't follow it. Antibiotic and
// glucose are played inside a view that moves with the area. Any other look shows nothing.
void SceneLanx::addMagic(ModelLanx& area) {
  using tables::MagicData;
  int look = area.data->resIndex;
  if (look >= MagicData::Explosion && look <= MagicData::LastExplosion) {
    forms::playSound("bgs_bomb_explosion_1");
    effects::BattleSpecialUtil::shakeScreen();
    return effects::playEffect(scope_, resources::BigBomb, effects_, area.position());
  }
  if (look == MagicData::Stench) {
    forms::playSound("bgs_cut_out");
    return effects::playEffect(scope_, resources::Stench, effects_, area.position());
  }
  if (look != MagicData::Antibiotic && look != MagicData::Glucose) return;
  auto view = make<FollowingView>(&area);
  effects_->addChild(view);
  if (look == MagicData::Glucose) return effects::playEffect(scope_, resources::Glucose, view, {});
  constexpr base::Point kOffset{20, 0};
  forms::playSound("bgs_antibio");
  // Mirroring the whole view mirrors the offset as well: 20 to the right becomes 20 to the left.
  if (area.side() == Side::Left) view->setScaleX(-1);
  effects::playEffect(scope_, resources::Antibiotic, view, kOffset, {.rotation = 8, .stays = true});
  // The second effect joins the first, which stays, after 600 ms. The area may have ended by then,
  // hence the check.
  core::Util::callFunctionDelay(scope_, 600, [this, view, kOffset] {
    if (!view->disposed())
      effects::playEffect(scope_, resources::Glucose, view, kOffset, {.scaleX = 0.9, .scaleY = 0.9});
  });
}

void SceneLanx::addAttack(int effect, base::Point at) {
  constexpr int kExplosions[] = {10, 19};  // these effects have only a sound; no unit uses them today
  if (std::ranges::count(kExplosions, effect)) forms::playSound("bgs_bomb_explosion_1");
  effects::playEffect(scope_, std::uint32_t(effect), effects_, at);
}

// When many units die at the same time, their numbers would cover each other. So points are added to a number nearby if
// there is one.
void SceneLanx::addScore(int points, base::Point at) {
  // The distance is measured to where the label is now, not to where it started. With a label at
  // (300, 200), points at (380, 230) are 80 and 30 away and are added to it; points at (380, 260)
  // are 60 below and get their own label.
  constexpr double kWidth = 120, kHeight = 50;
  for (int i = 0; i < effects_->numChildren(); ++i)
    if (auto* nearby = dynamic_cast<battleui::IconScoreTxtMini*>(effects_->childAt(i));
        nearby && std::abs(nearby->x() - at.x) < kWidth && std::abs(nearby->y() - at.y) < kHeight)
      return nearby->add(std::uint32_t(points));
  auto label = make<battleui::IconScoreTxtMini>(drawing_.atlas(), std::uint32_t(points));
  media::VexelUtil::put(*effects_, label, at);
  // The end value of y is a position, not a distance, so a label that starts lower rises faster.
  Tween::to(
      label.get(), 3, {{prop::y, -60}, {prop::alpha, 0.75}}, ease::quadOut,
      {.life = scope_, .completed = [label = label.get()] { label->removeFromParent(true); }});
}

void SceneLanx::celebrate() {
  constexpr double kCheerDelay = 1860;  // ms; the shout fits into the first pause of the result's music
  // In versus play the left base is a flower and `enemyBase_` is null, so only the cheer is heard.
  if (enemyBase_) enemyBase_->explode();
  core::Util::callFunctionDelay(scope_, kCheerDelay, [] { forms::playSound("bgs_cheer"); });
}

void SceneLanx::makeRoomForNurse(bool room) {
  signs_->setVisible(!room);
  if (ownFlower_) ownFlower_->setCharacterShown(!room);
}

// Leaves shaking the screen to the callers: a bursting unit shakes it at once, a sign only when it
// lands.
void SceneLanx::addBigBombEffect(base::Point at, double alpha) {
  forms::playSound("bgs_bomb_explosion_2");
  effects::playEffect(scope_, resources::BigBomb, effects_, at, {.alpha = alpha});
}

// Signs beside the flower show the restrictions of the level.
void SceneLanx::addSigns() {
  // Both restrictions can apply to one level, so each sign has its own place.
  if (battle_.scene().canHandleStep > 0) dropSign(resources::FewMoves, {674, 117}, 400);
  if (battle_.scene().noTroops) dropSign(resources::NoTroops, {664, 127}, 250);
}

void SceneLanx::dropSign(std::uint32_t effect, base::Point at, double gravity) {
  addBigBombEffect(at);
  effects::makeLooping(
      scope_, resources::DataGameEffectResource, effect,
      [this, effect, at, gravity](const Ref<media::BitmapMovie_Timer>& sign) {
        if (!sign) return;
        // This sign is held on one frame, while the other one keeps playing.
        if (effect == resources::FewMoves) sign->gotoAndStop(1);
        sign->setPosition(at.x, at.y - 300);
        signs_->addChild(sign);
        // The sign falls from 300 above its place. `gravity` is the downward acceleration, so the
        // sign with 400 comes down faster than the one with 250.
        core::PhysicsSpecialManager::instance().addParabola(
            scope_, {make<media::PhysicsPicture>(sign), {at.x, at.y - 300}}, {.targetY = int(at.y), .aY = gravity},
            [] { effects::BattleSpecialUtil::shakeScreen(); });
      });
}

}  // namespace battle
