/*
 * Shows the costumes of one kind in a grid of six boxes that are reused for each page. A tab leads
 * to showType, which loads the list for its kind and starts at page 0, while the arrows lead
 * straight to showPage. Pages count from 0 in the code and from 1 on the screen.
 */
#include "game/shop/PageCellShow.h"

#include <fmt/format.h>

#include "engine/resources/ScreenAtlases.h"
#include "rules/profile/Codes.h"

namespace shop {
namespace {

using profile::ItemConst;

struct Tab {
  const char* picture;
  int kind;
};
constexpr Tab kTabs[] = {
    {"btnRole", ItemConst::ITEM_SUBTYPE_CELL_SHOW_CHARACTER},
    {"btnScene", ItemConst::ITEM_SUBTYPE_CELL_SHOW_SCENE},
    {"btnBase", ItemConst::ITEM_SUBTYPE_CELL_SHOW_FLOWER}};
constexpr int kOnSale = 2;

}  // namespace

PageCellShow::PageCellShow(std::function<void()> close)
    : close_(std::move(close)), drawing_([] {
        resources::Drawing drawing(resources::FormShowPurchaseResourceManager, "FormShowPurchase");
        return drawing.in("catalogue");
      }()) {}

void PageCellShow::onCreate() {
  View::onCreate();
  for (const char* picture : {"bgTitle", "iconCrack1"}) drawing_.picture(*this, picture);
  drawing_.picture(*this, "cellShowBg");
  drawing_.picture(*this, "formTitle1");
  bind(drawing_.picture(*this, "btnClose"), close_, input::Press::Fade);
  // Three boxes make a row: box 4 is in column 1 of row 1, at x = 171 + 308 = 479 and y = 274 +
  // 222 = 496.
  for (int i = 0; i < int(showBoxes_.size()); ++i)
    showBoxes_[std::size_t(i)] = media::VexelUtil::put(
        *this, base::make<common::BoxCellShowForSale>(), {171. + i % 3 * 308, 274. + i / 3 * 222});
  drawing_.picture(*this, "bgPageNum");
  pageText_ = drawing_.field(*this, "page");
  // Neither arrow checks the range, as showPage ignores page -1 and pages past the last.
  bind(drawing_.picture(*this, "btnPre"), [this] { showPage(curPage_ - 1); });
  auto next = drawing_.of("btnNext").picture(*this, "btnPre");
  next->name = "btnNext";
  media::VexelUtil::mirror(*next);
  bind(next, [this] { showPage(curPage_ + 1); });
  for (std::size_t i = 0; i < std::size(kTabs); ++i) {
    tabs_.push_back(drawing_.picture(*this, kTabs[i].picture));
    bind(tabs_.back(), [this, i] { showType(i); });
  }
  showType(0);
}

void PageCellShow::showType(std::size_t type) {
  for (std::size_t i = 0; i < tabs_.size(); ++i) media::VexelUtil::setLit(*tabs_[i], i == type);
  itemShowDatas_ =
      tables::ItemPropertyManager::getSpecifiedTypeItems(ItemConst::ITEM_TYPE_CELL_SHOW, kTabs[type].kind, -1, kOnSale);
  showPage(0);
}

void PageCellShow::showPage(int page) {
  // The last page counts from 0: 13 costumes give 12 / 6 = 2, so three pages, and 12 costumes give
  // 11 / 6 = 1. An empty list still has page 0, shown as 1/1.
  int count = int(itemShowDatas_.size()), size = int(showBoxes_.size()), last = std::max(count - 1, 0) / size;
  if (page < 0 || page > last) return;
  curPage_ = page;
  for (int i = 0; i < size; ++i) {
    // On page 2 of 13 costumes, box 0 gets costume 12, and the other five get nullopt in place of
    // what they showed before.
    std::size_t at = std::size_t(page * size + i);
    showBoxes_[std::size_t(i)]->setItemShowData(
        at < itemShowDatas_.size() ? std::optional(itemShowDatas_[at]) : std::nullopt);
  }
  pageText_->setText(fmt::format("{}/{}", page + 1, last + 1));
}

}  // namespace shop
