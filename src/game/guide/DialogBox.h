#pragma once
// The dialog of two characters: a box with the text, and on each side at most one character with a name. The speaker is
// bright and stands a step forward, the other character is darker. Characters slide in and out over the edges of the
// screen, and input is off meanwhile. The box itself rises from the bottom of the screen, and sinks back there.
#include <functional>

#include "engine/forms/Input.h"
#include "engine/forms/View.h"
#include "engine/media/Bitmap.h"
#include "platform/display/TextField.h"

namespace guide {

class DialogBox : public forms::View {
 public:
  // Without `skip`, there is no button to skip the dialog.
  explicit DialogBox(std::function<void()> skip = {}) : skip_(std::move(skip)) {}
  void onCreate() override;
  void rise();
  void sink(std::function<void()> gone = {});  // input stays on meanwhile

  // `left` is the side of the speaker. The text appears when the speaker has arrived.
  void setTalkMan(int key, const std::string& name, const std::string& content, bool left);
  void removeTalkMan(bool left);
  void setTalkContent(const std::string& content, bool left);
  void focusTalkMan(bool left);
  // The character on the left side of a visible dialog, or -1. The character still counts while the box sinks.
  static int leftCharacter();
  // Shows or hides a small arrow, which means that a tap turns the page.
  void showTurnArrow(bool shown);

 private:
  struct Side {
    int key = -1;  // the character on this side, or on the way there; -1 if there is none
    base::Ref<media::Bitmap> picture, plate;
    base::Ref<platform::TextField> name;
    base::Ref<platform::Container> label;  // the name and its plate
    base::Scope arrival;
    forms::InputHold hold;
  };
  static double outsideOffset(bool left) { return left ? -300 : 300; }
  static base::Point positionOf(bool left, bool isSpeaking);
  Side& side(bool left) { return sides_[left ? 0 : 1]; }
  void build(bool left);
  void finishMove(bool left);
  void enter(int key, const std::string& content, bool left);
  void leave(bool left, std::function<void()> gone);
  void onDisposed() override;

  std::function<void()> skip_;
  Side sides_[2];
  base::Ref<platform::Container> pictures_;
  base::Ref<platform::TextField> content_;
  base::Ref<media::Bitmap> turnArrow_;
};

}  // namespace guide
