/*
 * Shows a scrollable list of rows that the player can tick, with one button that ticks them all
 * and one that accepts the choice. `onCreate` builds the strip and the buttons, so it must run
 * before `show`, which replaces all rows and scrolls back to the start. `boxes_` keeps the order
 * of the rows given, and `tickedRows` returns positions in it, which the owner maps to its own
 * data. After a tick has changed, `showTicks` brings the mark for all rows and the accept button
 * up to date.
 */
#include "game/social/TickList.h"

#include <algorithm>

#include "engine/core/Util.h"
#include "engine/forms/Layers.h"
#include "engine/texts/Text.h"

namespace social {

using media::VexelUtil::put;
using texts::Text;

namespace {

struct RowStyle {
  const char *state, *row;  // state and group of the drawing that show this kind of row
  const char *title, *icon, *caption;
  const std::string* text;
};
// Indexed by `TickRow::kind`, so the order must match that enum.
const RowStyle kRowStyles[] = {
    {"requests", "row0", "TopicHeyGift", "IconRequestGift", nullptr, &Text::TEXT_HEY_GIFT_DESCIPTION_ON_REQUEST_BOX},
    {"requests", "row1", "TopicCheckGift", "IconGiftSmall", nullptr, &Text::TEXT_CHECK_GIFT_DESCIPTION_ON_REQUEST_BOX},
    {"invite-gifts", "row1", "InviteGiftWord", "btn_invite", "btn_invite_Zi", &Text::TEXT_INVITE_GIFT_DESCIPTION},
    {"invite-gifts", "row0", "RegisterGiftWord", "btn_register", "btn_register_Zi",
     &Text::TEXT_INVITED_REIGISTER_GIFT_DESCIPTION},
};
constexpr double kRowDistance = 93;

}  // namespace

// --- a row ---

void TickBox::onCreate() {
  constexpr double kPhotoSize = 66, kTickSize = 38;
  View::onCreate();
  const RowStyle& style = kRowStyles[row_.kind];
  resources::Drawing drawing = drawing_.in(style.state).of(style.row);
  drawing.picture(*this, "BoxFriendBack");
  const base::Rect &frame = drawing.at("BoxFriendImageBack").box, &background = drawing.at("IconTickBack").box;
  // Added before the frame, which is therefore drawn over the photo. The photo is centered: in a
  // frame at x = 10 that is 80 wide, it starts at 10 + (80 - 66) / 2 = 17.
  head_ =
      put(*this, base::make<HeadPicture>("", kPhotoSize),
          {frame.x + (frame.width - kPhotoSize) / 2, frame.y + (frame.height - kPhotoSize) / 2});
  for (const char* picture : {"BoxFriendImageBack", "IconTickBack", style.title, style.icon, style.caption})
    if (picture) drawing.picture(*this, picture);
  if (!row_.name.empty())
    drawing.field(*this, "from", texts::fill(Text::TEXT_REQUEST_FRIEND_NAME_FROM, {{"[%name%]", row_.name}}));
  drawing.field(*this, "description", *style.text);
  tick_ =
      put(*this, base::make<media::Bitmap>(drawing.atlas().picture("IconTick")),
          {background.x + (background.width - kTickSize) / 2, background.y + (background.height - kTickSize) / 2 - 2});
  // A picture 76 wide gets scale 0.5. The minimum of 1 avoids a division by zero if the picture
  // has no width.
  tick_->setScale(kTickSize / std::max(tick_->width(), 1.));
  setTicked(false);
  const base::Rect& back = drawing.at("BoxFriendBack").box;
  setPivot(back.x, back.y);  // makes the background's corner the origin of the row
}

// --- the list ---

void TickList::onCreate() {
  View::onCreate();
  const resources::Place& back = drawing_.at("PageFriendsBack");
  constexpr base::Rect kFrameWidths{7, 8, 14, 17};  // widths of the frame: left, top, left + right, top + bottom
  // The slice is read from the `requests` state, while size and place come from the list's own
  // drawing.
  auto background = base::make<platform::NineSlice>(
      drawing_.atlas().picture("PageFriendsBack"), drawing_.in("requests").at("PageFriendsBack").slice, back.box.width,
      back.box.height);
  drawing_.put(*this, background, "PageFriendsBack");
  // The rows scroll inside the frame: a background of 400 x 500 leaves a strip of 386 x 483.
  strip_ = base::make<forms::DragStrip>(
      base::Rect{
          back.box.x + kFrameWidths.x, back.box.y + kFrameWidths.y, back.box.width - kFrameWidths.width,
          back.box.height - kFrameWidths.height},
      forms::DragStrip::Options{.vertical = true, .overscroll = 28, .moved = [this] { showVisibleRows(); }});
  addChild(strip_);
  track_ = drawing_.picture(*this, "ScrollBarBack");
  grip_ = drawing_.picture(*this, "ScrollBar");
  for (auto& part : {track_, grip_}) part->setTouchable(false);
  emptyImage_ = drawing_.picture(*this, "emptyLetter");
  emptyField_ = drawing_.field(*this, "empty", emptyText_);
  bind(drawing_.picture(*this, "BtnCheckAll_Zi"), [this] { toggleAll(); });
  acceptButton_ = drawing_.picture(*this, "BtnAccept_Zi");
  bind(acceptButton_, accept_);
  // Stays disabled until `showTicks` finds a ticked row.
  media::VexelUtil::enable(*acceptButton_, false);
  allTick_ = drawing_.picture(*this, "IconTick");
  allTick_->setTouchable(false);
  emptyField_->setVisible(false);  // hidden until the list has been loaded
  for (auto& part : {emptyImage_, allTick_, track_, grip_}) part->setVisible(false);
}

void TickList::show(const std::vector<TickRow>& rows) {
  // Empties `boxes_` before the new rows are added, since `add` derives each row's position from
  // its size.
  for (const auto& box : std::exchange(boxes_, {})) box->removeFromParent(true);
  for (const TickRow& row : rows) add(row);
  // With a strip 483 high, 10 rows give 930 - 483 = 447. Three rows give -204: they fit, so the
  // scroll bar is hidden below.
  strip_->setMaxOffset(kRowDistance * double(rows.size()) - strip_->ownBounds().height);
  strip_->slideTo(0, 0);
  showTicks();
  showWhetherEmpty();
  for (auto& part : {track_, grip_}) part->setVisible(strip_->maxOffset() > 0);
  showVisibleRows();
}

// While the gifts of the last rows are still flying, the text waits.
void TickList::showWhetherEmpty() {
  auto show = [this](bool isEmpty) {
    emptyField_->setVisible(isEmpty);
    emptyImage_->setVisible(isEmpty);
  };
  show(false);
  auto isQuiet = [] { return forms::Layers::isEmpty(forms::Layer::Effect); };
  // `boxes_` is read when the wait ends, so rows that were added meanwhile keep the text hidden.
  core::Util::waitDo(scope_, 100, isQuiet, [this, show] { show(boxes_.empty()); });
}

void TickList::add(const TickRow& row) {
  auto box = put(strip_->content(), base::make<TickBox>(drawing_, row), {0, kRowDistance * double(boxes_.size())});
  // Captures a plain pointer, since a counted reference in the box's own handler would keep the
  // box alive forever.
  box->onTap([this, box = box.get()] {
    box->setTicked(!box->isTicked());
    showTicks();
  });
  boxes_.push_back(box);
}

// Hides rows that are scrolled out of view, so that they aren't drawn. Visible rows load their friend's picture.
void TickList::showVisibleRows() {
  strip_->showOffset(*grip_, *track_);
  // A row shows if any part of it is in view. At offset 200 and height 483, y must lie between 107
  // and 683, which holds for rows 2 (186) to 7 (651).
  double top = strip_->offset() - kRowDistance, bottom = strip_->offset() + strip_->ownBounds().height;
  for (const auto& box : boxes_) {
    box->setVisible(box->y() > top && box->y() < bottom);
    if (box->visible()) box->loadPhoto();
  }
}

void TickList::setPhotos(const std::vector<std::string>& addresses) {
  // If the counts differ, the surplus addresses or rows are skipped.
  for (std::size_t i = 0; i < std::min(addresses.size(), boxes_.size()); ++i) boxes_[i]->setPhoto(addresses[i]);
  // Lets the rows in view load their new photos now, not only at the next scrolling.
  showVisibleRows();
}

void TickList::showTicks() {
  std::size_t count = tickedRows().size();
  // Without the test for 0, an empty list would count as fully ticked.
  allTick_->setVisible(count && count == boxes_.size());
  media::VexelUtil::enable(*acceptButton_, count);
}

void TickList::toggleAll() {
  // The mark serves as the state: with 2 of 5 rows ticked it is hidden, so all get ticked. With 5
  // of 5 it is visible, so all are cleared.
  bool tick = !allTick_->visible();
  for (const auto& box : boxes_) box->setTicked(tick);
  showTicks();
}

std::vector<std::size_t> TickList::tickedRows() const {
  std::vector<std::size_t> found;
  for (std::size_t i = 0; i < boxes_.size(); ++i)
    if (boxes_[i]->isTicked()) found.push_back(i);
  return found;
}

}  // namespace social
