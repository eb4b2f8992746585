/*
 * Shows one page of letters at a time in four fixed rows and lets the player turn pages. Opening a
 * tab and tapping an arrow both go through `turnTo`, which starts a request; the answer comes back
 * to `handleLetters`, which fills the rows or explains a failure. While a request runs, `curPage_`
 * is ahead of `letters_`: the page number already shows the new page, but the rows keep the old
 * letters until the answer arrives.
 */
#include "game/mail/PageMailBoxList.h"

#include <fmt/format.h>

#include "engine/forms/Toast.h"
#include "game/mail/FormAnnouncement.h"

namespace mail {

static std::string pathOf(int index) { return "containerMailBox/boxMail" + std::to_string(index); }

MailBox::MailBox(FormAnnouncement& form, int index) : box_(form.part<platform::Container>(pathOf(index))) {
  // These children would otherwise take taps that are meant for the row's `btnCheck`.
  for (const char* above : {"iconMailTopic", "txtTopic", "iconAdjunct"}) box_->childByName(above)->setTouchable(false);
  show(nullptr);
}

void MailBox::show(const base::Ref<Letter>& letter) {
  box_->setVisible(bool(letter));
  if (!letter) return;
  constexpr int kNew = 1, kRead = 2;
  static_cast<platform::TextField*>(box_->childByName("txtTopic"))->setHtml(letter->topic);
  static_cast<media::MovieClip*>(box_->childByName("iconMailTopic"))->gotoAndStop(letter->isRead ? kRead : kNew);
  box_->childByName("iconAdjunct")->setVisible(letter->hasAdjunct && !letter->isAdjunctTaken);
}

PageMailBoxList::PageMailBoxList(FormAnnouncement& form, std::function<void(const base::Ref<Letter>& letter)> opened)
    : form_(form), page_(form.part<platform::Container>("containerMailBox")) {
  for (int i = 0; i < BOX_COUNT_PER_PAGE; ++i) {
    boxes_.emplace_back(form, i);
    // The letter is looked up when the row is tapped, so the handler follows page changes. The
    // index stays in range because `show` hides the rows that have no letter.
    form.bind(
        base::Ref(form.child(pathOf(i) + "/btnCheck")), [this, i, opened] { opened(letters_.letters[std::size_t(i)]); },
        input::Press::Fade);
  }
  form.bind(base::Ref(form.child("containerMailBox/btnPrev")), [this] { turnTo(curPage_ - 1); });
  form.bind(base::Ref(form.child("containerMailBox/btnNext")), [this] { turnTo(curPage_ + 1); });
}

void PageMailBoxList::openTab() {
  // With no letters left from the previous tab, a failed first load puts its reason on the page
  // instead of in a toast.
  letters_ = {};
  refreshBoxesView();
  form_.child("containerMailBox/txtEmpty")->setVisible(false);  // it isn't known yet whether the list is empty
  turnTo(0);
}

void PageMailBoxList::turnTo(int page) {
  curPage_ = page;
  showPageNumber();
  refreshMailInfos();
}

void PageMailBoxList::refreshMailInfos() {
  request_.restart();
  // After a restart, the earlier request no longer reaches `handleLetters`, so its wheel is still
  // turning and serves the new request too.
  if (!wheel_) {
    const auto* words = form_.child("containerMailBox/txtEmpty");
    wheel_ = media::VexelUtil::put(
        *page_, base::make<common::LoadingWheel>(),
        {words->x() + words->width() / 2, words->y() + words->height() / 2});
  }
  // The service counts letters, not pages: page 2 asks for 4 letters from offset 8.
  Letters::of(form_.tab())
      .load(request_, curPage_ * BOX_COUNT_PER_PAGE, BOX_COUNT_PER_PAGE, [this](const Letters::Page* page) {
        handleLetters(page);
      });
}

void PageMailBoxList::handleLetters(const Letters::Page* page) {
  // `wheel_` must be null before `turnTo` below starts another request, or that one would run
  // without a wheel.
  std::exchange(wheel_, nullptr)->dispose();
  if (!page) {
    // The old letters are still in the rows, so the page number goes back to theirs: offset 4 is
    // page 1.
    curPage_ = letters_.offset / BOX_COUNT_PER_PAGE;
    showPageNumber();
    const std::string& reason = Letters::of(form_.tab()).failureText();
    if (letters_.letters.empty()) {
      showReason(reason);
    } else {
      forms::toast(reason);
    }
    return;
  }
  // The total has to be stored first, because `maxPage` reads it. If the player turns to page 2
  // and only 8 letters remain, `maxPage` is 7 / 4 = 1, and page 1 is loaded.
  letters_.total = page->total;
  if (curPage_ > maxPage()) return turnTo(maxPage());  // letters were withdrawn, so load the last page instead
  letters_ = *page;
  refreshBoxesView();
  if (letters_.total == 0) showReason(Letters::of(form_.tab()).emptyText());
}

// Shows a text on the empty page, which says why there are no letters.
void PageMailBoxList::showReason(const std::string& reason) {
  auto* words = form_.part<platform::TextField>("containerMailBox/txtEmpty");
  words->setText(reason);
  words->setVisible(true);
}

void PageMailBoxList::refreshBoxesView() {
  for (std::size_t i = 0; i < boxes_.size(); ++i)
    boxes_[i].show(i < letters_.letters.size() ? letters_.letters[i] : nullptr);
  showPageNumber();
}

// Pages count from 0 but are shown from 1. Five letters give "1/2" on the first page, and an empty
// list gives "1/1". `turnTo` doesn't check its argument, so the arrows' state has to keep it in
// range.
void PageMailBoxList::showPageNumber() {
  form_.part<platform::TextField>("containerMailBox/txtPage")
      ->setText(fmt::format("{}/{}", curPage_ + 1, maxPage() + 1));
  media::VexelUtil::enable(*form_.part<platform::Container>("containerMailBox/btnPrev"), curPage_ > 0);
  media::VexelUtil::enable(*form_.part<platform::Container>("containerMailBox/btnNext"), curPage_ < maxPage());
}

}  // namespace mail
