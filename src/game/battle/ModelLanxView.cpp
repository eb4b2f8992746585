#include "game/battle/ModelLanxView.h"

#include "engine/core/PhysicsSpecialManager.h"
#include "engine/media/PhysicsPicture.h"
#include "game/effects/Effects.h"
#include "rules/profile/Codes.h"

namespace battle {
namespace {

using lane::Side, lane::UnitEvent;
using platform::Tween;
using profile::Soldier;
namespace prop = platform::prop;

constexpr int kGround = lane::LanxCoord::STAND_Y - 10;  // units on the ground are never higher up
enum Action { Walk, Strike, Thrown };
constexpr std::uint32_t kHurt = 100000, kHeal = 100006, kGhost = 100005, kIce = 100007;
// Key of the first sign above units. There is one sign for each color whose matches hurt the unit, and then one for
// units that are never knocked back.
constexpr std::uint32_t kFirstMark = 200000;
// Tints the rival's soldiers, which have the same images as the player's.
constexpr std::uint32_t kRivalColor = 0x9CC2FF;

// The strongest soldiers glow. Returns the key of the glow, or -1.
int haloOf(int type) {
  if (type >= Soldier::GrandMittBoxer && type <= Soldier::GrandBubbleHealer) return 100001;
  if (type >= Soldier::GrandChampion && type <= Soldier::GiantEater) return 100002;
  return -1;
}

core::PhysicsSpecialManager::MovedObject movedObjectOf(ModelLanxView& view) {
  return {base::make<media::PhysicsPicture>(base::Ref<platform::DisplayObject>(&view)), {view.x(), view.y()}};
}

}  // namespace

void ModelLanxView::onCreate() {
  View::onCreate();
  setTouchable(false);
  movie_ = base::make<media::Character_Animation>();
  addChild(movie_);
  unit_->events.add(base::handler(this, &ModelLanxView::handle));
  resources::DataLanxModelResource.getSingleData(
      scope_, std::uint32_t(unit_->data->resIndex), [this](const media::ActionTable* actions) {
        if (!actions) return;
        movie_->setActionResAllArr(*actions);
        movie_->setOrient(!mirrored_);
        if (mirrored_) media::VexelUtil::tint(*movie_, kRivalColor);
        movie_->gotoAction(Walk);
        addHalo();
        addMark();
      });
  update();
  Tween::to(this, 1, {{prop::alpha, 0}}, platform::ease::quadOut, {.life = scope_, .delay = delay_, .from = true});
}

bool ModelLanxView::isInIce() const { return shownBuff_ == int(kIce); }

bool ModelLanxView::update() {
  if (isDetached_) return false;
  setPosition(base::truncate(unit_->shownX()), base::truncate(unit_->y()));
  movie_->frozen = unit_->buffs.isStunned();
  const bool wasInIce = isInIce();
  if (unit_->buffs.shownSkill() != shownBuff_) showBuff();
  return isInIce() != wasInIce;
}

void ModelLanxView::handle(UnitEvent event) {
  switch (event) {
    case UnitEvent::Strikes:
      return movie_->gotoActionThenChangeDo(Strike, Walk);
    case UnitEvent::Hurt:
      return flash(kHurt, movie_->realHeight() / 2.);
    case UnitEvent::Recovers:
      return flash(kHeal, 0);
    case UnitEvent::KnockedBack:
    case UnitEvent::DropsIn:
      return movie_->gotoAction(Thrown);
    case UnitEvent::Landed:
      return movie_->gotoAction(Walk);
    case UnitEvent::Dies:
      return die();
    case UnitEvent::Leaves:
      return removeFromParent(true);
    case UnitEvent::Bursts:
      return Tween::completeAll(this);  // the unit comes out of an explosion, and doesn't have to fade in
    case UnitEvent::Explodes:
      return;
  }
}

void ModelLanxView::flash(std::uint32_t key, double lift) {
  effects::playOnce(scope_, resources::DataLanxModelResource, key, 0, base::Ref<platform::Container>(this), {0, -lift});
}

// Shows the effect that acts on the unit. The rules choose one if there are several. Ice is scaled to enclose the whole
// unit.
void ModelLanxView::showBuff() {
  constexpr double kFade = 0.3;  // s
  shownBuff_ = unit_->buffs.shownSkill();
  if (auto gone = std::exchange(buff_, nullptr)) input::DisplayUtil::fadeAway(gone.get(), kFade);
  if (shownBuff_ < 0) return;
  effects::makeLooping(
      scope_, resources::DataLanxModelResource, std::uint32_t(shownBuff_),
      [this, shownSkill = shownBuff_](const base::Ref<media::BitmapMovie_Timer>& made) {
        if (!made || shownSkill != shownBuff_ || buff_) return;
        buff_ = made;
        addChild(made);
        if (shownSkill == int(kIce)) {
          made->setWidth(movie_->realWidth() + 16);
          made->setHeight(movie_->realHeight() + 24);
          if (mark_) addChild(mark_);  // in front of the ice, since the player still has to know its color
        } else {
          made->setY(signY(*made));
        }
      });
}

// The y at which a sign above the unit's head is drawn. The tallest enemies reach the edge of the screen, so their
// signs are lower.
double ModelLanxView::signY(const media::BitmapMovie& sign) const {
  double edge = -lane::LanxCoord::STAND_Y - sign.totalOffsetPt().y;
  return std::max<double>(edge, -movie_->realHeight());
}

void ModelLanxView::addHalo() {
  int halo = unit_->side() == Side::Right ? haloOf(unit_->data->type) : -1;
  if (halo < 0) return;
  effects::makeLooping(
      scope_, resources::DataLanxModelResource, std::uint32_t(halo),
      [this](const base::Ref<media::BitmapMovie_Timer>& made) {
        if (!made) return;
        made->setWidth(movie_->realWidth() + 20);
        made->setHeight(movie_->realHeight() + 35);
        made->setY(-movie_->realHeight() / 2.);
        addChildAt(made, 0);
      });
}

// The unit carries its sign at its back, so that its face stays visible. The sign is below the health bars, which would
// hide it.
void ModelLanxView::addMark() {
  if (unit_->specialFlag < 0) return;
  effects::makeLooping(
      scope_, resources::DataLanxModelResource, kFirstMark + std::uint32_t(unit_->specialFlag),
      [this](const base::Ref<media::BitmapMovie_Timer>& made) {
        if (!made) return;
        constexpr double kBarsEnd = 34, kToTheBack = 0.28;  // px on the stage, share of the unit's width
        mark_ = made;
        made->setX(-lane::LanxCoord::ahead(unit_->side()) * movie_->realWidth() * kToTheBack);
        made->setY(kBarsEnd - kGround - made->totalOffsetPt().y);
        addChild(made);
      });
}

// The unit falls to the ground if it is in the air, and bounces backwards twice. Then its ghost rises. A soldier who
// dies at the heart flower stays in the lane.
void ModelLanxView::die() {
  if (std::exchange(isDetached_, true)) return;
  movie_->gotoAction(Thrown);
  movie_->frozen = false;
  auto bounce = [this] {
    core::PhysicsSpecialManager::instance().addBounce(
        scope_, movedObjectOf(*this),
        {.vX = unit_->side() == Side::Left ? -150. : 150., .rightLimit = lane::LanxCoord::LANX_RIGHT_LIMIT_X}, [this] {
          raiseGhost(effects_, {x(), y()});
          removeFromParent(true);
        });
  };
  if (y() >= kGround) return bounce();
  core::PhysicsSpecialManager::instance().addParabola(scope_, movedObjectOf(*this), {.targetY = kGround}, bounce);
}

void raiseGhost(const base::Ref<platform::Container>& into, base::Point at) {
  effects::playOnce(base::Scope::program(), resources::DataLanxModelResource, kGhost, 0, into, at);
}

void ModelLanxView::onDisposed() { effects_ = nullptr; }

}  // namespace battle
