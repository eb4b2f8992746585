/*
 * Draws back boards and stars, and animates what happens to them. A back board's view reacts to
 * the events of its model and fetches its picture again after a hit or a change of the count,
 * while a star's view compares its model with the last shown count on each frame. Both views
 * remove themselves when their object is gone, but a back board's number and fragments live in
 * other layers and need their own cleanup.
 */
#include "game/battle/HazardViews.h"

#include "engine/core/PhysicsSpecialManager.h"
#include "engine/forms/Sound.h"
#include "engine/media/FontManager.h"
#include "engine/media/PhysicsPicture.h"
#include "engine/resources/AssetTables.h"
#include "engine/resources/ScreenAtlases.h"
#include "game/battleui/GoalView.h"
#include "platform/display/Particles.h"

namespace battle {
namespace {

using base::make, base::Ref;
using board::GemCoord;
using platform::Tween;
namespace prop = platform::prop;

constexpr int kWarningRounds = 3;  // a star shows a warning when this many turns are left, or fewer

}  // namespace

RoundsView::RoundsView(double size) : TextField(60, 60, "", media::FontManager::BITMAP_FONT_STAGE_TXT, size, 0xFFFFFF) {
  setPivot(30, 30);
  setTouchable(false);
}

// Zero or less shows nothing. A repeated number returns early, so the text bounces only on a
// change: 3 after 3 does nothing, 2 after 3 bounces.
void RoundsView::show(int rounds) {
  std::string now = rounds > 0 ? std::to_string(rounds) : "";
  if (now == text()) return;
  setText(now);
  input::DisplayUtil::bounceDisplayObject(this);
}

void ModelBackBoardView::onCreate() {
  View::onCreate();
  setTouchable(false);
  picture_ = make<media::Bitmap>();
  addChild(picture_);
  if (board_->rounds() > 0) {
    rounds_ = make<RoundsView>();
    turnNumbers_->addChild(rounds_);
    // The number is in another layer and doesn't move with this view, so its place is copied on
    // each frame, also while the back board falls.
    auto update = [this] { rounds_->setPosition(x() + RoundsView::kOffset.x, y() + RoundsView::kOffset.y); };
    frame().add({scope_, update});
  }
  setPosition(board_->position().x, board_->position().y);
  board_->events.add(base::handler(this, &ModelBackBoardView::handle));
  showState();
}

void ModelBackBoardView::showState() {
  if (rounds_) rounds_->show(board_->rounds());
  resources::DataBackBoardResource.getSingleData(
      scope_, std::uint32_t(board_->resIndex()), [this](const Ref<media::BitmapData>* picture) {
        if (!picture) return;
        picture_->setBitmapData(*picture);
        // Set again for each picture, since sizes may differ. It keeps the middle of the picture
        // on the view's position, from where it bounces and swells.
        picture_->setPivot((*picture)->width() / 2, (*picture)->height() / 2);
      });
}

void ModelBackBoardView::handle(hazards::ModelBackBoard::Event event) {
  using Event = hazards::ModelBackBoard::Event;
  switch (event) {
    case Event::Hit:
      throwFragments(board_->hp());
      input::DisplayUtil::bounceDisplayObject(picture_.get());
      return showState();
    case Event::Counts:
      return showState();
    case Event::Shakes:
      return input::DisplayUtil::bounceDisplayObject(picture_.get());
    case Event::Falls:
      // The target is read here, so the model must hold its new position before it reports the
      // fall. With `t * t`, a quarter of the way is done after half the time.
      Tween::to(
          this, hazards::ModelBackBoard::kFall / 1000., {{prop::y, board_->position().y}},
          [](double t) { return t * t; },  // like anything that falls
          {.life = scope_});
      return;
    case Event::Gone:
      // Hit points are left if the back board's time was up, or if it has fallen to the bottom row. If the player has
      // broken it, `Hit` has already thrown the fragments.
      if (board_->hp() > 0) throwFragments(board_->hp() - 1);
      Tween::to(
          this, 0.3, {{prop::alpha, 0}, {prop::scale, 1.3}}, platform::ease::quadOut,
          {.life = scope_, .replaceAll = true, .completed = [this] { removeFromParent(true); }});
  }
}

void ModelBackBoardView::onDisposed() {
  if (rounds_) rounds_->removeFromParent(true);
}

// Throws pieces of the strap that a hit has broken. After the last hit, chips of the whole object fly.
void ModelBackBoardView::throwFragments(int hitsLeft) {
  // The clamp has to come before the cast, which would turn -1 into a huge key.
  resources::DataBackBoardFragResource.getSingleData(
      scope_, std::uint32_t(std::max(hitsLeft, 0)), [this](const std::vector<Ref<media::BitmapData>>* pictures) {
        if (!pictures || pictures->empty()) return;
        constexpr int kPieces = 6;
        auto burst = make<platform::Container>();
        burst->setPosition(x(), y());
        burst->setTouchable(false);
        above_->addChild(burst);
        std::vector<core::PhysicsSpecialManager::MovedObject> pieces;
        for (int i = 0; i < kPieces; ++i) {
          auto piece = make<media::Bitmap>(pictures->front());
          piece->setPivot(piece->width() / 2, piece->height() / 2);
          auto& chance = base::Random::views();
          base::Point at{(i % 2 ? 1 : -1) * chance.next() * GemCoord::GAP_X / 2, -chance.next() * GemCoord::GAP_Y / 2};
          piece->setPosition(at.x, at.y);
          burst->addChild(piece);
          pieces.push_back({make<media::PhysicsPicture>(piece), at});
        }
        // The burst runs in the program's scope, because the view may be removed while the pieces
        // still fly. The callback holds its own reference to the burst and takes it off the layer
        // at the end.
        core::PhysicsSpecialManager::instance().addBomb(
            base::Scope::program(), pieces, {}, [burst] { burst->removeFromParent(true); });
      });
}

void StarModelGemView::onCreate() {
  View::onCreate();
  setTouchable(false);
  constexpr std::uint32_t kSparkle = 2;
  setPosition(battleui::kStarOffset.x, battleui::kStarOffset.y);
  auto bottle = make<media::Bitmap>(battleui::starBottle(star_->starNum));
  media::VexelUtil::put(*this, bottle, {-bottle->width() / 2, -bottle->height() / 2});
  resources::DataParticleEffectResource.getSingleData(
      scope_, kSparkle, [this](const resources::ParticleEffect* effect) {
        if (!effect) return;
        auto sparkle = make<platform::ParticleSystem>(effect->texture, effect->definition);
        sparkle->setEmitterY(15);
        sparkle->scaleRate(0.5);
        sparkle->start();
        platform::AnimationClock::add(sparkle.get());
        addChildAt(sparkle, 0);  // behind the bottle
      });
  rounds_ = media::VexelUtil::put(*this, make<RoundsView>(32), {0, 5});
  frame().add(base::handler(this, &StarModelGemView::update));
  // `shownRounds_` starts at -1, so this call shows the first count without waiting for a frame.
  // It uses `rounds_`, which must exist by now.
  update();
}

void StarModelGemView::update() {
  // From now on `StarShelf` shows the bottle, on its flight to the shelf.
  if (star_->isCollected) return removeFromParent(true);
  if (star_->roundsLeft() == shownRounds_) return;
  // Stored before the branches, so that a count that stays at 0 doesn't start `drop` again on the
  // next frame. A change from 4 to 3 shows the number, bounces and warns.
  shownRounds_ = star_->roundsLeft();
  if (shownRounds_ <= 0) return drop();
  rounds_->show(shownRounds_);
  input::DisplayUtil::bounceDisplayObject(this);
  if (shownRounds_ <= kWarningRounds) warn();
}

// Makes the bottle hop off its cell, fall and fade when its rounds have run out.
void StarModelGemView::drop() {
  constexpr double kSeconds = 0.7, kDepth = 90, kTurn = 50;
  if (warningSign_) warningSign_->setVisible(false);
  rounds_->setVisible(false);
  // `backIn` first moves a little the wrong way, which gives the hop before the fall of 90.
  Tween::to(
      this, kSeconds, {{prop::y, y() + kDepth}, {prop::rotation, kTurn}, {prop::alpha, 0}}, platform::ease::backIn,
      {.life = scope_, .replaceAll = true, .completed = [this] { removeFromParent(true); }});
}

// Shows a pulsing warning sign behind the bottle.
void StarModelGemView::warn() {
  constexpr double kSmall = 1.14, kLarge = 1.2, kSwellSeconds = 0.3;
  forms::playSound("bgs_star_alarm");
  // Checked after the sound, so the alarm is repeated whenever the count changes within the
  // warning range, while the sign is made only once.
  if (warningSign_) return;
  auto sign = make<media::Bitmap>(resources::UIBattleResourceManager.picture("CellStarAlarm"));
  sign->setPivot(sign->width() / 2, sign->height() / 2);
  sign->setScale(kSmall);
  addChildAt(sign, 0);
  warningSign_ = sign;
  Tween::to(
      sign.get(), kSwellSeconds, {{prop::scale, kLarge}}, platform::ease::quadOut, {.life = scope_, .endless = true});
}

}  // namespace battle
