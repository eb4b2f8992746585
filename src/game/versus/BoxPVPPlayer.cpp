/*
 * Shows one contestant in the lobby, from the search for an opponent to the result of the battle,
 * and draws the emblem between the two sides. setPlayer ends the search, fills in the data and
 * marks the side as prepared, at once or after the costume has slid in. Effects and pictures load
 * asynchronously, so their handlers check that the result is still wanted, and scopes end the work
 * that isn't. After a battle showResult loads the banner, dropResult lets it fall and
 * clearPVPBattleResultView removes it again.
 */
#include "game/versus/BoxPVPPlayer.h"

#include "engine/core/Util.h"
#include "engine/texts/Text.h"
#include "game/effects/Effects.h"
#include "game/scenes/Scenes.h"
#include "game/versus/EffectArrowUpDown.h"
#include "rules/tables/PVPLevelDataManager.h"

namespace versus {

using base::make, base::Ref;
using media::VexelUtil::put;
using platform::Tween;
namespace ease = platform::ease;
namespace prop = platform::prop;

namespace {

base::Point middleOf(const base::Rect& box) { return {box.x + box.width / 2, box.y + box.height / 2}; }

// Adds an endlessly repeated effect to the container, at this point. If `life` ends before it is loaded, nothing is
// added.
void playRepeatedly(
    const base::Life& life, resources::Effect effect, const Ref<platform::Container>& into, base::Point at) {
  effects::makeLooping(
      life, resources::DataGameEffectResource, effect, [into, at](const Ref<media::BitmapMovie_Timer>& movie) {
        // The container is kept by the handler but may have been disposed while the effect was
        // loading.
        if (movie && !into->disposed()) put(*into, movie, at);
      });
}

}  // namespace

// --- level ---

void BoxPVPLevel::onCreate() {
  View::onCreate();
  setTouchable(false);
  icon_ = make<media::Bitmap>();
  drawing_.put(*this, icon_, "levelIcon");
  drawing_.picture(*this, "WordPVPLv");
  text_ = drawing_.field(*this, "level");
  // Matches the initial level_ of -1; the first level from 0 up makes the badge visible.
  setVisible(false);
}

// The place is relative to the drawing that the badge shares with BoxPVPPlayer, which puts its
// level effects there.
base::Point BoxPVPLevel::middle() const { return middleOf(drawing_.at("levelIcon").box); }

// Levels count from 0 but are shown from 1, so level 4 reads "5". Negative levels are stored as -1
// and hide the badge.
void BoxPVPLevel::setPVPLevel(int level) {
  static constexpr base::Point kLargeIconShift{-31, -28};
  setVisible(level >= 0);
  // The new level is stored before any return, so a picture still loading for the old one is
  // recognized as outdated. Setting the same level again doesn't reload the icon.
  if (std::exchange(level_, std::max(level, -1)) == level || level < 0) return;
  text_->setText(std::to_string(level + 1));
  const auto& levels = tables::PVPLevelDataManager::PVP_STAGE_LEVEL_DATA_DICT;
  auto row = levels.find(level);
  if (row == levels.end()) return;
  auto icon = std::uint32_t(row->second.icon);
  resources::DataIconPVPLvResource.getSingleData(
      scope_, icon, [this, icon, level](const Ref<media::BitmapData>* picture) {
        // The level may have changed, or the badge may have been hidden, while the icon was
        // loading.
        if (!picture || level != level_) return;
        const base::Rect& place = drawing_.at("levelIcon").box;
        // Icons numbered from the boundary up are moved by 31 to the left and 28 upwards; the
        // others sit exactly at the drawn place.
        base::Point shift = icon < resources::ICON_SIZE_64_128_BOUNDARY ? base::Point{} : kLargeIconShift;
        icon_->setBitmapData(*picture);
        icon_->setPosition(place.x + shift.x, place.y + shift.y);
      });
}

void BoxPVPLevel::playIconPVPLevelShadowEffect(Done done) {
  constexpr double kInterval = 50, kFade = 1500, kGrowth = 2.5, kDuration = 2000;
  glow_ = make<media::TweenShadowVexel>(icon_.get(), kInterval, kFade, kGrowth);
  glow_->start({.duration = kDuration});
  // The callback depends on the delay alone and runs when the glow's duration is over.
  core::Util::callFunctionDelay(scope_, kDuration, std::move(done));
}

// --- player ---

BoxPVPPlayer::BoxPVPPlayer(const resources::Drawing& drawing, Side side, Buttons buttons)
    : drawing_(side == Left ? drawing : drawing.of("right")), side_(side), buttons_(std::move(buttons)) {}

// The order of these steps is the order of the layers: the container for the light comes before
// the badge and so lies below it, and the speech bubble is on top. effects_ is created in addShow,
// so the loop must come after that.
void BoxPVPPlayer::onCreate() {
  View::onCreate();
  name = side_ == Left ? "player" : "opponent";
  addPanel();
  addShow();
  underLevel_ = put(*this, make<platform::Container>());
  level_ = put(*this, make<BoxPVPLevel>(drawing_));
  for (const auto& layer : {effects_, underLevel_}) layer->setTouchable(false);
  addSpeechBubble();
}

void BoxPVPPlayer::addPanel() {
  auto back = (side_ == Left ? drawing_ : drawing_.of("rightBox")).picture(*this, "BoxPlayer");
  if (side_ == Right) media::VexelUtil::mirror(*back);
  // Hidden while the search effect plays in its place.
  grid_ = drawing_.picture(*this, "MatchEffectBack");
  drawing_.picture(*this, "RankInfoBack");
  addButton("Action_00", Character);
  addButton("Action_01", Scene);
  drawing_.picture(*this, "WordShiJiePaiMing");
  bind(drawing_.picture(*this, "BtnCheckRank"), buttons_.openRanking);
  name_ = drawing_.field(*this, "name", "????");
  rank_ = drawing_.field(*this, "rank", "????");
}

// Costumes are shown in a frame that clips them, so that an opponent can slide in from the side.
void BoxPVPPlayer::addShow() {
  // Added before the costume's window, so the search effect appears behind it.
  effects_ = put(*this, make<platform::Container>());
  auto window = make<platform::Container>();
  drawing_.put(*this, window, "show");
  // The clip is relative to the window itself, hence the corner at 0, 0.
  window->setClip(base::Rect{0, 0, drawing_.at("show").box.width, drawing_.at("show").box.height});
  show_ = put(*window, make<common::BoxCellShow>(side_ == Left));
  bind(show_, [this] { buttons_.openCostumes(Base); }, input::Press::Fade);
  searching_ = drawing_.in("matching").picture(*this, "WordPiPeiZhong");
  searching_->setVisible(false);
}

void BoxPVPPlayer::addSpeechBubble() {
  auto greeting = drawing_.in("greeting");
  speechBubble_ = greeting.group(*this, {"DialogCloud"});
  greeting.field(*speechBubble_, "greeting", texts::Text::TEXT_PVP_GREETING);
  if (side_ == Right) {
    const base::Rect& place = drawing_.at("cloud").box;
    speechBubble_->setPosition(place.x, place.y);
  }
  // Lets the bubble grow from its middle when playBattlePrepareDialog scales it up from 0.
  media::VexelUtil::pivotInMiddle(*speechBubble_);
  speechBubble_->setTouchable(false);
  speechBubble_->setVisible(false);
}

void BoxPVPPlayer::addButton(const char* frames, Tab tab) {
  auto button = make<media::BitmapMovie_Timer>(40, drawing_.atlas().movie(frames));
  drawing_.put(*this, button, frames);
  button->gotoAndStop(1);
  if (side_ == Right) return button->setTouchable(false);  // the opponent's costumes can't be changed
  bind(button, [this, tab] { buttons_.openCostumes(tab); }, input::Press::Frame);
}

void BoxPVPPlayer::setPlayer(const Contestant& player, bool slidesIn) {
  constexpr double kSlideDistance = 300;
  // An empty userID is never treated as already shown, so its data is always filled in.
  if (!userID_.empty() && userID_ == player.userID) return;
  clearPlayerData();  // another opponent may still be shown
  userID_ = player.userID;
  name_->setText(player.nickName);
  setRank(player.rank);
  setPVPLevel(player.level);
  show_->setCostume({.scene = player.sceneShow, .character = player.characterShow});
  stopMatchingView();
  if (!slidesIn) {
    isPrepared_ = true;
    return;
  }
  // Starts 300 to the right of its place, is clipped by the window, and bounces to x 0 within 1.5
  // seconds. Only then does the side count as prepared.
  show_->setX(kSlideDistance);
  Tween::to(
      show_.get(), 1.5, {{prop::x, 0}}, ease::bounceOut, {.life = scope_, .completed = [this] { isPrepared_ = true; }});
}

void BoxPVPPlayer::clearPlayerData() {
  // Has to come before the flag is cleared, because the end of the slide sets isPrepared_ to true.
  Tween::completeAll(show_.get());
  isPrepared_ = false;
  userID_ = "";
  name_->setText("????");
  setRank(0);
  setPVPLevel(-1);
  show_->setCostume({});
}

void BoxPVPPlayer::setRank(int rank) { rank_->setText(rank > 0 ? std::to_string(rank) : "????"); }

void BoxPVPPlayer::startMatchingView() {
  // Restarting the scope drops an earlier search effect that is still loading.
  searchScope_.restart();
  searching_->setVisible(true);
  effects::makeLooping(
      searchScope_, resources::DataGameEffectResource, resources::Search,
      [this](const Ref<media::BitmapMovie_Timer>& movie) {
        if (!movie || effects_->disposed()) return;
        // The grid stays until the effect is there, so the panel isn't bare during loading or if
        // loading fails.
        grid_->setVisible(false);
        put(*effects_, movie, middleOf(drawing_.at("show").box));
      });
}

void BoxPVPPlayer::stopMatchingView() {
  // The scope ends first, so that no late effect is added after the container has been emptied.
  // Calling this without a running search is harmless, and setPlayer relies on that.
  searchScope_.end();
  effects_->removeChildren(true);
  searching_->setVisible(false);
  grid_->setVisible(true);
}

// Only the callback is timed: the bubble stays open until hideDialog is called.
void BoxPVPPlayer::playBattlePrepareDialog(Done done) {
  constexpr double kGreetingTime = 2500;  // ms
  show_->toFun();
  speechBubble_->setVisible(true);
  speechBubble_->setScale(0);
  Tween::to(speechBubble_.get(), 0.5, {{prop::scale, 1}}, ease::bounceOut, {.life = scope_, .replaceAll = true});
  core::Util::callFunctionDelay(scope_, kGreetingTime, std::move(done));
}

// --- after a battle ---

void BoxPVPPlayer::showResult(Verdict verdict) {
  constexpr std::uint32_t kBannerImages[] = {5, 6, 7};  // images of the results, in the order of `Verdict`
  constexpr double kArrowX[] = {155, 105}, kUpY = 264, kDownY = 270;
  if (verdict == Verdict::Won) {
    show_->toCheer();
  } else {
    // A draw also gets the defeated pose, but no arrow.
    show_->toDefeat();
  }
  if (verdict != Verdict::Drawn) {
    const base::Rect& box = drawing_.at(side_ == Left ? "BoxPlayer" : "rightBox").box;
    const bool isUp = verdict == Verdict::Won;
    // On the left a win puts the arrow at box.x + 155 and box.y + 264, a defeat at box.y + 270.
    arrow_ = put(*this, make<EffectArrowUpDown>(isUp), {box.x + kArrowX[side_], box.y + (isUp ? kUpY : kDownY)});
  }
  resources::DataIconSpecialResource.getSingleData(
      scope_, kBannerImages[int(verdict)], [this](const std::vector<Ref<media::BitmapData>>* pictures) {
        // An existing banner is kept, so two loads can't leave two of them.
        if (!pictures || pictures->empty() || banner_) return;
        banner_ = make<media::Bitmap>(pictures->front());
        addBanner();
      });
}

// The lower edge of the banner overlaps the upper part of the character.
void BoxPVPPlayer::addBanner() {
  constexpr double kScale = 0.25, kLowerEdge = 63;
  const base::Rect& show = drawing_.at("show").box;
  banner_->setScale(kScale);
  banner_->setTouchable(false);
  // The scale is set before this, since width and height are measured here. The lower edge lands
  // at show.y + 63 whatever the banner's height.
  put(*this, banner_, {show.x + (show.width - banner_->width()) / 2, show.y + kLowerEdge - banner_->height()});
  banner_->setVisible(false);
  // If the lobby is already visible, the banner falls now; otherwise it waits, hidden, for
  // dropResult.
  if (scenes::isInHudMenu()) dropResult();
}

void BoxPVPPlayer::dropResult() {
  constexpr double kDropHeight = 100;
  // Visibility tells whether the banner has already fallen, so repeated calls don't restart it.
  if (!banner_ || banner_->visible()) return;
  banner_->setVisible(true);
  // With `from`, the given y is the start: a banner placed at y 80 falls from -20 to 80.
  Tween::to(
      banner_.get(), 1.2, {{prop::y, banner_->y() - kDropHeight}}, ease::bounceOut, {.life = scope_, .from = true});
}

void BoxPVPPlayer::clearPVPBattleResultView() {
  for (const Ref<platform::DisplayObject>& mark :
       {Ref<platform::DisplayObject>(banner_), Ref<platform::DisplayObject>(arrow_)})
    if (mark) mark->removeFromParent(true);
  // Without this reset, the next result's picture would be rejected in showResult.
  banner_ = nullptr;
  arrow_ = nullptr;
  show_->toIdle();
}

// The old level stays until the light above it has faded.
void BoxPVPPlayer::playLevelUp(int level, Done done) {
  playRepeatedly(scope_, resources::LevelUpBelow, underLevel_, level_->middle());
  effects::playEffect(scope_, resources::LevelUpAbove, Ref<platform::Container>(this), level_->middle(), {}, [=, this] {
    setPVPLevel(level);
    // `done` is passed on, so it runs after the badge's glow and not when the light ends.
    level_->playIconPVPLevelShadowEffect(done);
  });
}

// --- emblem ---

void BoxVSEffect::onCreate() {
  View::onCreate();
  setTouchable(false);
  // Added before the emblem, so the flames stay behind it although they load later.
  auto flames = put(*this, make<platform::Container>());
  drawing_.picture(*this, "IconVS");
  playRepeatedly(scope_, resources::Flame, flames, middleOf(drawing_.at("flame").box));
}

void BoxVSEffect::playEffectElectro(Done done) {
  effects::playEffect(
      scope_, resources::Electricity, Ref<platform::Container>(this), middleOf(drawing_.at("IconVS").box), {},
      std::move(done));
}

}  // namespace versus
