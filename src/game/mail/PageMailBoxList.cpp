#include "game/mail/PageMailBoxList.h"

#include <fmt/format.h>
#include <algorithm>

#include "engine/forms/Toast.h"
#include "game/mail/FormAnnouncement.h"

namespace mail {

static std::string pathOf(int index) { return "containerMailBox/boxMail" + std::to_string(index); }

MailBox::MailBox(FormAnnouncement& form, int index) : box_(form.part<platform::Container>(pathOf(index))) {
  for (const char* above : {"iconMailTopic", "txtTopic", "iconAdjunct"}) box_->childByName(above)->setTouchable(false);
  show(nullptr);
}

void MailBox::show(const base::Ref<Letter>& letter) {
  // The list has been loaded again, which doesn't include the texts. Keep the text of a letter that was opened before.
  if (letter && letter_ && letter_->id == letter->id && letter_->opened && letter != letter_) {
    letter->message = letter_->message;
    letter->adjunct = letter_->adjunct;
    letter->opened = true;
  }
  letter_ = letter;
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
    form.bind(
        base::Ref(form.child(pathOf(i) + "/btnCheck")), [this, i, opened] { opened(boxes_[std::size_t(i)].letter()); },
        input::Press::Fade);
  }
  form.bind(base::Ref(form.child("containerMailBox/btnPrev")), [this] { turnPage(-1); });
  form.bind(base::Ref(form.child("containerMailBox/btnNext")), [this] { turnPage(+1); });
}

void PageMailBoxList::turnTo(Letters::Kind kind) {
  kind_ = kind;
  letters_ = {};
  curPage_ = maxPage_ = shownPage_ = 0;
  refreshBoxesView();
  form_.child("containerMailBox/txtEmpty")->setVisible(false);  // it isn't known yet whether the list is empty
  refreshMailInfos();
}

void PageMailBoxList::turnPage(int by) {
  curPage_ = std::clamp(curPage_ + by, 0, maxPage_);
  showPageNumber();
  refreshMailInfos();
}

void PageMailBoxList::refreshMailInfos() {
  request_.restart();
  if (!wheel_) {
    const auto* words = form_.child("containerMailBox/txtEmpty");
    wheel_ = media::VexelUtil::put(
        *page_, base::make<common::LoadingWheel>(),
        {words->x() + words->width() / 2, words->y() + words->height() / 2});
  }
  Letters::of(kind_).load(
      request_, curPage_ * BOX_COUNT_PER_PAGE, BOX_COUNT_PER_PAGE,
      [this](const Letters::Page* page) { handleLetters(page); });
}

void PageMailBoxList::handleLetters(const Letters::Page* page) {
  std::exchange(wheel_, nullptr)->dispose();
  if (!page) {
    curPage_ = shownPage_;
    showPageNumber();
    const std::string& reason = Letters::of(kind_).failureText();
    if (letters_.letters.empty()) {
      showReason(reason);
    } else {
      forms::toast(reason);
    }
    return;
  }
  letters_ = *page;
  maxPage_ = std::max(0, letters_.total - 1) / BOX_COUNT_PER_PAGE;
  if (curPage_ > maxPage_) return turnPage(0);  // letters were withdrawn, so load the last page instead
  shownPage_ = curPage_;
  refreshBoxesView();
  if (letters_.total == 0) showReason(Letters::of(kind_).emptyText());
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

void PageMailBoxList::showPageNumber() {
  form_.part<platform::TextField>("containerMailBox/txtPage")
      ->setText(fmt::format("{}/{}", curPage_ + 1, maxPage_ + 1));
  media::VexelUtil::enable(*form_.part<platform::Container>("containerMailBox/btnPrev"), curPage_ > 0);
  media::VexelUtil::enable(*form_.part<platform::Container>("containerMailBox/btnNext"), curPage_ < maxPage_);
}

}  // namespace mail
