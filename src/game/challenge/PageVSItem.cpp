/*
 * Builds the grid of item boxes and keeps the stars, the tip and the total price in step with what
 * is chosen. The selection itself lives in ChallengeManager: boxes and page keep no copy and ask
 * for it again each time they draw or count. A tap runs through handleTap(), which changes the
 * manager's state, then lets the box show it, and at last refreshes the page. The stars, text
 * fields and boxes have to exist before the first showTip() and refresh(), as both go through
 * them.
 */
#include "game/challenge/PageVSItem.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/forms/Toast.h"
#include "engine/resources/ScreenAtlases.h"
#include "engine/texts/Text.h"
#include "rules/challenge/ChallengeManager.h"
#include "rules/profile/Challenge.h"
#include "rules/profile/Codes.h"
#include "rules/profile/Items.h"
#include "rules/profile/Statistics.h"
#include "rules/tables/ItemPropertyManager.h"

namespace challenge {

using profile::ItemConst, profile::Items, profile::Statistics;
using texts::Text;

namespace {

constexpr double kColumnWidth = 200, kRowHeight = 140;  // distances from one box to the next
constexpr int kColumns = 3;
constexpr double kLockedAlpha = 0.5;

// The drawing has six boxes, but each part in only one of them. Returns the index of the box with this part.
int boxWithPart(std::string_view part) {
  constexpr std::pair<std::string_view, int> kParts[] = {{"ImageBackYellow", 1},    {"ImageSelectStarLight", 1},
                                                         {"ImageItemCountBack", 1}, {"count", 1},
                                                         {"IconPriceCpSmall", 3},   {"cost", 3},
                                                         {"ImageLock", 4},          {"need", 4},
                                                         {"ImageBackPurple", 5},    {"IconPriceElixirSmall", 5}};
  for (auto [name, box] : kParts)
    if (name == part) return box;
  // A part that isn't listed, such as "name" or "ImageBackBlue", counts as drawn in box 0. If it
  // is drawn elsewhere, it has to be added to the table, or it lands in the wrong cell.
  return 0;
}

}  // namespace

// --- a box ---

int VSItemBox::itemID() const {
  return boxIndex_ < kMerchant ? ItemConst::INFINITE_CHALLENGE_ITEMS_NORMAL[boxIndex_] : -1;
}
bool VSItemBox::isLocked() const {
  // An item opens as soon as the player's level equals the table's value. The index is tested
  // first because the table is read for item boxes only, not for the merchant's.
  return boxIndex_ < kMerchant &&
         ItemConst::INFINITE_CHALLENGE_ITEMS_NORMAL_LEVEL[boxIndex_] > profile::Challenge::getVSChallengeLevel();
}
// A locked item doesn't count as selected even if the manager has it marked, so it can't reach the
// total or the lists.
bool VSItemBox::isSelected() const { return !isLocked() && ChallengeManager::isChallengeItemSelected(itemID()); }
bool VSItemBox::isFree() const { return Statistics::getItemUsedStatis(itemID()) <= 0; }
int VSItemBox::itemPrice() const {
  // The merchant comes first, so that no statistics or stocks are looked up for the item ID -1.
  bool costsNothing = boxIndex_ == kMerchant || isFree() || Items::getItemCount(itemID()) > 0;
  return costsNothing ? 0 : ItemConst::INFINITE_CHALLENGE_ITEMS_NORMAL_PRICE[boxIndex_];
}

// Shifts a part by the distance between its drawn cell and this box's cell, so call it once per
// part. "ImageLock" is drawn in box 4 (column 1, row 1); for box 2 (column 2, row 0) it moves by
// +200 and -140.
void VSItemBox::moveToBox(platform::DisplayObject& part, const char* name) const {
  int from = boxWithPart(name);
  part.setPosition(
      part.x() + (boxIndex_ % kColumns - from % kColumns) * kColumnWidth,
      part.y() + (boxIndex_ / kColumns - from / kColumns) * kRowHeight);
}
base::Ref<media::Bitmap> VSItemBox::picture(const char* part) {
  auto object = drawing_.picture(*this, part);
  moveToBox(*object, part);
  return object;
}
base::Ref<platform::TextField> VSItemBox::field(const char* part, const std::string& text) {
  auto object = drawing_.field(*this, part, text);
  moveToBox(*object, part);
  return object;
}

void VSItemBox::onCreate() {
  View::onCreate();
  name = fmt::format("item{}", boxIndex_);
  std::string icon = fmt::format("IconVSItem_{}", boxIndex_);
  if (boxIndex_ == kMerchant) {
    picture("ImageBackPurple");
    // The name already contains the box index, so the icon stays where it is drawn. picture()
    // would take it for a part of box 0 and shift it.
    drawing_.picture(*this, icon);
    return addMerchant();
  }
  picture("ImageBackBlue");
  chosen_[0] = picture("ImageBackYellow");
  drawing_.picture(*this, icon);
  const auto* item = tables::propertyOf(itemID());
  auto title = field("name", item ? item->name : "");
  if (isLocked()) {
    title->setAlpha(kLockedAlpha);
    picture("ImageLock");
    // Levels count from 0 in the table and from 1 on the screen: 2 is shown as "LV 3".
    field("need", fmt::format("LV {}", ItemConst::INFINITE_CHALLENGE_ITEMS_NORMAL_LEVEL[boxIndex_] + 1));
    // The page binds a tap to locked boxes too, and handleTap() doesn't check the lock, so the tap
    // has to be stopped here.
    setTouchable(false);
  } else {
    picture("ImageSelectStarDark");
    chosen_[1] = picture("ImageSelectStarLight");
    if (isFree()) picture("IconNew");
    if (int count = Items::getItemCount(itemID()); count > 0) {
      picture("ImageItemCountBack");
      field("count", std::to_string(count));
    }
  }
  addPrice();
  showSelection();
}

void VSItemBox::addMerchant() {
  field("name", Text::TEXT_INFINITE_CHALLENGE_MYSTERY_MERCHANT);
  picture("IconPriceElixirSmall");
  field("cost", "????");
}

void VSItemBox::addPrice() {
  if (!isLocked() && itemPrice() == 0) {
    field("price", Text::TEXT_VS_CHALLENGE_ITEM_NEW_FREE);
    return;
  }
  auto coin = picture("IconPriceCpSmall");
  // Takes the price from the table because itemPrice() gives 0 for a locked item that was never
  // used.
  auto cost = field("cost", std::to_string(ItemConst::INFINITE_CHALLENGE_ITEMS_NORMAL_PRICE[boxIndex_]));
  if (isLocked()) {
    coin->setAlpha(kLockedAlpha);
    cost->setAlpha(kLockedAlpha);
  }
}

void VSItemBox::showSelection() {
  // Both entries are null in the merchant's box, and the star is null in a locked one.
  for (const auto& part : chosen_)
    if (part) part->setVisible(isSelected());
}

// --- the page ---

PageVSItem::PageVSItem(std::function<void()> start, std::function<void()> back)
    : drawing_(resources::FormVSItemResourceManager, "FormVSItem"), start_(std::move(start)), back_(std::move(back)) {}

void PageVSItem::onCreate() {
  constexpr double kStarGap = 35;
  View::onCreate();
  name = "FormVSItem";
  for (const char* part :
       {"ImageFormBack", "WordSelectItem", "IconMoonDark", "ImageItemSelectStatusBack", "ImageItemStatusDivide",
        "WordCostTotal", "IconPriceCpBig"})
    drawing_.picture(*this, part);
  double first = drawing_.at("IconStarLight").box.x;
  for (std::size_t i = 0; i < ChallengeManager::ITEM_SELECT_COUNT_MAX; ++i) {
    // The dark star stays as an empty slot, and refresh() shows or hides the bright one on top of
    // the same place. The third pair stands 70 to the right of the first.
    drawing_.picture(*this, "IconStarDark")->setX(first + kStarGap * double(i));
    stars_.push_back(drawing_.picture(*this, "IconStarLight"));
    stars_.back()->setX(first + kStarGap * double(i));
  }
  tipIcon_ = drawing_.picture(*this, "IconTips");
  tips_ = drawing_.field(*this, "tips");
  total_ = drawing_.field(*this, "total");
  bind(drawing_.picture(*this, "BtnReturn"), back_);
  bind(drawing_.group(*this, {"BtnStartGame", "WordStartGame"}), start_);
  for (int i = 0; i <= VSItemBox::kMerchant; ++i) {
    auto box = media::VexelUtil::put(*this, base::make<VSItemBox>(drawing_, i));
    boxes_.push_back(box);
    // The handler gets a plain pointer, so it adds no reference to the box it is bound to; boxes_
    // holds the box for the page.
    bind(box, [this, box = box.get()] { handleTap(*box); }, input::Press::Fade);
  }
  showTip("");
  refresh();
}

void PageVSItem::showTip(std::string description) {
  // The merchant's box never counts as locked, so the default tip goes away once the items in all
  // other boxes are open.
  bool hasLockedItems = std::ranges::any_of(boxes_, [](const auto& box) { return box->isLocked(); });
  if (description.empty() && hasLockedItems) description = Text::TEXT_INFINITE_CHALLENGE_ITEMS_DEFAULT_TIPS;
  tips_->setText(description);
  tipIcon_->setVisible(!description.empty());
}

void PageVSItem::handleTap(VSItemBox& box) {
  if (box.itemID() < 0) {
    forms::toast(Text::TEXT_COMING_SOON);
    return;
  }
  bool select = !box.isSelected();
  // The limit stops only a new selection; with all places taken, a tap on a chosen box still frees
  // one.
  if (select && statisChallengeItemsUsed().size() >= ChallengeManager::ITEM_SELECT_COUNT_MAX) return;
  ChallengeManager::setChallengeItemSelected(box.itemID(), select);
  // Has to follow the change in the manager, from which the box reads its state.
  box.showSelection();
  const auto* item = tables::propertyOf(box.itemID());
  showTip(select && item ? item->description : "");
  refresh();
}

void PageVSItem::refresh() {
  std::size_t count = statisChallengeItemsUsed().size();
  for (std::size_t i = 0; i < stars_.size(); ++i) stars_[i]->setVisible(i < count);
  total_->setText(std::to_string(calculateTotalCPUsed()));
}

int PageVSItem::calculateTotalCPUsed() const {
  int total = 0;
  // Items that are owned or used for the first time add 0. With one item at 300 and an owned one
  // at 200, the total is 300.
  for (const auto& box : boxes_) total += box->isSelected() ? box->itemPrice() : 0;
  return total;
}

template <class Test>
std::vector<int> PageVSItem::selected(Test test) const {
  std::vector<int> items;
  // The result follows the order of the boxes, not the order of the taps.
  for (const auto& box : boxes_)
    if (box->isSelected() && test(*box)) items.push_back(box->itemID());
  return items;
}
std::vector<int> PageVSItem::statisChallengeItemsUsed() const {
  return selected([](const VSItemBox&) { return true; });
}
std::vector<int> PageVSItem::statisChallengeItemsSelectedOwn() const {
  // The first use is free and doesn't draw on the stock, so an item never used before is left out
  // even if the player owns some.
  return selected([](const VSItemBox& box) { return !box.isFree() && Items::getItemCount(box.itemID()) > 0; });
}

base::Point PageVSItem::startButton() const {
  const base::Rect& button = drawing_.at("BtnStartGame").box;
  // Half the height serves for both directions, which gives the middle of the rounded left end: a
  // button at (100, 300) that is 60 high yields (130, 330), whatever its width.
  return {button.x + button.height / 2, button.y + button.height / 2};
}

}  // namespace challenge
