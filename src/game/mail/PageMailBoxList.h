#pragma once
// The list of letters: four per page, with arrows to turn the pages.
#include "engine/media/MovieClip.h"
#include "game/common/LoadingWheel.h"
#include "game/mail/Letters.h"

namespace mail {

class FormAnnouncement;

// One row of the list. It fills a row that already exists in the form's layout.
class MailBox {
 public:
  MailBox(FormAnnouncement& form, int index);
  void show(const base::Ref<Letter>& letter);  // null: hides the row
  const base::Ref<Letter>& letter() const { return letter_; }

 private:
  platform::Container* box_;
  base::Ref<Letter> letter_;
};

class PageMailBoxList {
 public:
  static constexpr int BOX_COUNT_PER_PAGE = 4;
  PageMailBoxList(FormAnnouncement& form, std::function<void(const base::Ref<Letter>& letter)> opened);
  void turnTo(Letters::Kind kind);  // shows the first page of this kind
  void refreshBoxesView();
  void setVisible(bool visible) { page_->setVisible(visible); }
  void clear() { request_.end(); }

 private:
  void refreshMailInfos();  // asks the service for the letters of `curPage_`
  void handleLetters(const Letters::Page* page);
  void turnPage(int by);
  void showPageNumber();
  void showReason(const std::string& reason);

  FormAnnouncement& form_;
  platform::Container* page_;
  std::vector<MailBox> boxes_;
  Letters::Kind kind_ = Letters::News;
  Letters::Page letters_;
  int curPage_ = 0, maxPage_ = 0;
  int shownPage_ = 0;  // the page to return to when the next one can't be loaded
  // Restarts with each request, so that late answers to earlier requests are ignored.
  base::Scope request_;
  base::Ref<common::LoadingWheel> wheel_;
};

}  // namespace mail
