/*
 * Places two pages side by side on a strip, the player's own gifts at offset 0 and the friends'
 * gifts at `kStageWidth`. While the strip moves, `showPages` creates the pages that come into
 * view; when it rests, `handleRest` loads the second page and updates the dots. The second page
 * and the arrows exist only if `hasFriends()` is true.
 */
#include "game/social/FormGifts.h"

#include "engine/core/GlobalEventManager.h"
#include "game/common/MenuPage.h"

namespace social {

using platform::kStageWidth, platform::kStageArea;

using core::GlobalEventManager;
using forms::DragStrip, forms::PageIndex;
using media::VexelUtil::put;

void FormGifts::getInstance(Request request) {
  // Only `closed` is taken from a request that comes while the form is open; its network, page and
  // loaded requests are dropped.
  if (auto* open = getExistInstance()) return open->closedCallbacks_.push_back(std::move(request.closed));
  show(std::move(request));
}

void FormGifts::build() {
  GlobalEventManager::dispatchEvent(common::EVENT_HUD_RES_BTNS_STATUS, common::Counter::Hearts);
  GlobalEventManager::dispatchEvent(PageIndex::EVENT_VISIBLE_PAGE_INDEX_ARROW, false);
  drawing_.state = "ask";
  strip_ = base::make<DragStrip>(
      kStageArea, DragStrip::Options{
                      .overscroll = 150,
                      .startDistance = 100,
                      .step = kStageWidth,
                      .turn = forms::onePageBeyond(50),
                      .returnSeconds = 0.4,
                      .clip = false,
                      .moved = [this] { showPages(); },
                      .rested = [this] { handleRest(); }});
  addChild(strip_);
  if (hasFriends()) strip_->setMaxOffset(kStageWidth);
  strip_->setOffset(hasFriends() && request_.page == 1 ? kStageWidth : 0);
  // Needed for a form that opens on the second page, which would otherwise not load until the
  // player had moved the strip.
  handleRest();
}

// Creates each page when it first comes into view.
void FormGifts::showPages() {
  auto close = [this] { this->close(); };
  // The position in pages: at 0.25 parts of both pages are in view, so both are created. At
  // exactly 1 only the second is, and the first waits until the player turns back.
  double seen = strip_->offset() / kStageWidth;
  if (!ownGifts_ && seen < 1)
    ownGifts_ = put(strip_->content(), base::make<PageSNSAskForGift>(drawing_, request_.network, close));
  if (!friendsGifts_ && seen > 0 && hasFriends())
    friendsGifts_ =
        put(strip_->content(),
            base::make<PageSNSHelpFriends>(
                drawing_, request_.network, close, std::exchange(request_.requests, std::nullopt)),
            {kStageWidth, 0});
}

// The second page loads only when it has come to rest, since loading blocks input, which would end the player's swipe.
void FormGifts::handleRest() {
  // Relies on `showPages` having created the page, which it does at any offset above 0.
  if (strip_->index() == 1) friendsGifts_->load();
  // There are no arrows before `onOpened`, and none at all without friends.
  if (arrows_) arrows_->setDotSelect(strip_->index());
}

void FormGifts::onOpened() {
  if (hasFriends()) {
    arrows_ = base::make<PageIndex>(
        2, PageIndex::Arrows{
               .previous = [this] { turnTo(0); },
               .next = [this] { turnTo(1); },
               .container = base::Weak<platform::Container>(this),
               .pages = strip_,
               .left = {140, 250},
               .right = {810, 250}});
    // The call of `handleRest` in `build` came before the arrows existed, so the dot is set here.
    arrows_->setDotSelect(strip_->index());
  }
}

void FormGifts::turnTo(int page) { strip_->slideTo(kStageWidth * page, 0.5, platform::ease::backOut); }

void FormGifts::onDisposed() {
  if (arrows_) arrows_->dispose();
  // Takes back the two events that `build` has sent.
  GlobalEventManager::dispatchEvent(common::EVENT_HUD_RES_BTNS_STATUS, {});
  GlobalEventManager::dispatchEvent(PageIndex::EVENT_VISIBLE_PAGE_INDEX_ARROW, true);
  Window::onDisposed();
  // The callback of the request that opened the form goes to the front, so the callbacks run in
  // the order of the requests.
  closedCallbacks_.insert(closedCallbacks_.begin(), std::move(request_.closed));
  // The list is emptied before the first call, so a callback that adds to `closedCallbacks_` can't
  // disturb the loop.
  for (auto& closed : std::exchange(closedCallbacks_, {}))
    if (closed) closed();
}

}  // namespace social
