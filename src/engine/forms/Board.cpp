/*
 * Builds the common parts of dialogs: the framed background, its text, and the answer buttons.
 * Each function returns a new object, which the caller has to add to its display.
 */
#include "engine/forms/Board.h"

#include "engine/media/Bitmap.h"
#include "engine/media/FontManager.h"
#include "engine/resources/BasicUIResourceManager.h"

namespace forms {

base::Ref<platform::Shape> makeBoard(double width, double height) {
  auto board = base::make<platform::Shape>();
  board->lineStyle(3, 0xFFCD9B);
  board->beginFill(0x45141A);
  board->drawRoundRect(0, 0, width, height, 12, 12);
  return board;
}

base::Ref<platform::TextField> makeBoardText(
    const base::Rect& box, const std::string& text, double size, const std::string& font) {
  // An empty `font` selects the font for tips.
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
    const char *word, *name;
  };
  // Indexed by the number of the answer, so the rows must stay in the order of `Answer`. `Lose`
  // and `Keep` have their own pictures but share word and name with `Yes` and `No`, so code that
  // looks at the button's name can't tell them apart.
  static constexpr Row kRows[] = {
      {Basic::Yes, "Yes", "btnYes"},
      {Basic::No, "No", "btnNo"},
      {Basic::Ok, "OK", "btnYes"},
      {Basic::Lose, "Yes", "btnYes"},
      {Basic::Keep, "No", "btnNo"}};
  const Row& row = kRows[int(answer)];
  base::Ref<platform::DisplayObject> button;
  // Without a picture, the word is shown as text. Name and position are set the same way for both
  // kinds.
  if (auto picture = Basic::getSpecifiedTexture(row.picture))
    button = base::make<media::Bitmap>(picture);
  else
    button = base::make<platform::TextField>(140, 60, row.word, "", 36, 0xFFCD9B);
  button->name = row.name;
  button->setPosition(x, y);
  return button;
}

}  // namespace forms
