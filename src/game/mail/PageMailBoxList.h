#pragma once
// The list of letters: four per page, with arrows to turn the pages.
#include <algorithm>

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

 private:
  platform::Container* box_;
};

class PageMailBoxList {
 public:
  static constexpr int BOX_COUNT_PER_PAGE = 4;
  PageMailBoxList(FormAnnouncement& form, std::function<void(const base::Ref<Letter>& letter)> opened);
  void openTab();  // shows the first page of the form's current tab
  void refreshBoxesView();
  void setVisible(bool visible) { page_->setVisible(visible); }
  void clear() { request_.end(); }

 private:
  void turnTo(int page);
  void refreshMailInfos();  // asks the service for the letters of `curPage_`
  void handleLetters(const Letters::Page* page);
  int maxPage() const { return std::max(0, letters_.total - 1) / BOX_COUNT_PER_PAGE; }
  void showPageNumber();
  void showReason(const std::string& reason);

  FormAnnouncement& form_;
  platform::Container* page_;
  std::vector<MailBox> boxes_;
  Letters::Page letters_;  // those that are shown
  int curPage_ = 0;        // the page that the player has turned to; its letters may still be loading
  // Restarts with each request, so that late answers to earlier requests are ignored.
  base::Scope request_;
  base::Ref<common::LoadingWheel> wheel_;
};

}  // namespace mail
