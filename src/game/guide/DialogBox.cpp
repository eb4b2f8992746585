#include "game/guide/DialogBox.h"

#include "engine/forms/Sound.h"
#include "engine/resources/AssetTables.h"
#include "engine/resources/BasicUIResourceManager.h"
#include "engine/resources/Places.h"

namespace guide {
namespace {

using base::make;
using media::VexelUtil::put;
using platform::Tween;
using Basic = resources::BasicUIResourceManager;
namespace prop = platform::prop;

constexpr double kMove = 0.3;  // s
constexpr double kSunk = 450;  // so far down, even the characters are below the screen
constexpr std::uint32_t kLit = 0xFFFFFF, kDark = 0x9C9CA8;

const resources::Place& drawn(const char* part) { return resources::Places::of("basic").at(part, "dialog"); }

base::Ref<media::Bitmap> add(platform::Container& into, Basic::Slot picture, const char* part) {
  const resources::Place& place = drawn(part);
  auto made = put(into, make<media::Bitmap>(Basic::getSpecifiedTexture(picture)), {place.box.x, place.box.y});
  if (!place.slice.empty()) made->stretch(place.slice, place.box.width, place.box.height);
  return made;
}

base::Ref<platform::TextField> addField(platform::Container& into, const char* name) {
  auto field = resources::Places::of("basic").field(name, "dialog");
  into.addChild(field);
  return field;
}

}  // namespace

void DialogBox::onCreate() {
  View::onCreate();
  name = "talk";
  pictures_ = put(*this, make<platform::Container>());
  for (bool left : {true, false}) build(left);
  add(*this, Basic::DialogBoxContentBack, "DialogBoxContentBack");
  content_ = addField(*this, "said");
  turn_ = add(*this, Basic::TurnPage, "TurnPage");
  turn_->setVisible(false);
  turn_->setTouchable(false);
  Tween::to(turn_.get(), 0.4, {{prop::y, turn_->y() + 8}}, platform::ease::quadOut, {.life = scope_, .endless = true});
  setY(kSunk);
  rise();
  if (!skip_) return;
  auto button = add(*this, Basic::BtnSkip, "BtnSkip");
  button->name = "skip";
  bind(button, skip_);
}

static base::Weak<DialogBox> last;

int DialogBox::guest() {
  auto box = last.lock();
  bool isSeen = box && box->visible() && box->parent() && box->parent()->visible();
  return isSeen ? box->sides_[0].key : -1;
}

void DialogBox::rise() {
  last = this;
  setVisible(true);
  setTouchable(true);
  Tween::to(this, kMove, {{prop::y, 0}}, platform::ease::quadOut, {.life = scope_, .replaceAll = true});
}

void DialogBox::sink(std::function<void()> gone) {
  for (Side& one : sides_) one.hold.release();
  setTouchable(false);
  auto sunk = [this, gone = std::move(gone)] {
    setVisible(false);
    if (gone) gone();
  };
  Tween::to(
      this, kMove, {{prop::y, kSunk}}, platform::ease::linear, {.life = scope_, .replaceAll = true, .completed = sunk});
}

void DialogBox::build(bool left) {
  Side& one = side(left);
  one.label = put(*this, make<platform::Container>());
  one.label->setAlpha(0);
  one.plate = add(*one.label, Basic::DialogBoxNameBack, left ? "DialogBoxNameBack" : "nameRightBack");
  one.name = addField(*one.label, left ? "nameLeft" : "nameRight");
}

base::Point DialogBox::place(bool left, bool lit) {
  double step = lit ? 5 : 0;
  return {left ? step : platform::kStageWidth - step, drawn("DialogBoxContentBack").box.y + (lit ? 3 : 0)};
}

void DialogBox::setTalkMan(int key, const std::string& name, const std::string& content, bool left) {
  settle(left);
  Side& one = side(left);
  bool stays = one.key == key;
  auto come = [=, this] {
    side(left).name->setText(name);
    if (stays) {
      setTalkContent(content, left);
    } else {
      enter(key, content, left);
    }
  };
  if (one.key < 0 || stays) {
    come();
  } else {
    leave(left, come);
  }
}

// Finishes the movement of a character on this side. One that is still loading is cancelled.
void DialogBox::settle(bool left) {
  Side& one = side(left);
  while (one.picture && Tween::isMoving(one.picture.get())) Tween::completeAll(base::Ref(one.picture).get());
  if (one.picture || one.key < 0) return;
  one.coming.restart();
  one.hold.release();
  one.key = -1;
}

// If the image can't be loaded, the speaker is invisible, but the text still appears.
void DialogBox::enter(int key, const std::string& content, bool left) {
  offerTurn(false);
  Side& one = side(left);
  one.key = key;
  one.hold = forms::InputHold::take();
  resources::DataCharacterImageResource.getSingleData(
      one.coming, std::uint32_t(key), [=, this](const base::Ref<media::BitmapData>* data) {
        Side& one = side(left);
        one.picture = make<media::Bitmap>(data ? *data : nullptr);
        if (data) one.picture->setPivot((*data)->width(), (*data)->height());
        if (left) one.picture->setScaleX(-1);
        base::Point there = place(left, true);
        put(*pictures_, one.picture, {there.x + outwards(left), there.y});
        Tween::to(
            one.picture.get(), kMove, {{prop::x, there.x}}, platform::ease::quadOut,
            {.life = scope_, .completed = [=, this] {
               side(left).hold.release();
               setTalkContent(content, left);
             }});
      });
}

// The character's name and last words fade meanwhile.
void DialogBox::leave(bool left, std::function<void()> gone) {
  offerTurn(false);
  Side& one = side(left);
  one.hold = forms::InputHold::take();
  auto fade = [=, this, from = one.picture->x()] {
    const Side& one = side(left);
    double rest = 1 - (one.picture->x() - from) / outwards(left);
    one.label->setAlpha(rest);
    if (one.lit) content_->setAlpha(rest);
  };
  Tween::to(
      one.picture.get(), kMove, {{prop::x, one.picture->x() + outwards(left)}}, platform::ease::quadOut,
      {.life = scope_, .updated = fade, .completed = [=, this] {
         Side& one = side(left);
         std::exchange(one.picture, nullptr)->removeFromParent(true);
         one.key = -1;
         one.hold.release();
         gone();
       }});
}

void DialogBox::removeTalkMan(bool left) {
  settle(left);
  if (side(left).key >= 0) leave(left, [] {});
}

void DialogBox::offerTurn(bool taps) {
  const bool rests = stage() && stage()->input();  // input is off while a character comes or goes
  turn_->setVisible(taps && rests && !content_->text().empty() && content_->alpha() == 1);
}

void DialogBox::setTalkContent(const std::string& content, bool left) {
  offerTurn(false);
  forms::sound("bgs_turn_page");
  content_->setText(content);
  content_->setAlpha(1);
  focusTalkMan(left);
}

void DialogBox::focusTalkMan(bool left) {
  for (bool isLeft : {true, false}) {
    Side& one = side(isLeft);
    one.lit = isLeft == left;
    std::uint32_t tint = one.lit ? kLit : kDark;
    if (one.picture) {
      one.picture->setTint(tint);
      one.picture->setPosition(place(isLeft, one.lit).x, place(isLeft, one.lit).y);
    }
    one.plate->setTint(tint);
    one.name->setTint(tint);
    one.label->setAlpha(one.key >= 0);
  }
}

void DialogBox::ended() {
  for (Side& one : sides_) {
    one.coming.end();
    one.hold.release();
  }
}

}  // namespace guide
