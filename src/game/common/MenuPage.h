#pragma once
// What the menu shows between its bars: one page at a time, built anew each time. Its own tabs stand on the page.
#include "engine/core/Event.h"
#include "engine/forms/View.h"
#include "engine/resources/Drawing.h"

namespace common {

// What the menu counts beside the gold. A form over it asks for what it deals in; without a payload the page's own
// counter comes back.
enum class Counter { Energy, Diamonds };
inline constexpr core::Event EVENT_HUD_RES_BTNS_STATUS{"event_hud_res_btns_status"};

class MenuPage : public forms::View {
 public:
  // One step back within the page; false: there is none, and the menu leaves it.
  virtual bool back() { return false; }
  virtual bool keepsPlayer() const { return false; }  // the return button is idle; the device's back key is not
  std::function<void()> keepingChanged;               // the menu hands this in, to hear of it
  virtual void interrupted() {}                       // a question of the whole game lies over it
  virtual void leaving() {}                           // the player goes elsewhere, or ends the program
  // Asked for while it is open: goods to show, a tab.
  virtual void turnTo(int) {}
  std::function<void(bool able)> setBtnMouseAll;  // the menu's buttons, but for the way back; it hands this in
  // Fades; no touch reaches anything meanwhile.
  void tweenToDisappear(std::function<void()> gone);

 protected:
  // On the menu's lower bar; `place` is its group in the drawing.
  base::Ref<media::Sprite> addTab(
      const resources::Drawing& drawing, const char* place, const char* icon, const char* word,
      std::function<void()> tapped);
  static void setButtonFilter(platform::Container& tab, bool isOpen);
};

}  // namespace common
