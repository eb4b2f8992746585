/*
 * Builds a button for one power and keeps it in step with the battle by asking battle_.powers and
 * the career for their state on every frame, so no events are needed. A tap goes to Powers::use,
 * whose answer decides between the callback for success, a message and an offer of more stock.
 * Whether the power is a magic or an item follows from itemOf: a negative number means magic. A
 * locked button stops halfway through onCreate and gets neither shade, tap handler nor updates.
 */
#include "game/battleui/PowerBox.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/forms/SimpleTipsManager.h"
#include "engine/forms/Toast.h"
#include "engine/input/DisplayUtil.h"
#include "engine/texts/Text.h"
#include "rules/profile/Ui.h"

namespace battleui {
namespace {

using battle::Powers;
using texts::Text;

// The part of the button that is visible inside its frame, above the plate with the price or the count.
constexpr base::Rect kWindow{8, 8, 59, 38};
constexpr double kLeastShade = 0.15;  // until the cooldown is over, so that nobody taps too early

const std::string& usedUpText(Powers::Power power) {
  return power == Powers::CellGenerator ? Text::TEXT_PVP_ITEM_CELL_GENERATOR_USE_LIMITED_TIPS
                                        : Text::TEXT_PVP_ITEM_CELL_TRUMPET_USE_LIMITED_TIPS;
}

// The message for a power that couldn't be used; empty if the player needs none.
const std::string& refusalText(Powers::Answer answer, Powers::Power power, bool isMagic) {
  // The function returns references, so the empty text has to outlive the call as well.
  static const std::string nothing;
  switch (answer) {
    case Powers::Answer::CoolingDown:
      return isMagic ? Text::TEXT_MAGIC_IS_COOLING_DOWN : Text::TEXT_ITEM_IS_COOLING_DOWN;
    case Powers::Answer::ManaLacking:
      return Text::TEXT_MP_NOT_ENOUGH;
    case Powers::Answer::ItemLacking:
      return Text::TEXT_ITEM_NOT_ENOUGH;
    case Powers::Answer::NoNormalCell:
      return Text::TEXT_NORMAL_CELL_MOT_FOUND;
    case Powers::Answer::NoMovesLeft:
      return Text::TEXT_CELL_MOVES_NOT_ENOUGH;
    case Powers::Answer::SummonForbidden:
      return Text::TEXT_SUMMON_FORBIDDEN;
    case Powers::Answer::SuperTimeAlready:
      return Text::TEXT_SUPER_TIME_ALREADY;
    case Powers::Answer::UsedUp:
      return usedUpText(power);
    default:
      return nothing;
  }
}

}  // namespace

const std::vector<PowerBox::Row>& PowerBox::magics() {
  // Static, because each PowerBox keeps a reference to its row and not a copy.
  static const std::vector<Row> rows = {
      {Powers::Freezer, "IconMagic_0", "magicCost0", 0, 1},
      {Powers::Catalyzer, "IconMagic_1", "magicCost1", 1, 2},
      {Powers::Antibiotic, "IconMagic_2", "magicCost2", 2, 3}};
  return rows;
}

const std::vector<PowerBox::Row>& PowerBox::items(bool versus) {
  // Both sets use the same three count fields, so they stand for alternative buttons in the same
  // places. The tooltip indices run on from 0 to 5 across the two sets, as they point into one
  // list.
  static const std::vector<Row> versusRows = {
      {Powers::CellGenerator, "IconItem_0", "itemCount0", 3, 1001},
      {Powers::CellDice, "IconItem_3", "itemCount1", 4, 0},
      {Powers::CellTrumpet, "IconItem_4", "itemCount2", 5, 0}};
  static const std::vector<Row> rows = {
      {Powers::CellGenerator, "IconItem_0", "itemCount0", 0, 1001},
      {Powers::KnockHammer, "Action_01", "itemCount1", 1, 0},
      {Powers::SuperTime, "IconItem_2", "itemCount2", 2, 1003}};
  return versus ? versusRows : rows;
}

void PowerBox::onCreate() {
  View::onCreate();
  name = row_.picture;
  button_ = base::make<platform::Container>();
  addChild(button_);
  bool magic = battle_.powers.itemOf(row_.power) < 0;
  const base::Rect& place = drawing_.at(row_.picture).box;
  button_->setPosition(place.x, place.y);
  base::Ref<platform::DisplayObject> back;
  if (row_.power == Powers::KnockHammer)
    back = hammer_ = base::make<media::BitmapMovie_Timer>(130, drawing_.atlas().movie(row_.picture));
  else
    back = base::make<media::Bitmap>(drawing_.atlas().picture(locked_ ? "iconLocked" : row_.picture));
  button_->addChild(back);
  auto edge = base::make<media::Bitmap>(drawing_.atlas().picture("iconEdge"));
  edge->setTouchable(false);
  button_->addChild(edge);
  text_ = drawing_.field(*button_, row_.field);
  showText();
  // Everything below needs an open power. The shade stays null here, so update() must not be
  // registered for a locked button.
  if (locked_) return;
  shade_ = base::make<platform::Quad>(kWindow.width, kWindow.height, 0, 0.5);
  shade_->setX(kWindow.x);
  shade_->setTouchable(false);
  shade_->setVisible(false);
  // Inserted at the index of the edge, the shade lies over the picture but under the frame.
  button_->addChildAt(shade_, button_->childIndex(edge.get()));
  bind(button_, [this] { use(); }, input::Press::Fade, "");
  const auto& tips = magic ? Text::MAGIC_TIPS_DESCRIPTION : Text::ITEM_TIPS_DESCRIPTION;
  // A power without an entry in the list of tips gets no tooltip, instead of a read past its end.
  if (row_.tooltipIndex < int(tips.size()))
    forms::SimpleTipsManager::registerDisplayObjTips(
        button_.get(), tips[std::size_t(row_.tooltipIndex)].title, tips[std::size_t(row_.tooltipIndex)].text);
  frame().add(base::handler(this, &PowerBox::update));
  // Run once now, so that the shade and the hammer are right before the first frame event.
  update();
}

base::Point PowerBox::middle() const {
  const auto& place = drawing_.at(row_.picture);
  return {place.box.x + place.box.width / 2, place.box.y + place.box.height / 2};
}

void PowerBox::showText() {
  int item = battle_.powers.itemOf(row_.power);
  int number = item < 0 ? battle_.powers.cost(row_.power) : battle_.career->itemCount(item);
  // This runs on every frame, so the text is set only when the number has changed. The start value
  // of -1 lets the first price or count through, even 0.
  if (number == shownNumber_) return;
  shownNumber_ = number;
  text_->setText((item < 0 ? "EN:" : "x") + std::to_string(number));
}

void PowerBox::animateHammer() {
  constexpr int kRestFrame = 2;
  bool aims = battle_.powers.isHoldingHammer();
  // Restarting the swing on every frame would hold it at its first picture, so nothing happens
  // while the movie already does what it should. The test of the frame lets a movie at frame 0
  // through, so that the resting picture is set even if it isn't playing.
  if (aims == hammer_->isPlaying() && hammer_->currentFrame()) return;
  if (aims) {
    hammer_->gotoAndPlay(1);
  } else {
    hammer_->gotoAndStop(kRestFrame);
  }
}

void PowerBox::update() {
  showText();
  if (hammer_) animateHammer();
  int left = battle_.powers.coolDownLeft(row_.power);
  const bool waits = battle_.powers.waitsForBoard(row_.power);
  // Waiting for the board counts as a full share, whatever the cooldown says. The divisor is at
  // least 1, so a power without a cooldown doesn't divide by zero.
  double share = waits ? 1 : left / double(std::max(battle_.powers.coolDown(row_.power), 1));
  shade_->setVisible(share > 0);
  if (share > 0) {
    // Maps a share of 0 to 1 onto 0.15 to 1. With half the cooldown left, the shade covers 0.15 +
    // 0.85 * 0.5 = 0.575 of the window.
    share = std::lerp(kLeastShade, 1, share);
    shade_->setScaleY(share);
    // Moves the top down as the shade shrinks, so that its lower edge stays at 46. At 0.575, the
    // height is 21.85 and the top is at 8 + 38 * 0.425 = 24.15.
    shade_->setY(kWindow.y + kWindow.height * (1 - share));
  }
  // The flash marks the one frame where the cooldown reaches zero. The wait for the board isn't
  // part of this flag, so its end causes no flash.
  const bool wasCoolingDown = std::exchange(isCoolingDown_, left > 0);
  if (wasCoolingDown && !isCoolingDown_) flash();
}

void PowerBox::flash() {
  auto flash = base::make<media::Bitmap>(drawing_.atlas().picture("iconFlash"));
  flash->setTouchable(false);
  button_->addChild(flash);
  input::DisplayUtil::fadeAway(flash.get(), 0.8);
}

void PowerBox::use() {
  Powers::Answer answer = battle_.powers.use(row_.power);
  // Logged before the answer is examined, since isReported decides which answers count, and not
  // just success.
  if (row_.logCode && Powers::isReported(row_.power, answer)) profile::logUsage(profile::Usage::Powers, row_.logCode);
  if (answer == Powers::Answer::Done) {
    if (used) used(*this);
    return;
  }
  const int item = battle_.powers.itemOf(row_.power);
  if (const std::string& text = refusalText(answer, row_.power, item < 0); !text.empty()) forms::toastOnce(text);
  // An item that has run out gets both the message and the offer, provided that the owner has set
  // the callback.
  if (answer == Powers::Answer::ItemLacking && offerItem) offerItem(item);
}

}  // namespace battleui
