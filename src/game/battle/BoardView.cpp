/*
 * Turns the events of the rules into pictures on the board. onCreate() stacks the layers,
 * subscribes to the events and then shows the gems that are already there. From then on, each
 * event adds a view or plays an effect, and the lasting views follow their models every frame
 * until these are finished. The map from gems to their views ties it together: selection,
 * refusals, dust, afflictions and stars look the gem up there. Whatever hangs on a gem therefore
 * needs the gem's view to exist first, or it isn't drawn.
 */
#include "game/battle/BoardView.h"

#include <cmath>

#include "engine/core/GlobalEventManager.h"
#include "engine/core/GuideEvents.h"
#include "engine/forms/Sound.h"
#include "engine/forms/Toast.h"
#include "engine/resources/ScreenAtlases.h"
#include "engine/texts/Text.h"
#include "game/battle/HazardViews.h"
#include "game/battle/ModelLanxView.h"
#include "game/effects/BattleSpecialUtil.h"
#include "game/effects/EffectAmazingCombos.h"
#include "rules/board/SunshineManager.h"

namespace battle {
namespace {

using base::make, base::Ref;
using board::GemCoord, board::GemEffect, board::GemMapData, board::ModelGem, board::ModelSunshine;
using effects::BattleSpecialUtil;
using platform::Container, platform::Tween;
namespace ease = platform::ease;
namespace prop = platform::prop;

// Gained moves fly to this point, and a sparkle marks their arrival. It is a position in the layer
// `above_`.
constexpr base::Point kMovesCounter{847, 414};
constexpr double kBoltLength = 250;  // length of the lightning bolt's image

// How an affliction, such as the flu, is drawn on its gem, with the number of turns that are left.
struct AfflictionStyle {
  hazards::Affliction::Kind kind;
  std::uint32_t effect;  // 0: no animation
  double size;           // font size of the number
  // Place in the gem's overlay, shared by the number and its plate. The plate is centered on it.
  base::Point position;
  const char* plate;  // image behind the number; null: none
};
const AfflictionStyle& styleOf(hazards::Affliction::Kind kind) {
  // At the feet of the sneeze bug, above the number of a back board in the same cell.
  constexpr base::Point kFeet{-28, 0};
  // Static, because the function returns a reference to a row, which has to outlive the call.
  static constexpr AfflictionStyle styles[] = {
      {hazards::Affliction::Influenza, resources::Influenza, 40, kFeet, "BugTurns"},
      {hazards::Affliction::Mirage, 0, 40, RoundsView::kOffset, nullptr}};
  for (const AfflictionStyle& style : styles)
    if (style.kind == kind) return style;
  return styles[1];  // kinds without a row show only their number, like phantoms
}

// Color of the dust that a gem leaves behind; white for gems without a color.
std::uint32_t dustColorOf(int color) {
  // Indexed by color, from 0 to 5. Color 1, for example, gives 0xFFD84A, while -1 and 6 fall
  // outside the table and give white.
  static constexpr std::uint32_t kColors[] = {0xFF8A7A, 0xFFD84A, 0x8CE06E, 0x74C8FF, 0xC69AFF, 0xFFFFFF};
  return color >= 0 && color < int(std::size(kColors)) ? kColors[color] : 0xFFFFFF;
}

}  // namespace

void BoardView::onCreate() {
  View::onCreate();
  // Lets touches pass to the view that handles moves. Suns can still be tapped, since their
  // buttons go into `suns_`, which isn't added here.
  setTouchable(false);
  // The order of this list is the drawing order: back boards lie at the bottom, turn numbers on
  // top. The layers must exist before the first gem is shown, since showGem() puts its view into
  // them.
  for (auto* layer : {&backBoards_, &belowGems_, &gems_, &overlays_, &turnNumbers_}) {
    *layer = make<Container>();
    addChild(*layer);
  }
  // Cuts gems off at the edges of the board, so that one falling in from above appears row by row
  // instead of over the frame.
  gems_->setClip(base::Rect{
      GemCoord::INIT_X, GemCoord::INIT_Y, GemCoord::GAP_X * GemCoord::colMax, GemCoord::GAP_Y * GemCoord::rowMax});
  // Sneeze bugs and stars on gems can cover the edges of the board's frame. They are cut off only above it, where gems
  // fall in.
  constexpr double kTop = GemCoord::INIT_Y - 10;
  overlays_->setClip(base::Rect{0, kTop, platform::kStageWidth, platform::kStageHeight - kTop});
  // The marker lies below the gems, so the selected gem covers its middle.
  marker_ = make<media::Bitmap>(resources::UIBattleResourceManager.picture("EffectSelect"));
  marker_->setVisible(false);
  belowGems_->addChild(marker_);

  using Bus = core::GlobalEventManager;
  Bus::add(this, GemMapData::SYNC_MODEL_GEM_VIEW_ADDED, base::handler(this, &BoardView::addGem));
  Bus::add(this, board::SYNC_GEM_EFFECT_VIEW_ADDED, base::handler(this, &BoardView::showEffect));
  Bus::add(this, board::SunshineManager::SYNC_MODEL_SUNSHINE_VIEW_ADDED, base::handler(this, &BoardView::addSun));
  Bus::add(
      this, hazards::BackBoardManager::SYNC_MODEL_BACKBOARD_VIEW_ADDED, base::handler(this, &BoardView::addBackBoard));
  Bus::add(this, hazards::SYNC_GEM_SICK_ADDED, base::handler(this, &BoardView::addAffliction));
  Bus::add(this, JudgeStarManager::EVENT_JUDGE_STAR_PLACED, base::handler(this, &BoardView::addStar));
  // Gems placed before the handlers were added are not announced again, so they are fetched here.
  // Empty cells hold null.
  for (const auto& gem : board_.getMapData())
    if (gem) showGem(gem);
  frame().add(base::handler(this, &BoardView::update));
}

// Covers only the five layers created here. `suns_` and `above_` were passed in and keep running
// as far as this method is concerned.
void BoardView::freeze(bool frozen) {
  for (const auto& layer : {backBoards_, belowGems_, gems_, overlays_, turnNumbers_}) layer->frozen = frozen;
}

void BoardView::update() {
  // The map holds weak references, so entries whose view is gone must be dropped before the loop
  // below calls the views.
  std::erase_if(views_, [](const auto& entry) { return !entry.second || entry.second->disposed(); });
  for (auto& [gem, view] : views_) view->update();
  if (!selected_) return;
  // A gem that is about to vanish loses its selection. This can't recurse endlessly, because
  // select() returns before calling update() when it is given null.
  if (selected_->isRemoving) return select(nullptr);
  base::Point at = selected_->position();
  // The gem's position is its center, but the marker is placed by its top left corner, hence half
  // a cell less in both directions. Doing this every frame keeps the marker on a moving gem.
  marker_->setPosition(at.x - GemCoord::GAP_X / 2., at.y - GemCoord::GAP_Y / 2.);
}

void BoardView::addGem(ModelGem& gem) { showGem(&gem); }

void BoardView::showGem(const Ref<ModelGem>& gem) {
  // Makes a repeated call for the same gem harmless: the second one finds the view and adds
  // neither another view nor another handler.
  if (!gem->isValid() || view(*gem)) return;
  auto view = make<ModelGemView>(gem, board_.arena, *overlays_);
  gems_->addChild(view);
  // Only a weak reference is kept. The layer owns the view, and the entry must not keep it alive.
  views_[gem.get()] = view;
  // The gem is captured as a plain pointer because the handler is stored in the gem's own events.
  // A counted reference would let the gem keep itself alive.
  auto handle = [this, gem = gem.get()](ModelGem::Event event) {
    if (event == ModelGem::Event::Landed) forms::playSound("bgs_gem_land");
    if (event == ModelGem::Event::Cancelled) showDust(*gem);
  };
  gem->events.add({scope_, handle});
}

// Returns null if the gem was never shown or its view is disposed, even if the entry is still
// waiting for the next update(). Callers have to check for that.
ModelGemView* BoardView::view(const ModelGem& gem) const {
  auto found = views_.find(&gem);
  return found == views_.end() || (found->second && found->second->disposed()) ? nullptr : found->second.get();
}

void BoardView::select(ModelGem* gem) {
  // The old view must be reset before `selected_` changes, as it is found through it.
  if (auto* old = selected_ ? view(*selected_) : nullptr) old->setSelected(false);
  // The counted reference keeps the gem alive while it is selected, so update() can still ask
  // whether it is being removed.
  selected_ = gem;
  marker_->setVisible(gem);
  if (!gem) return;
  if (auto* now = view(*gem)) now->setSelected(true);
  // Moves the marker at once. Otherwise it could show for a moment at the previously selected gem.
  update();
}

// The cell must be on the board and hold a gem. If that gem has no view, nothing shakes.
void BoardView::refuse(board::Cell cell) {
  if (auto* refuses = view(*board_.gem(cell))) refuses->refuse();
}

// The color comes from the gem's view, so a gem without one leaves white dust. The dust appears at
// the gem's cell, wherever the gem is drawn at that moment.
void BoardView::showDust(const ModelGem& gem) {
  auto* gone = view(gem);
  effects::playEffect(
      scope_, resources::Dust, belowGems_, GemCoord::getStandLocFromCoord(gem.cell),
      {.scaleX = 1.25, .scaleY = 1.25, .tint = dustColorOf(gone ? gone->color() : -1)});
}

void BoardView::addBackBoard(hazards::ModelBackBoard& board) {
  // The number gets its own layer, because the board lies below the gems, which would cover it.
  backBoards_->addChild(make<ModelBackBoardView>(&board, turnNumbers_, suns_));
}

void BoardView::addAffliction(hazards::Affliction& affliction) {
  auto* gem = view(*affliction.targetGem);
  if (!gem) return;
  const AfflictionStyle& style = styleOf(affliction.kind);
  auto mark = make<Container>();
  gem->overlay().addChild(mark);
  if (style.effect)
    effects::makeLooping(
        scope_, resources::DataGameEffectResource, style.effect, [mark](const Ref<media::BitmapMovie_Timer>& demon) {
          // The animation may arrive after the number and plate were added, so it is inserted at
          // index 0, behind them. By then the mark may also have been disposed.
          if (demon && !mark->disposed()) mark->addChildAt(demon, 0);
        });
  if (style.plate) {
    auto plate = make<media::Bitmap>(resources::UIBattleResourceManager.picture(style.plate));
    // Added before the number, so that the number is drawn on top.
    media::VexelUtil::put(*mark, plate, style.position - base::Point{plate->width() / 2, plate->height() / 2});
  }
  auto rounds = media::VexelUtil::put(*mark, make<RoundsView>(style.size), style.position);
  // Runs every frame and removes the mark once no turns are left: 1 is still shown, 0 ends it. The
  // mark and the number are plain pointers, since the mark itself holds this handler, while the
  // affliction is counted because it must last as long as the mark.
  auto count = [affliction = Ref(&affliction), mark = mark.get(), rounds = rounds.get()] {
    if (affliction->roundsLeft() <= 0) return mark->removeFromParent(true);
    rounds->show(affliction->roundsLeft());
  };
  mark->frame().add({scope_, count});
}

void BoardView::addStar(StarModel& star) {
  if (auto* gem = view(*star.gem)) gem->overlay().addChild(make<StarModelGemView>(&star));
}

void BoardView::addSun(ModelSunshine& model) {
  constexpr double kSpin = 5, kFade = 0.05;  // per frame: degrees, and opacity
  // Keeps the model alive until the picture has arrived and for as long as the button's handlers
  // use it.
  Ref<ModelSunshine> sun(&model);
  resources::DataIconBattleResource.getSingleData(scope_, 6, [this, sun](const Ref<media::BitmapData>* texture) {
    auto button = make<Container>();
    auto picture = make<media::Bitmap>(texture ? *texture : Ref<media::BitmapData>());
    // Centers the picture on the button's origin, around which it spins.
    picture->setPosition(-picture->width() / 2, -picture->height() / 2);
    button->addChild(picture);
    if (sun->type == ModelSunshine::Small) button->setScale(0.65);
    const base::Point mana = drawing_.point("manaArrives");
    auto update = [this, sun, mana, button = button.get()] {
      // Once the sun is taken, the tween in `take` moves the button, so nothing may be set here.
      // When the flight is over, the sun sparkles at its goal and the button goes.
      if (sun->isTaken()) {
        if (!sun->isGone()) return;
        effects::playEffect(scope_, resources::Sparkle, above_, mana);
        return button->removeFromParent(true);
      }
      button->setRotation(button->rotation() + kSpin);
      button->setPosition(sun->position().x, sun->position().y);
      // A sun that was not taken in time fades from its current opacity. From 1, at 0.05 per
      // frame, that takes about 20 frames.
      button->setAlpha(sun->isGone() ? button->alpha() - kFade : sun->alpha());
      if (button->alpha() <= 0) button->removeFromParent(true);
    };
    // Sets the place and opacity before the button is added, so it doesn't flash up at the layer's
    // origin.
    update();
    suns_->addChild(button);
    button->frame().add({scope_, update});
    auto take = [this, sun, mana, button = button.get()](const platform::TouchEvent& event) {
      const platform::Touch* touch = event.touch(button, platform::TouchPhase::Ended);
      // Only a finger lifted normally counts. A sun that is already taken or has expired ignores
      // the tap, so it can't be collected twice.
      if (sun->isTaken() || sun->isGone() || !touch || touch->cancelled) return;
      // Comes before the tween: as soon as isTaken() holds, `update` leaves the position and
      // opacity alone.
      board_.suns.take(*sun);
      forms::playSound("bgs_sun");
      button->setTouchable(false);
      // The sun may have been partly transparent when it was tapped, but flies off fully visible.
      button->setAlpha(1);
      effects::fly(scope_, above_, {.from = sun->position(), .to = mana, .seconds = ModelSunshine::kFlight / 1000.});
      Tween::to(
          button, ModelSunshine::kFlight / 1000.,
          {{prop::x, mana.x}, {prop::y, mana.y}, {prop::alpha, 0.75}, {prop::scale, 0.75}}, ease::quadOut,
          {.life = scope_});
      core::GlobalEventManager::dispatchEvent(core::kGuideActionDone, core::GuideEvent::SYNC_SUN_CLICKED);
    };
    button->touched().add({scope_, take});
  });
}

// Effects bound to a cell are placed at `at`, those that can start elsewhere at `effect.point`.
// The meaning of `kind` and `strong` depends on the case: `strong` enlarges a blast and shakes the
// screen, but for a swap it shakes the two gems.
void BoardView::showEffect(const GemEffect& effect) {
  base::Point at = GemCoord::getStandLocFromCoord(effect.cell);
  auto play = [&](std::uint32_t number, base::Point where, effects::Style style = {}) {
    effects::playEffect(scope_, number, above_, where, style);
  };
  switch (effect.what) {
    case GemEffect::Swaps:
      return showSwap(effect);
    case GemEffect::SpecialBorn:
      forms::playSound("bgs_gem_special_comeout");
      return play(resources::Sparkle, at);
    case GemEffect::LTypeExplodes:
      forms::playSound("bgs_gemL_explosion");
      if (effect.strong) BattleSpecialUtil::shakeScreen();
      return play(resources::RingBlast, at, effect.strong ? effects::Style{5 / 3., 5 / 3.} : effects::Style{});
    case GemEffect::Lightning:
      return showLightning(effect);
    case GemEffect::StripeFires:
      return fireStripe(effect);
    case GemEffect::Praise:
      return praise(effect.kind, at);
    case GemEffect::GhostRises:
      forms::playSound("bgs_demon_die");
      return raiseGhost(above_, effect.point);
    case GemEffect::TroopAppears:
      return BattleSpecialUtil::soldierAppearEffect(
          scope_, effect.kind, effect.point, drawing_.point("hitRight"), effect.leavesTrail, effect.strong);
    case GemEffect::MagicOfStripes:
      return BattleSpecialUtil::doSpecialGemMagicView(scope_, resources::Buff, effect.point);
    case GemEffect::MagicOfColorfuls:
      BattleSpecialUtil::shakeScreen();
      return BattleSpecialUtil::doSpecialGemMagicView(scope_, resources::Clock, effect.point);
    case GemEffect::MovesGained:
      // The sparkle is passed as a callback, so it waits until the flight has ended. The duration
      // is kept in milliseconds and converted to seconds.
      return effects::fly(
          scope_, above_, {.from = effect.point, .to = kMovesCounter, .seconds = GemEffect::kMoveFlight / 1000.},
          [this] { effects::playEffect(scope_, resources::Sparkle, above_, kMovesCounter); });
    case GemEffect::Shuffle:
      return BattleSpecialUtil::wordDropOntoScreenEffect(scope_, BattleSpecialUtil::Shuffle, {});
    case GemEffect::OnlyPairsLeft:
      return forms::toastOnce(texts::Text::TEXT_ONLY_PAIRS_LEFT);
    case GemEffect::NoMovesLeft:
      return forms::toastOnce(texts::Text::TEXT_CELL_MOVES_NOT_ENOUGH);
    case GemEffect::HazardAppears:
      BattleSpecialUtil::shakeScreen();
      return play(resources::Fog, at);
    case GemEffect::GoldPlateExpires:
      return play(resources::GoldPlateExpires, at);
    case GemEffect::WardrobeExpires:
      return play(resources::WardrobeExpires, at);
    case GemEffect::NightcapExpires:
      return play(resources::NightcapExpires, at);
  }
}

// Shows a word of praise in a cloud. Magic and items can show several clouds at the same time, so each is scaled down
// to the size of a cell.
void BoardView::praise(int kind, base::Point at) {
  constexpr int kMagicOrItem = 3;
  constexpr double kCellScale = 0.4;
  effects::showAmazingCombos(scope_, above_, kind, at, {}, kind == kMagicOrItem ? kCellScale : 1);
}

void BoardView::showSwap(const GemEffect& effect) {
  forms::playSound("bgs_gem_drag");
  // The gems shake just as they do after a refused drag.
  if (effect.strong)
    for (board::Cell cell : {effect.cell, effect.target}) refuse(cell);
}

// Plays the effect of a striped gem. Its two halves fly apart across the whole board.
void BoardView::fireStripe(const GemEffect& effect) {
  forms::playSound("bgs_gem_stripe_explosion");
  // Odd kinds fire up and down, even ones left and right. A kind ending in 1 is vertical, one
  // ending in 2 horizontal.
  bool isVertical = effect.kind % 10000 % 2 == 1;
  base::Point at = GemCoord::getStandLocFromCoord(effect.cell);
  // The callback takes copies of the direction and the place, because `effect` is only a reference
  // and may be gone when the data arrives. `kind` also serves as the number of the animation.
  resources::DataGameEffectResource.getSingleData(
      scope_, std::uint32_t(effect.kind), [this, isVertical, at](const media::ActionTable* actions) {
        for (int half = 0; half < 2; ++half) {
          // Half 0 flies up or left, half 1 down or right. From x = 600, a horizontal stripe ends
          // at -900 and 2100.
          base::Point to =
              at + (isVertical ? base::Point{0, half ? 1500. : -1500.} : base::Point{half ? 1500. : -1500., 0});
          effects::fly(scope_, above_, {.from = at, .to = to, .seconds = 2.5});
          // The trail above flies even without animation data. If there is only one action, just
          // the first half gets a movie.
          if (!actions || int((*actions)->size()) <= half) continue;
          auto movie = make<media::BitmapMovie_Timer>(40, (**actions)[std::size_t(half)]);
          movie->setPosition(at.x, at.y);
          movie->setTouchable(false);
          above_->addChild(movie);
          // The movie first plays once in place, then takes a second to fly out and removes
          // itself. It is captured as a plain pointer because it holds this callback itself.
          movie->goStartToEndThenStopDo(false, [this, movie = movie.get(), to] {
            Tween::to(
                movie, 1, {{prop::x, to.x}, {prop::y, to.y}}, ease::quadOut,
                {.life = scope_, .completed = [movie] { movie->removeFromParent(true); }});
          });
        }
      });
}

// Draws a bolt of lightning between two cells. Its image points down from its origin, so it is rotated and stretched.
void BoardView::showLightning(const GemEffect& effect) {
  forms::playSound("bgs_gem_colorful_explosion");
  base::Point from = GemCoord::getStandLocFromCoord(effect.cell),
              offset = GemCoord::getStandLocFromCoord(effect.target) - from;
  effects::Style style;
  // Stretches the image to the distance between the cells: an offset of 300 by 400 is 500 long,
  // which gives a scale of 2.
  style.scaleY = std::hypot(offset.x, offset.y) / kBoltLength;
  // atan2 measures from the right, with y pointing down, so straight down is 90 degrees. The image
  // already points that way, hence the 90 taken off: a target below needs no rotation, one to the
  // right needs -90.
  style.rotation = std::atan2(offset.y, offset.x) * 180 / base::kPi - 90;
  effects::playEffect(scope_, resources::Bolt, above_, from, style);
}

}  // namespace battle
