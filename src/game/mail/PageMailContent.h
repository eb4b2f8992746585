#pragma once
// The page of an opened letter, with its text, which can be scrolled, and its attachment.
#include "engine/forms/DragStrip.h"
#include "game/common/LoadingWheel.h"
#include "game/mail/Letters.h"
#include "rules/tables/Awards.h"
#include "rules/tables/ItemPropertyManager.h"

namespace mail {

class FormAnnouncement;

class PageMailContent {
 public:
  PageMailContent(FormAnnouncement& form, std::function<void()> closed);
  void show(const base::Ref<Letter>& letter);  // also loads the letter's text if necessary
  void hide();
  bool isShown() const { return page_->visible(); }
  void onBtnReturn();  // marks the letter as read and goes back to the list
  void clear() { request_.end(); }

 private:
  void refreshMailContentHandler();
  void setAdjunctView();
  void setAdjunctAwardsView();
  void addItem(const tables::ItemPair& item);
  void addCostume(const tables::ItemProperty& costume, int count);
  void addAdjunctBox(int icon, int count);
  platform::Container* addIconFrame(int count);  // returns the container for the icon; null if there is none
  void fitScroll();

  FormAnnouncement& form_;
  platform::Container* page_;
  const std::function<void()> closed_;
  platform::TextField* text_;
  base::Ref<forms::DragStrip> strip_;
  std::vector<base::Ref<media::Sprite>> adjunctBoxes_;
  base::Ref<Letter> letter_;
  base::Scope request_;
  base::Ref<common::LoadingWheel> wheel_;
};

}  // namespace mail
