#pragma once
// What the menu shows between its bars: one page at a time, built anew each time. Its own tabs stand on the page.
#include <optional>

#include "engine/core/Event.h"
#include "engine/forms/View.h"
#include "engine/resources/Drawing.h"

namespace common {

// What the menu's upper bar counts beside the gold. A form over the menu can ask for the counter that it needs;
// none brings back the page's own.
enum class Counter { Hearts, Diamonds };
inline constexpr core::Event<std::optional<Counter>> EVENT_HUD_RES_BTNS_STATUS{"event_hud_res_btns_status"};

class MenuPage : public forms::View {
 public:
  // Goes one step back within the page. False when there is no such step: then the menu leaves the page.
  virtual bool back() { return false; }
  virtual bool keepsPlayer() const { return false; }  // the return button is idle; the device's back key is not
  std::function<void()> keepingChanged;               // the menu hands this in, to hear of it
  virtual void interrupted() {}                       // a question of the whole game lies over it
  virtual void leaving() {}                           // the player goes elsewhere, or ends the program
  // The page was asked for while it is open already: it turns to these goods, or to this tab.
  virtual void turnTo(int) {}
  // Switches the menu's buttons except the way back and the gifts for invitations; the menu sets this function.
  std::function<void(bool able)> setBtnMouseAll;
  // Fades out. Meanwhile no touch reaches anything.
  void tweenToDisappear(std::function<void()> gone);

 protected:
  // Adds a tab to the menu's lower bar; `place` is its group in the drawing.
  base::Ref<media::Sprite> addTab(
      const resources::Drawing& drawing, const char* place, const char* icon, const char* word,
      std::function<void()> tapped);
  static void setButtonFilter(platform::Container& tab, bool isOpen);
};

}  // namespace common
