/*
 * Offers and runs the monthly calendar of awards. `offer` loads the player's month and queues the
 * form, which then fills its boxes and gift buttons once from the award tables. What is claimed,
 * open or still locked is stored in `month_`, not in the form. A claim therefore goes to `month_`,
 * and `refresh` then redraws all boxes and gifts from it. Closing the form first passes each gift
 * to `month_` once more.
 */
#include "game/rewards/FormSignIn.h"

#include <fmt/format.h>

#include "engine/config/ConfigDynamic.h"
#include "engine/core/FuncOrderManager.h"
#include "engine/forms/SimpleTipsManager.h"
#include "engine/forms/Toast.h"
#include "engine/media/FontManager.h"
#include "engine/texts/Text.h"
#include "rules/online/Client.h"
#include "rules/profile/Calendar.h"
#include "rules/profile/Player.h"
#include "rules/profile/Session.h"
#include "rules/rewards/Grant.h"

namespace rewards {

using media::VexelUtil::tint;
using tables::SignInAwardData, tables::SignInAwardDataManager;
using texts::Text;

namespace {

constexpr int kBoxes = 31;
constexpr std::uint32_t kFullColor = 0xFFFFFF, kFutureColor = 0xDBD2E4, kLockedColor = 0x555555;
// The order matters: the gift with index 1 to 3 uses the entry at index - 1.
constexpr const char* kGifts[] = {"btnGetGift7", "btnGetGift15", "btnGetGift30"};
profile::PerPlayer<std::string> dateOfOffer{{}};  // the last date on which the calendar was offered

// The numbers of the images "awardIcon…" for items. The item `firstItem` has the image number `first`, and the items
// after it, up to `lastItem`, have the following numbers.
struct Pictures {
  int firstItem, lastItem, first;
};
// Both ends of a range are included. Item 11 falls into the row {10, 12, 12} and gets the image 12
// + 11 - 10 = 13. Item 50 is in no row and gives -1.
constexpr Pictures kItems[] = {{0, 8, 3}, {9, 9, 2}, {10, 12, 12}, {100, 102, 15}, {1000, 1004, 19}};
int pictureOf(int item) {
  for (const Pictures& row : kItems)
    if (item >= row.firstItem && item <= row.lastItem) return row.first + item - row.firstItem;
  return -1;
}

// The image number and the count of the first thing that the award includes.
std::pair<int, int> firstPartOf(const SignInAwardData& award) {
  // These are image numbers too, so they can be returned as they are. The order of the list below
  // decides what the box shows: an award with both gold and energy shows its gold. Items come
  // last, and only the first of them counts.
  constexpr int kGold = 0, kDiamonds = 1, kEnergy = 2, kGifts = 18;
  for (auto [picture, count] :
       {std::pair(kGold, award.awardsCP),
        {kDiamonds, award.awardsElixir},
        {kEnergy, award.awardsEnergy},
        {kGifts, award.awardsGifts}})
    if (count > 0) return {picture, count};
  if (award.awardsItems.empty()) return {-1, 0};
  return {pictureOf(award.awardsItems[0].ID), award.awardsItems[0].count};
}

}  // namespace

void FormSignIn::offer() {
  // This is checked twice, before the request and when the answer arrives, because the date or the
  // player may change in between.
  auto isDue = [] { return profile::Player::isOnlineUser() && *dateOfOffer != profile::Calendar::dateText(); };
  if (!config::ConfigDynamic::DISPLAY_FORM_SIGN_IN || !SignInAwardDataManager::isLoaded || !isDue() ||
      !online::Client::getInstance().isLogin())
    return;
  // The weak reference detects that the player has been removed while the month was loading.
  auto loaded = [=, player = base::Weak(profile::Player::getInstance())](const base::Ref<SignInMonth>& month) {
    if (!player || !month || !isDue()) return;  // another request may have been faster
    *dateOfOffer = profile::Calendar::dateText();
    // The date is stored even if today's award is already claimed, so no further request follows
    // on that date. If the month couldn't be loaded, the date stays unset, and the next call of
    // `offer` tries again. `next` becomes the form's closing callback.
    if (!month->isTodaySigned()) core::FuncOrderManager::push([month](auto next) { show(month, next); });
  };
  SignInMonth::load(base::Scope::program(), loaded);
}

void FormSignIn::show(base::Ref<SignInMonth> month, std::function<void()> closed) {
  if (auto form = create(std::move(month), std::move(closed))) form->load();
}

FormSignIn::FormSignIn(base::Ref<SignInMonth> month, std::function<void()> closed)
    : Single("gemui_vexel/formsignin/formSignIn.atf", {.onClosed = std::move(closed)}), month_(std::move(month)) {
  name = "FormSignIn";
}

void FormSignIn::initForm() {
  for (int day = 1; day <= kBoxes; ++day) {
    addAward(day);
    // All boxes share one action without a day. This works because `showDay` lets only the next
    // box receive touches.
    bind(base::Ref(box(day)), [this] { signIn(); }, input::Press::Fade);
  }
  for (int index = 1; index <= int(std::size(kGifts)); ++index) addGift(index);
  bind(base::Ref(child("btnQuit")), [this] { back(); });
  refresh();
}

platform::Container* FormSignIn::box(int day) const {
  // Days count from 1 but the names from 0, so day 31 is "dataBox30".
  return static_cast<platform::Container*>(child("dataBox" + std::to_string(day - 1)));
}

void FormSignIn::addAward(int day) {
  auto award = SignInAwardDataManager::SIGN_IN_EVERY_DAY_AWARD_DICT.find(day);
  // A day without an award, or without a picture for it, keeps its plain box.
  if (award == SignInAwardDataManager::SIGN_IN_EVERY_DAY_AWARD_DICT.end()) return;
  auto [number, count] = firstPartOf(award->second);
  auto picture = getBitmapDataFromResource("awardIcon" + std::to_string(number));
  if (!picture) return;
  const auto* back = box(day)->childByName("iconBtnBox");
  constexpr double kTop = 28, kTextTop = 56, kTextHeight = 26, kTextSize = 30, kEdge = 7;
  auto icon = base::make<media::Bitmap>(picture);
  // The icon goes directly above the background, so whatever already lies above that, stays above
  // the icon.
  box(day)->addChildAt(icon, box(day)->childIndex(back) + 1);
  // Centers the icon horizontally: on a background at x = 10 with a width of 100, an icon 60 wide
  // is placed at 30.
  icon->setPosition(back->x() + (back->width() - icon->width()) / 2, back->y() + kTop);
  if (count <= 1) return;
  // The field starts at the background's left edge and is narrower by `kEdge`, so the text,
  // aligned to the right, ends 7 before the right edge.
  auto text = base::make<platform::TextField>(
      back->width() - kEdge, kTextHeight, "x" + std::to_string(count), media::FontManager::BITMAP_FONT_BASIC_TXT,
      kTextSize, kFullColor);
  text->setAlign(platform::Align::Right);
  media::VexelUtil::put(*box(day), text, {back->x(), back->y() + kTextTop});
}

void FormSignIn::addGift(int index) {
  const auto& gifts = SignInAwardDataManager::SIGN_IN_GET_AWARD_DICT;
  // If the table has fewer gifts than there are buttons, the remaining buttons get neither an
  // action nor a tip.
  if (index > int(gifts.size())) return;
  const SignInAwardData& gift = gifts[std::size_t(index - 1)];
  base::Ref button(child(kGifts[index - 1]));
  bind(button, [this, index] { takeGift(index); });
  forms::SimpleTipsManager::registerDisplayObjTips(
      button.get(), fmt::format("{} {} {}", month_->daysFor(index), Text::TEXT_WORD_DAY, Text::TEXT_GIFT_NAME),
      textOf(gift));
}

void FormSignIn::refresh() {
  for (int day = 1; day <= kBoxes; ++day) showDay(day);
  for (int index = 1; index <= int(std::size(kGifts)); ++index) showGift(index);
}

// The boxes count the awards that the player has claimed in this month, not the dates. So the next box is open today,
// unless today's award has been claimed already.
void FormSignIn::showDay(int day) {
  platform::Container& view = *box(day);
  // With a total of 4 and today's award unclaimed, boxes 1 to 4 are ticked, box 5 is open, and box
  // 6 has the color of future days. With a total of 5 and today's award claimed, boxes 1 to 5 are
  // ticked and none is open.
  bool isSigned = day <= month_->total(), isNext = day == month_->total() + 1 && !month_->isTodaySigned();
  // In a month of 30 days, box 31 is hidden.
  view.setVisible(day <= month_->length());
  view.setTouchable(isNext);
  view.childByName("iconTick")->setVisible(isSigned);
  view.childByName("noTick")->setVisible(isNext);
  tint(view, isSigned || isNext ? kFullColor : kFutureColor);
}

void FormSignIn::showGift(int index) {
  std::string name = kGifts[index - 1];
  child(name + "/iconTick")->setVisible(month_->gift(index) == SignInMonth::Taken);
  // A gift that can be claimed now differs from a taken one only by the missing tick.
  tint(*child(name + "/gift"), month_->gift(index) == SignInMonth::Early ? kLockedColor : kFullColor);
}

void FormSignIn::signIn() {
  // Redraws whatever the result is, since the boxes depend on `month_` alone.
  month_->signIn(scope_, [this](bool) { refresh(); });
}

// Gifts that are taken or still too early end with a message, before anything is requested.
void FormSignIn::takeGift(int index) {
  // The names of these two texts are swapped.
  if (month_->gift(index) == SignInMonth::Taken) return forms::toast(Text::TEXT_SIGN_IN_AWARD_NOT_ALLOW);
  if (month_->gift(index) == SignInMonth::Early)
    return forms::toast(texts::fill(Text::TEXT_SIGN_IN_AWARD_ALREADY_GETED, {{"[%count%]", month_->daysFor(index)}}));
  month_->takeGift(index, scope_, [this](bool) { refresh(); });
}

void FormSignIn::back() {
  // The form doesn't look at the state of the gifts here, but leaves that decision to `month_`.
  for (int index = 1; index <= int(std::size(kGifts)); ++index) month_->giveRemainingGift(index);
  close();
}

}  // namespace rewards
