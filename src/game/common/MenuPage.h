#pragma once
// A page of the menu, such as the shop. The menu shows one page at a time, between its upper and lower bar, and creates
// it anew each time.
#include <optional>

#include "engine/core/Event.h"
#include "engine/forms/View.h"
#include "engine/resources/Drawing.h"
#include "game/scenes/Scenes.h"

namespace common {

// The counter that the menu's upper bar shows beside the gold. A form above the menu can send this event to show the
// counter that it needs. Without a value, the event restores the counter of the page.
enum class Counter { Hearts, Diamonds };
inline constexpr core::Event<std::optional<Counter>> EVENT_HUD_RES_BTNS_STATUS{"event_hud_res_btns_status"};

// Tells the player why a page can't be opened yet, such as "Clean Sweep opens when you have won level 1-10!". Empty if
// it can be opened.
std::string whyLocked(scenes::Page page);

class MenuPage : public forms::View {
 public:
  // Goes one step back within the page. Returns false if there is no such step; then the menu leaves the page.
  virtual bool back() { return false; }
  // The buttons of the menu that work while this page is open. Mail, daily tasks, offers, invitations, the bonus for
  // the first diamonds and the device's back key always work.
  enum class Buttons { All, OnlyBack, None };
  Buttons buttons() const { return buttons_; }
  std::function<void()> buttonsChanged;  // set by the menu
  virtual void interrupted() {}          // a question that concerns the whole game covers the page
  virtual void leaving() {}              // the player leaves the menu or quits the game
  // Called if the page is requested while it is already open. The argument says what it should show, such as goods.
  virtual void turnTo(int) {}
  // Fades the page out. Input is off meanwhile.
  void tweenToDisappear(std::function<void()> gone);

 protected:
  void setButtons(Buttons buttons);
  // Adds a tab to the page, at the height of the menu's lower bar. `place` is its group in the drawing.
  base::Ref<media::Sprite> addTab(
      const resources::Drawing& drawing, const char* place, const char* icon, const char* word,
      std::function<void()> tapped);
  static void setButtonFilter(platform::Container& tab, bool isOpen);

 private:
  Buttons buttons_ = Buttons::All;
};

}  // namespace common
