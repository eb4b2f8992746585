/*
 * Shows one letter: its topic, its text in a strip that scrolls, and boxes for the attachment
 * below the text. `show` draws what is known at once and, if the letter hasn't been opened yet,
 * loads it and draws again. Each redraw starts from `letter_` and runs in a fixed order, since the
 * boxes are placed by the height of the text, and the scroll range is measured from the last box.
 * `request_` covers loading, taking the attachment and fetching icons, so `hide` cuts all of them
 * off together.
 */
#include "game/mail/PageMailContent.h"

#include "engine/forms/Toast.h"
#include "engine/resources/AssetTables.h"
#include "engine/texts/Text.h"
#include "game/common/BoxCellShowForSale.h"
#include "game/effects/FlyItem.h"
#include "game/mail/FormAnnouncement.h"
#include "rules/profile/Codes.h"
#include "rules/tables/MailAdjunctDataManager.h"

namespace mail {

using effects::FlyItem;
using media::MovieClip;
using media::VexelUtil::put;

constexpr const char* kPage = "containerMailContent/";
constexpr double kIconSize = 72;

PageMailContent::PageMailContent(FormAnnouncement& form, std::function<void()> closed)
    : form_(form), page_(form.part<platform::Container>("containerMailContent")), closed_(std::move(closed)) {
  auto* window = form.part<platform::Container>(std::string(kPage) + "clipRectDescriptionSpr");
  text_ = static_cast<platform::TextField*>(
      static_cast<platform::Container*>(window->childByName("containerDescription"))->childByName("txtMailContent"));
  // Reads `strip_` through `this` at the time of the call, because the strip is created only after
  // this function.
  auto updateScrollBar = [this] {
    auto* bar = static_cast<platform::Container*>(page_->childByName("barScroll"));
    strip_->showOffset(*bar->childByName("scrollBarBtn"), *bar->childByName("scrollBarBack"));
  };
  // The strip's size is taken while the text still has its height from the layout, which is the
  // visible part. Once auto height is on, the text grows with its content and can no longer give
  // that size.
  strip_ = base::make<forms::DragStrip>(
      base::Rect{window->x(), window->y(), text_->width(), text_->height()},
      forms::DragStrip::Options{.vertical = true, .moved = updateScrollBar});
  // The strip takes the window's place in the drawing order. The text must move into the strip
  // before the window is removed, or it would go with it.
  page_->addChildAt(strip_, page_->childIndex(window));
  strip_->content().addChild(base::Ref(text_));
  window->removeFromParent(true);
  text_->setShrink(false);
  text_->setAutoHeight(true);
  for (const char* unused : {"btnPrev", "btnNext"}) page_->childByName(unused)->setVisible(false);
  form.bind(base::Ref(page_->childByName("btnReturn")), [this] {
    forms::ignoreDoubleTap();
    onBtnReturn();
  });
  form.bind(base::Ref(page_->childByName("btnGet")), [this] {
    // The redraw after taking turns the button to its claimed state and puts ticks on the boxes.
    Letters::of(form_.tab()).take(letter_, request_, [this] { refreshMailContentHandler(); });
  });
  hide();
}

void PageMailContent::show(const base::Ref<Letter>& letter) {
  letter_ = letter;
  page_->setVisible(true);
  refreshMailContentHandler();
  // An opened letter already has its content, so it needs neither a wheel nor a request.
  if (letter->opened) return;
  base::Rect window = strip_->ownBounds();
  wheel_ = put(
      *page_, base::make<common::LoadingWheel>(), {strip_->x() + window.width / 2, strip_->y() + window.height / 2});
  Letters::of(form_.tab()).open(request_, letter, [this](bool good) {
    // The wheel goes first, whatever the result. After a failure there is nothing to read, so the
    // page reports the reason and returns to the list.
    std::exchange(wheel_, nullptr)->dispose();
    if (good) return refreshMailContentHandler();
    forms::toast(Letters::of(form_.tab()).failureText());
    closed_();
  });
}

void PageMailContent::hide() {
  // Once the request is cut off, its callback can't remove the wheel any more, so that has to
  // happen here.
  request_.restart();
  if (auto wheel = std::exchange(wheel_, nullptr)) wheel->dispose();
  page_->setVisible(false);
}

void PageMailContent::onBtnReturn() {
  // A letter whose content hasn't arrived stays unread when the player leaves early.
  if (letter_->opened) Letters::of(form_.tab()).markRead(*letter_);
  closed_();
}

void PageMailContent::refreshMailContentHandler() {
  constexpr int kNew = 1, kRead = 2;
  auto* topic = static_cast<platform::TextField*>(page_->childByName("txtMailTopic"));
  topic->setHtml((form_.tab() == Letters::Mail ? texts::Text::TEXT_SYSTEM_MAIL_TOPIC : "") + letter_->topic);
  static_cast<MovieClip*>(page_->childByName("iconMailTopic"))->gotoAndStop(letter_->isRead ? kRead : kNew);
  text_->setHtml(letter_->message);
  setAdjunctView();
  fitScroll();
}

void PageMailContent::setAdjunctView() {
  constexpr int kClaim = 1, kClaimed = 2;
  auto* get = static_cast<MovieClip*>(page_->childByName("btnGet"));
  // Having an attachment and being able to take it are separate. After taking, the button stays
  // lit and shows its claimed frame, but ignores taps and the attachment icon disappears. Without
  // an attachment, the button is dark. Until the letter is opened, the button and the icon are
  // both hidden.
  bool canTake = letter_->hasAdjunct && !letter_->isAdjunctTaken;
  get->gotoAndStop(letter_->isAdjunctTaken ? kClaimed : kClaim);
  get->setVisible(letter_->opened);
  media::VexelUtil::setLit(*get, letter_->hasAdjunct);
  get->setTouchable(canTake);
  page_->childByName("iconAdjunct")->setVisible(canTake && letter_->opened);
  setAdjunctAwardsView();
}

void PageMailContent::setAdjunctAwardsView() {
  // This runs on each redraw, so the old boxes have to go first. The list must also be empty
  // because `addIconFrame` takes its size as the next position in the grid.
  for (const auto& box : std::exchange(adjunctBoxes_, {})) box->removeFromParent(true);
  auto awards = tables::MailAdjunctDataManager::transformJsonObjToAdjunctData(letter_->adjunct);
  if (!awards) return;
  // Amounts of zero get no box and leave no gap. Items follow after these four.
  for (auto [icon, count] :
       {std::pair(FlyItem::Gold, awards->awardsCP),
        {FlyItem::Diamonds, awards->awardsElixir},
        {FlyItem::Hearts, awards->awardsEnergy},
        {FlyItem::Gift, awards->awardsGifts}})
    if (count > 0) addAdjunctBox(icon, count);
  for (const tables::ItemPair& item : awards->awardsItems) addItem(item);
}

void PageMailContent::addItem(const tables::ItemPair& item) {
  const auto* known = tables::propertyOf(item.ID);
  // Costumes are drawn from their own picture; other items, including those missing from the
  // table, use a small icon.
  if (known && known->type == profile::ItemConst::ITEM_TYPE_CELL_SHOW) {
    addCostume(*known, item.count);
  } else {
    addAdjunctBox(FlyItem::getItemType(item.ID), item.count);
  }
}

// Shows the picture of the costume, cut to a square.
void PageMailContent::addCostume(const tables::ItemProperty& costume, int count) {
  // The height is scaled to fit the square: 72 / 155 is about 0.46, which makes the picture about
  // 110.6 wide. It starts at (72 - 110.6) / 2, about -19.3, so the clip cuts the same amount from
  // both sides.
  constexpr double kWidth = 238, kHeight = 155, kScale = kIconSize / kHeight;
  auto* frame = addIconFrame(count);
  if (!frame) return;
  frame->setClip(base::Rect{0, 0, kIconSize, kIconSize});
  auto picture = put(*frame, base::make<common::BoxCellShow>(), {(kIconSize - kWidth * kScale) / 2, 0});
  picture->setScale(kScale);
  picture->setCostume(common::costumeOf(costume));
}

void PageMailContent::addAdjunctBox(int icon, int count) {
  // The box is added before the icon is checked, so an item without an icon still shows its count.
  auto* frame = addIconFrame(count);
  if (icon < 0 || !frame) return;
  // The callback holds its own reference to the frame, because a redraw may remove the box before
  // the picture arrives.
  resources::DataIconItemSmallResource.getSingleData(
      request_, std::uint32_t(icon), [frame = base::Ref(frame)](const base::Ref<media::BitmapData>* found) {
        if (!found) return;
        auto picture = put(*frame, base::make<media::Bitmap>(*found));
        picture->setWidth(kIconSize);
        picture->setHeight(kIconSize);
      });
}

platform::Container* PageMailContent::addIconFrame(int count) {
  constexpr int kColumns = 7;
  constexpr double kLeft = 6, kTop = 10, kDistance = 90;
  // The index is read before the new box joins the list. With seven columns, index 8 is column 1
  // of row 1: x is 6 + 90 = 96, and y is 90 below the first row.
  int index = int(adjunctBoxes_.size());
  auto box = form_.createClassSpriteByName("AdjunctBox");
  double frameTop = box->childByName("boxItemFrame")->y();  // the tick sticks out above the frame
  put(strip_->content(), box,
      {kLeft + kDistance * (index % kColumns), text_->height() + kTop - frameTop + kDistance * (index / kColumns)});
  box->setTouchable(false);
  adjunctBoxes_.push_back(box);
  static_cast<platform::TextField*>(box->childByName("txtCount"))->setText(std::to_string(count));
  box->childByName("iconTick")->setVisible(letter_->isAdjunctTaken);
  return dynamic_cast<platform::Container*>(box->childByName("iconAdjunct"));
}

void PageMailContent::fitScroll() {
  // Boxes are added row by row, so the last one is always in the lowest row. Without boxes, the
  // content ends with the text.
  double bottom = text_->height();
  if (!adjunctBoxes_.empty())
    bottom = adjunctBoxes_.back()->childByName("boxItemFrame")->bounds(&strip_->content()).bottom();
  // The strip can move by as much as the content exceeds the visible part: 500 in a window of 300
  // gives 200. Each redraw goes back to the top.
  strip_->setMaxOffset(bottom - strip_->ownBounds().height);
  strip_->slideTo(0, 0);
  auto* bar = static_cast<platform::Container*>(page_->childByName("barScroll"));
  media::VexelUtil::turnBtnSpriteEnableView(bar, strip_->maxOffset() > 0);
  strip_->showOffset(*bar->childByName("scrollBarBtn"), *bar->childByName("scrollBarBack"));
}

}  // namespace mail
