#include "game/social/TickList.h"

#include <algorithm>

#include "engine/texts/Text.h"

namespace social {

using media::VexelUtil::put;
using texts::Text;

namespace {

struct Look {
  const char *state, *row;  // state and group of the drawing that show this kind of row
  const char *title, *icon, *caption;
  const std::string* words;
};
const Look kLooks[] = {
    {"requests", "row0", "TopicHeyGift", "IconRequestGift", nullptr, &Text::TEXT_HEY_GIFT_DESCIPTION_ON_REQUEST_BOX},
    {"requests", "row1", "TopicCheckGift", "IconGiftSmall", nullptr, &Text::TEXT_CHECK_GIFT_DESCIPTION_ON_REQUEST_BOX},
    {"invite-gifts", "row1", "InviteGiftWord", "btn_invite", "btn_invite_Zi", &Text::TEXT_INVITE_GIFT_DESCIPTION},
    {"invite-gifts", "row0", "RegisterGiftWord", "btn_register", "btn_register_Zi",
     &Text::TEXT_INVITED_REIGISTER_GIFT_DESCIPTION},
};
constexpr double kApart = 93;

}  // namespace

// --- a row ---

void TickBox::onCreate() {
  constexpr double kHead = 66, kTick = 38;
  View::onCreate();
  const Look& look = kLooks[row_.kind];
  resources::Drawing drawing = drawing_.in(look.state).of(look.row);
  drawing.picture(*this, "BoxFriendBack");
  const base::Rect &frame = drawing.at("BoxFriendImageBack").box, &well = drawing.at("IconTickBack").box;
  head_ =
      put(*this, base::make<HeadPicture>("", kHead),
          {frame.x + (frame.width - kHead) / 2, frame.y + (frame.height - kHead) / 2});
  for (const char* picture : {"BoxFriendImageBack", "IconTickBack", look.title, look.icon, look.caption})
    if (picture) drawing.picture(*this, picture);
  if (!row_.name.empty())
    drawing.field(*this, "from", texts::fill(Text::TEXT_REQUEST_FRIEND_NAME_FROM, {{"[%name%]", row_.name}}));
  drawing.field(*this, "description", *look.words);
  tick_ =
      put(*this, base::make<media::Bitmap>(drawing.atlas().picture("IconTick")),
          {well.x + (well.width - kTick) / 2, well.y + (well.height - kTick) / 2 - 2});
  tick_->setScale(kTick / std::max(tick_->width(), 1.));
  setTicked(false);
  const base::Rect& back = drawing.at("BoxFriendBack").box;
  setPivot(back.x, back.y);  // makes the background's corner the origin of the row
}

// --- the list ---

void TickList::onCreate() {
  View::onCreate();
  const resources::Place& back = drawing_.at("PageFriendsBack");
  constexpr base::Rect kEdge{7, 8, 14, 17};  // widths of the frame: left, top, left + right, top + bottom
  auto well = base::make<platform::NineSlice>(
      drawing_.atlas().picture("PageFriendsBack"), drawing_.in("requests").at("PageFriendsBack").slice, back.box.width,
      back.box.height);
  drawing_.put(*this, well, "PageFriendsBack");
  strip_ = base::make<forms::DragStrip>(
      base::Rect{
          back.box.x + kEdge.x, back.box.y + kEdge.y, back.box.width - kEdge.width, back.box.height - kEdge.height},
      forms::DragStrip::Options{.vertical = true, .pull = 28, .moved = [this] { moved(); }});
  addChild(strip_);
  track_ = drawing_.picture(*this, "ScrollBarBack");
  grip_ = drawing_.picture(*this, "ScrollBar");
  for (auto& part : {track_, grip_}) part->setTouchable(false);
  letter_ = drawing_.picture(*this, "emptyLetter");
  words_ = drawing_.field(*this, "empty", none_);
  bind(drawing_.picture(*this, "BtnCheckAll_Zi"), [this] { toggleAll(); });
  take_ = drawing_.picture(*this, "BtnAccept_Zi");
  bind(take_, accept_);
  media::VexelUtil::enable(*take_, false);
  all_ = drawing_.picture(*this, "IconTick");
  all_->setTouchable(false);
  words_->setVisible(false);  // hidden until the list has been loaded
  for (auto& part : {letter_, all_, track_, grip_}) part->setVisible(false);
}

void TickList::show(const std::vector<TickRow>& rows) {
  for (const auto& box : std::exchange(boxes_, {})) box->removeFromParent(true);
  for (const TickRow& row : rows) add(row);
  strip_->setEnd(kApart * double(rows.size()) - strip_->ownBounds().height);
  strip_->slideTo(0, 0);
  showTicks();
  words_->setVisible(rows.empty());
  letter_->setVisible(rows.empty());
  for (auto& part : {track_, grip_}) part->setVisible(strip_->end() > 0);
  moved();
}

void TickList::add(const TickRow& row) {
  auto box = put(strip_->content(), base::make<TickBox>(drawing_, row), {0, kApart * double(boxes_.size())});
  box->onTap([this, box = box.get()] {
    box->setTicked(!box->ticked());
    showTicks();
  });
  boxes_.push_back(box);
}

// Hides rows that are scrolled out of view, so that they aren't drawn. Visible rows load their friend's picture.
void TickList::moved() {
  strip_->showOffset(*grip_, *track_);
  double top = strip_->offset() - kApart, bottom = strip_->offset() + strip_->ownBounds().height;
  for (const auto& box : boxes_) {
    box->setVisible(box->y() > top && box->y() < bottom);
    if (box->visible()) box->seen();
  }
}

void TickList::setPhotos(const std::vector<std::string>& addresses) {
  for (std::size_t i = 0; i < std::min(addresses.size(), boxes_.size()); ++i) boxes_[i]->setPhoto(addresses[i]);
  moved();
}

void TickList::showTicks() {
  std::size_t count = ticked().size();
  all_->setVisible(count && count == boxes_.size());
  media::VexelUtil::enable(*take_, count);
}

void TickList::toggleAll() {
  bool tick = !all_->visible();
  for (const auto& box : boxes_) box->setTicked(tick);
  showTicks();
}

std::vector<std::size_t> TickList::ticked() const {
  std::vector<std::size_t> found;
  for (std::size_t i = 0; i < boxes_.size(); ++i)
    if (boxes_[i]->ticked()) found.push_back(i);
  return found;
}

}  // namespace social
