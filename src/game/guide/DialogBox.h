#pragma once
// Two characters who talk: a box with the words, and on it at most one figure on each side, with its name. The speaker
// is lit and steps forward, the other one stands back in the dark. Figures come and go over the edges of the screen,
// and meanwhile the stage takes no touches. The box itself rises into the screen and sinks out of it.
#include <functional>

#include "engine/forms/Input.h"
#include "engine/forms/View.h"
#include "engine/media/Bitmap.h"
#include "platform/display/TextField.h"

namespace guide {

class DialogBox : public forms::View {
 public:
  // Without `skip` the box has no button for skipping.
  explicit DialogBox(std::function<void()> skip = {}) : skip_(std::move(skip)) {}
  void onCreate() override;
  void rise();
  void sink(std::function<void()> gone = {});  // holds nobody up

  // `left` names the side of the speaker. The words are shown once the speaker has come.
  void setTalkMan(int key, const std::string& name, const std::string& content, bool left);
  void removeTalkMan(bool left);
  void setTalkContent(const std::string& content, bool left);
  void focusTalkMan(bool left);
  static int guest();         // who stands at the left of a box that is seen, also while it sinks, or -1
  void offerTurn(bool taps);  // a small arrow hops while a tap turns the page; new words put it away

 private:
  struct Side {
    int key = -1;  // the figure that stands there or is on its way, or -1
    base::Ref<media::Bitmap> picture, plate;
    base::Ref<platform::TextField> name;
    base::Ref<platform::Container> label;  // plate and name
    bool lit = false;                      // he speaks
    base::Scope coming;
    forms::InputHold hold;
  };
  static double outwards(bool left) { return left ? -300 : 300; }
  static base::Point place(bool left, bool lit);
  Side& side(bool left) { return sides_[left ? 0 : 1]; }
  void build(bool left);
  void settle(bool left);
  void enter(int key, const std::string& content, bool left);
  void leave(bool left, std::function<void()> gone);
  void ended() override;

  std::function<void()> skip_;
  Side sides_[2];
  base::Ref<platform::Container> pictures_;
  base::Ref<platform::TextField> content_;
  base::Ref<media::Bitmap> turn_;
};

}  // namespace guide
