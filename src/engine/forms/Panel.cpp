/*
 * Makes the separate parts of a message box and animates its opening. The functions keep no state;
 * the caller puts the parts together and places the box. `popUp` comes after that, because it
 * takes the box's current position and scale as the end of the animation.
 */
#include "engine/forms/Panel.h"

#include "engine/forms/Input.h"
#include "engine/media/Bitmap.h"
#include "engine/media/FontManager.h"
#include "engine/resources/BasicUIResourceManager.h"

namespace forms {

base::Ref<platform::Shape> makePanel(double width, double height) {
  auto panel = base::make<platform::Shape>();
  panel->lineStyle(3, 0xFFCD9B);
  panel->beginFill(0x45141A);
  panel->drawRoundRect(0, 0, width, height, 12, 12);
  return panel;
}

void addPeekingFriend(platform::Container& box, base::Point corner) {
  constexpr double kFromRight = 160, kAbove = 52;
  auto picture =
      resources::BasicUIResourceManager::getSpecifiedTexture(resources::BasicUIResourceManager::PeekingFriend);
  // The picture is only decoration, so the box works without it.
  if (!picture) return;
  auto shown = base::make<media::Bitmap>(picture);
  shown->setTouchable(false);
  // With the corner at (700, 200), the picture stands at (540, 148), so it begins 52 px above the
  // edge.
  shown->setPosition(corner.x - kFromRight, corner.y - kAbove);
  box.addChild(shown);
}

void popUp(platform::DisplayObject& box, double width, double height) {
  namespace prop = platform::prop;
  constexpr double kSmallScale = 0.8, kSeconds = 0.25;
  // Half of the missing size on each side keeps the center in place, provided that the box's
  // origin is its upper left corner. A box 500 wide starts 500 * 0.2 / 2 = 50 px further right.
  double x = box.x() + width * (1 - kSmallScale) / 2, y = box.y() + height * (1 - kSmallScale) / 2;
  // `from` makes the listed values the start of the tween. The hold is taken while the callback is
  // created, so input is disabled from the first frame until the tween completes.
  platform::Tween::to(
      &box, kSeconds, {{prop::scale, kSmallScale}, {prop::x, x}, {prop::y, y}}, platform::ease::backOut,
      {.from = true, .completed = [hold = InputHold::take()] { hold.release(); }});
}

base::Ref<platform::TextField> makePanelText(
    const base::Rect& box, const std::string& text, double size, const std::string& font) {
  auto field = base::make<platform::TextField>(
      box.width, box.height, text, font.empty() ? media::FontManager::BITMAP_FONT_TIPS_TXT : font, size, 0xFFFFFF);
  field->setPosition(box.x, box.y);
  field->setShrink(true);
  return field;
}

base::Ref<platform::DisplayObject> makeAnswerButton(Answer answer, double x, double y) {
  using Basic = resources::BasicUIResourceManager;
  struct Row {
    Basic::Slot picture;
    const char *label, *name;
  };
  // Indexed by `Answer`, so the rows must keep the order of the enum. `Ok` shares its name with
  // the "Yes" buttons and `Cancel` with the "No" buttons, so code that finds buttons by name needs
  // no extra cases.
  static constexpr Row kRows[] = {
      {Basic::Yes, "Yes", "btnYes"},      {Basic::No, "No", "btnNo"},       {Basic::Ok, "OK", "btnYes"},
      {Basic::Cancel, "Cancel", "btnNo"}, {Basic::RedYes, "Yes", "btnYes"}, {Basic::GreenNo, "No", "btnNo"},
  };
  const Row& row = kRows[int(answer)];
  base::Ref<platform::DisplayObject> button;
  if (auto picture = Basic::getSpecifiedTexture(row.picture))
    button = base::make<media::Bitmap>(picture);
  else
    button = base::make<platform::TextField>(140, 60, row.label, "", 36, 0xFFCD9B);
  button->name = row.name;
  button->setPosition(x, y);
  return button;
}

}  // namespace forms
