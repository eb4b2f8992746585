#include "game/social/FormGifts.h"

#include "engine/core/GlobalEventManager.h"
#include "game/common/MenuPage.h"

namespace social {

using platform::kStageWidth, platform::kStageArea;

using core::GlobalEventManager;
using forms::DragStrip, forms::PageIndex;

void FormGifts::getInstance(Wish wish) {
  if (auto* open = getExistInstance()) return open->waiting_.push_back(std::move(wish.closed));
  show(std::move(wish));
}

void FormGifts::build() {
  GlobalEventManager::dispatchEvent(common::EVENT_HUD_RES_BTNS_STATUS, common::Counter::Hearts);
  GlobalEventManager::dispatchEvent(PageIndex::EVENT_VISIBLE_PAGE_INDEX_ARROW, false);
  drawing_.state = "ask";
  strip_ = base::make<DragStrip>(
      kStageArea, DragStrip::Options{
                      .pull = 150,
                      .after = 100,
                      .step = kStageWidth,
                      .turn = 150,
                      .clip = false,
                      .moved = [this] { showPages(); },
                      .rested =
                          [this] {
                            if (arrows_) arrows_->setDotSelect(strip_->index());
                          }});
  addChild(strip_);
  if (hasFriends()) strip_->setEnd(kStageWidth);
  strip_->setOffset(hasFriends() && wish_.page == 1 ? kStageWidth : 0);
}

// Creates each page when it first comes into view.
void FormGifts::showPages() {
  auto close = [this] { this->close(); };
  double seen = strip_->offset() / kStageWidth;
  if (!pages_[0] && seen < 1) pages_[0] = base::make<PageSNSAskForGift>(drawing_, wish_.network, close);
  if (!pages_[1] && seen > 0 && hasFriends())
    pages_[1] = base::make<PageSNSHelpFriends>(drawing_, wish_.network, close, std::exchange(wish_.requests, {}));
  for (int i : {0, 1})
    if (pages_[i] && !pages_[i]->parent()) media::VexelUtil::put(strip_->content(), pages_[i], {kStageWidth * i, 0});
}

void FormGifts::landed() {
  if (hasFriends()) {
    arrows_ = base::make<PageIndex>(
        2, PageIndex::Arrows{
               .previous = [this] { turnTo(0); },
               .next = [this] { turnTo(1); },
               .container = base::Weak<platform::Container>(this),
               .pages = strip_,
               .left = {140, 250},
               .right = {810, 250}});
    arrows_->setDotSelect(strip_->index());
  }
}

void FormGifts::turnTo(int page) { strip_->slideTo(kStageWidth * page, 0.5, platform::ease::backOut); }

void FormGifts::ended() {
  if (arrows_) arrows_->dispose();
  GlobalEventManager::dispatchEvent(common::EVENT_HUD_RES_BTNS_STATUS, {});
  GlobalEventManager::dispatchEvent(PageIndex::EVENT_VISIBLE_PAGE_INDEX_ARROW, true);
  Window::ended();
  waiting_.insert(waiting_.begin(), std::move(wish_.closed));
  for (auto& closed : std::exchange(waiting_, {}))
    if (closed) closed();
}

}  // namespace social
