/*
 * Shows a conversation as a chain of tweens and callbacks. A new speaker waits until the previous
 * character on that side has slid out, then the image loads and slides in, and only then the text
 * changes and the speaker is highlighted. Each side keeps its own state, and its key, picture and
 * input hold must change together. A new request first completes or cancels what is still under
 * way on its side, so later steps find a character at rest or none.
 */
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

constexpr double kMove = 0.3;   // s
constexpr double kSunkY = 450;  // with this y, even the characters are below the screen
constexpr std::uint32_t kLit = 0xFFFFFF, kDark = 0x666666;

const resources::Place& placeOf(const char* part) { return resources::Places::of("basic").at(part, "dialog"); }

// The part's name selects its place in the layout and becomes the name of the object. Only parts
// with a slice are stretched to the size of their place.
base::Ref<media::Bitmap> add(platform::Container& into, Basic::Slot picture, const char* part) {
  const resources::Place& place = placeOf(part);
  auto made = put(into, make<media::Bitmap>(Basic::getSpecifiedTexture(picture)), {place.box.x, place.box.y});
  if (!place.slice.empty()) made->stretch(place.slice, place.box.width, place.box.height);
  made->name = part;
  return made;
}

base::Ref<platform::TextField> addField(platform::Container& into, const char* name) {
  auto field = resources::Places::of("basic").field(name, "dialog");
  into.addChild(field);
  return field;
}

}  // namespace

// The order of the children matters: the pictures come first, so the characters stand behind the
// names, the box and the text.
void DialogBox::onCreate() {
  View::onCreate();
  name = "talk";
  pictures_ = put(*this, make<platform::Container>());
  for (bool left : {true, false}) build(left);
  add(*this, Basic::DialogBoxContentBack, "DialogBoxContentBack");
  content_ = addField(*this, "said");
  turnArrow_ = add(*this, Basic::TurnPage, "TurnPage");
  turnArrow_->setVisible(false);
  turnArrow_->setTouchable(false);
  Tween::to(
      turnArrow_.get(), 0.4, {{prop::y, turnArrow_->y() + 8}}, platform::ease::quadOut,
      {.life = scope_, .endless = true});
  // Starts below the screen, so that `rise` has a way to go.
  setY(kSunkY);
  rise();
  if (!skip_) return;
  auto button = add(*this, Basic::BtnSkip, "BtnSkip");
  // `GuideManager` looks for this name, so that a tap on the button doesn't turn the page as well.
  button->name = "skip";
  bind(button, skip_);
}

static base::Weak<DialogBox> latestBox;

// A hidden parent counts too: while the guide is hidden by a pause, the result is -1.
int DialogBox::leftCharacter() {
  auto box = latestBox.lock();
  bool isSeen = box && box->visible() && box->parent() && box->parent()->visible();
  return isSeen ? box->sides_[0].key : -1;
}

void DialogBox::rise() {
  latestBox = this;
  setVisible(true);
  setTouchable(true);
  Tween::to(this, kMove, {{prop::y, 0}}, platform::ease::quadOut, {.life = scope_, .replaceAll = true});
}

void DialogBox::sink(std::function<void()> gone) {
  for (Side& one : sides_) one.hold.release();
  setTouchable(false);
  // `gone` comes last, since it may remove the box, as the callback of `GuideManager::fadeOut`
  // does.
  auto sunk = [this, gone = std::move(gone)] {
    setVisible(false);
    content_->setText("");  // otherwise the old words would come back until the next speaker has arrived
    if (gone) gone();
  };
  Tween::to(
      this, kMove, {{prop::y, kSunkY}}, platform::ease::linear,
      {.life = scope_, .replaceAll = true, .completed = sunk});
}

void DialogBox::build(bool left) {
  Side& one = side(left);
  one.label = put(*this, make<platform::Container>());
  one.label->setVisible(false);
  one.plate = add(*one.label, Basic::DialogBoxNameBack, left ? "DialogBoxNameBack" : "nameRightBack");
  one.name = addField(*one.label, left ? "nameLeft" : "nameRight");
}

// The point is the lower outer corner of the picture. A speaker on the left stands at x = 5, a
// listener at 0; on the right, the same steps count back from the stage width. The speaker is also
// 3 lower.
base::Point DialogBox::positionOf(bool left, bool isSpeaking) {
  double step = isSpeaking ? 5 : 0;
  return {left ? step : platform::kStageWidth - step, placeOf("DialogBoxContentBack").box.y + (isSpeaking ? 3 : 0)};
}

void DialogBox::setTalkMan(int key, const std::string& name, const std::string& content, bool left) {
  finishMove(left);
  Side& one = side(left);
  // Must be read after `finishMove`, which resets the key if the image was still loading. The same
  // character then enters anew.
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

// Ends the movement of the character on this side immediately. If the character's image is still loading, the character
// never appears.
void DialogBox::finishMove(bool left) {
  // Completing an exit can start the entrance of the next character, whose picture may move in
  // turn, hence the loop. The extra reference keeps the old picture alive while the callback of
  // `leave` clears the member.
  Side& one = side(left);
  while (one.picture && Tween::isMoving(one.picture.get())) Tween::completeAll(base::Ref(one.picture).get());
  // What remains is a key without a picture, which means that the image is still loading.
  if (one.picture || one.key < 0) return;
  one.arrival.restart();
  one.hold.release();
  one.key = -1;
}

// If the image can't be loaded, the speaker is invisible, but the text still appears.
void DialogBox::enter(int key, const std::string& content, bool left) {
  Side& one = side(left);
  one.key = key;
  // Taken before the request, so input is off while the image loads and not just during the slide.
  one.hold = forms::InputHold::take();
  resources::DataCharacterImageResource.getSingleData(
      one.arrival, std::uint32_t(key), [=, this](const base::Ref<media::BitmapData>* data) {
        Side& one = side(left);
        // Even without image data there is a bitmap, since `leave` needs one to move.
        one.picture = make<media::Bitmap>(data ? *data : nullptr);
        // The pivot is the lower right corner. On the left, mirroring turns it into the lower left
        // one, so on both sides it is the outer corner.
        if (data) one.picture->setPivot((*data)->width(), (*data)->height());
        if (left) one.picture->setScaleX(-1);
        base::Point there = positionOf(left, true);
        // On the left, the slide goes from x = -295 to 5.
        put(*pictures_, one.picture, {there.x + outsideOffset(left), there.y});
        Tween::to(
            one.picture.get(), kMove, {{prop::x, there.x}}, platform::ease::quadOut,
            {.life = scope_, .completed = [=, this] {
               side(left).hold.release();
               setTalkContent(content, left);
             }});
      });
}

// The character slides out of the screen. The name stays, since another character may follow.
void DialogBox::leave(bool left, std::function<void()> gone) {
  // Needs a picture. The callers ensure this with `finishMove`, after which a key of 0 or more
  // implies one.
  Side& one = side(left);
  one.hold = forms::InputHold::take();
  Tween::to(
      one.picture.get(), kMove, {{prop::x, one.picture->x() + outsideOffset(left)}}, platform::ease::quadOut,
      {.life = scope_, .completed = [=, this] {
         Side& one = side(left);
         std::exchange(one.picture, nullptr)->removeFromParent(true);
         one.key = -1;
         one.hold.release();
         // Must be last: `gone` may call `enter` for this side, and the lines above would then
         // clear the new key and release the new hold.
         gone();
       }});
}

// The name disappears only after the character has left.
void DialogBox::removeTalkMan(bool left) {
  finishMove(left);
  if (side(left).key >= 0) leave(left, [=, this] { side(left).label->setVisible(false); });
}

void DialogBox::showTurnArrow(bool shown) {
  const bool isAtRest = stage() && stage()->input();  // input is off while a character comes or goes
  turnArrow_->setVisible(shown && isAtRest && !content_->text().empty());
}

void DialogBox::setTalkContent(const std::string& content, bool left) {
  forms::playSound("bgs_turn_page");
  content_->setText(content);
  focusTalkMan(left);
}

// Also moves the pictures, at once and without a tween: the previous speaker steps back to the
// edge as the new one steps forward.
void DialogBox::focusTalkMan(bool left) {
  for (bool isLeft : {true, false}) {
    Side& one = side(isLeft);
    const bool isSpeaking = isLeft == left;
    std::uint32_t tint = isSpeaking ? kLit : kDark;
    if (one.picture) {
      one.picture->setTint(tint);
      one.picture->setPosition(positionOf(isLeft, isSpeaking).x, positionOf(isLeft, isSpeaking).y);
    }
    one.plate->setTint(tint);
    one.name->setTint(tint);
    one.label->setVisible(one.key >= 0);
  }
}

// Slides end with the scope of the view and then no longer release their holds, so input would
// stay off without this.
void DialogBox::onDisposed() {
  for (Side& one : sides_) {
    one.arrival.end();
    one.hold.release();
  }
}

}  // namespace guide
