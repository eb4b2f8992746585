#include "platform/input/TextInput.h"

#include <SDL2/SDL.h>

#include <algorithm>
#include <cmath>

#include "platform/data/Text.h"
#include "platform/display/Glyphs.h"
#include "platform/display/Image.h"
#include "platform/display/TextField.h"
#include "platform/input/Keys.h"
#include "platform/time/Clock.h"

namespace platform {
namespace {

constexpr double kCaretWidth = 2, kBlink = 500;  // stage units; ms
base::Weak<TextInput> current, latest;
base::Rect reportedArea;  // the rectangle of the focused input that SDL was last given
// Composed text that an input has kept before the input method finished it, for example when the input lost the focus.
// The input method may send it again as typed text, which is then ignored.
std::string keptText;

// Whether the key writes a character, including the keys of the number pad.
bool writesCharacter(const KeyEvent& event) {
  if (event.ctrl || event.alt) return false;
  return (event.code >= key::kSpace && event.code < key::kBack && event.code != SDLK_DELETE) ||
         (event.code >= SDLK_KP_DIVIDE && event.code <= SDLK_KP_PERIOD);
}

// `set` contains single characters and ranges, such as "0-9a-zA-Z_".
bool isIn(const std::u32string& set, char32_t c) {
  for (std::size_t i = 0; i < set.size(); ++i) {
    bool range = i + 2 < set.size() && set[i + 1] == '-';
    if (range ? c >= set[i] && c <= set[i + 2] : c == set[i]) return true;
    if (range) i += 2;
  }
  return false;
}

// Whether the system font has the character. Others, such as emoji, would be invisible.
bool isDrawn(char32_t character) {
  const Font* font = Font::system();
  return !font || std::ranges::any_of(font->faces, [=](const auto& face) { return face->glyph(character) != 0; });
}

bool isShown(const DisplayObject* object) {
  for (; object; object = object->parent())
    if (!object->visible()) return false;
  return true;
}

}  // namespace

TextInput::TextInput(Options options) : options_(std::move(options)) {}
TextInput::~TextInput() = default;

void TextInput::onCreate() {
  Container::onCreate();
  letters_ = base::make<TextField>(options_.width, options_.height, "", "", options_.size, options_.color);
  letters_->setShrink(true);
  caret_ = base::make<Quad>(kCaretWidth, options_.size * 0.9, options_.color);
  caret_->setY((options_.height - options_.size * 0.9) / 2);
  caret_->setVisible(false);
  addChild(letters_);
  addChild(caret_);
  setChildrenTouchable(false);
  addedToStage().add(base::handler(this, &TextInput::handleAdded));
  removedFromStage().add(base::handler(this, &TextInput::handleRemoved));
}

void TextInput::handleAdded() { stage()->touched().add(base::handler(this, &TextInput::handlePress)); }

void TextInput::handleRemoved() {
  stage()->touched().remove(base::handler(this, &TextInput::handlePress));
  blur();
}

void TextInput::setText(std::string text) {
  text_ = std::move(text);
  hasProposal_ = false;
  composedLength_ = 0;
  blinkStart_ = Clock::now();
  std::u32string shown = codePoints(text_);
  if (options_.masked) std::fill(shown.begin(), shown.end(), U'•');
  std::replace(shown.begin(), shown.end(), U' ', U'\u00a0');  // no-break spaces keep the text in one line
  letters_->setText(utf8(shown));
}

void TextInput::propose(std::string text) {
  setText(std::move(text));
  hasProposal_ = true;
}

void TextInput::focus() {
  if (focused() || !stage() || !isShown(this)) return;
  if (current) current->blur();
  current = latest = this;
  blinkStart_ = Clock::now();
  Keys::typed().add(base::handler(this, &TextInput::type));
  Keys::composed().add(base::handler(this, &TextInput::compose));
  Keys::focusLost().add(base::handler(this, &TextInput::keepComposed));
  Keys::setTextInputHandler(
      [self = base::Weak<TextInput>(this)](const KeyEvent& event) { return self && self->handleKey(event); });
  frame().add(base::handler(this, &TextInput::showCaret));
  reportArea();
  SDL_StartTextInput();
}

// Tells the system where the input is, so that on-screen keyboards and the candidate lists of input methods don't cover
// it. Called every frame, since the position changes with the window's size.
void TextInput::reportArea() {
  const base::Rect pixels = stageBounds();
  const base::Rect area{
      pixels.x / pixelsPerUnit, pixels.y / pixelsPerUnit, pixels.width / pixelsPerUnit, pixels.height / pixelsPerUnit};
  if (area == std::exchange(reportedArea, area)) return;
  SDL_Rect rect{int(area.x), int(area.y), int(area.width), int(area.height)};
  SDL_SetTextInputRect(&rect);
}

void TextInput::blur() {
  if (!focused()) return;
  current = nullptr;
  keepComposed();
  Keys::typed().remove(base::handler(this, &TextInput::type));
  Keys::composed().remove(base::handler(this, &TextInput::compose));
  Keys::focusLost().remove(base::handler(this, &TextInput::keepComposed));
  Keys::setTextInputHandler({});
  frame().remove(base::handler(this, &TextInput::showCaret));
  caret_->setVisible(false);
  SDL_StopTextInput();
}

bool TextInput::focused() const { return current.get() == this; }
TextInput* TextInput::last() { return latest.get(); }

void TextInput::handlePress(const TouchEvent& event) {
  for (const Touch& touch : event.touches) {
    if (touch.phase != TouchPhase::Began) continue;
    if (!touch.target->isInside(this)) {
      blur();
      continue;
    }
    focus();
    if (focused()) SDL_StartTextInput();  // the player may have closed the on-screen keyboard
    if (hasProposal_) setText("");
  }
}

void TextInput::type(std::string_view typed) {
  if (keptText.starts_with(typed)) {
    keptText.erase(0, typed.size());
    return;
  }
  add(typed);
  composing_.clear();
}

void TextInput::compose(std::string_view state) {
  if (!state.empty()) keptText.clear();
  composedLength_ = add(state);
  composing_ = state;
}

void TextInput::keepComposed() {
  if (composing_.empty()) return;
  keptText = std::exchange(composing_, "");
  composedLength_ = 0;
}

std::size_t TextInput::add(std::string_view typed) {
  std::u32string text = codePoints(text_), allowed = codePoints(options_.characters);
  text.resize(text.size() - composedLength_);
  std::size_t added = 0;
  for (char32_t c : codePoints(typed)) {
    bool control = c < 0x20 || c == 0x7F;
    if (control || !(allowed.empty() ? isDrawn(c) : isIn(allowed, c))) continue;
    if (std::exchange(hasProposal_, false)) text.clear();
    if (options_.limit > 0 && int(text.size()) >= options_.limit) continue;
    text += c;
    ++added;
  }
  if (!hasProposal_) setText(utf8(text));  // input methods also send empty texts, which must not remove a proposal
  return added;
}

bool TextInput::handleKey(const KeyEvent& event) {
  if (!stage() || !isShown(this)) {  // it was hidden or removed since the last frame
    blur();
    return false;
  }
  keptText.clear();
  const bool pastes = event.ctrl && event.code == 'V';
  // If an input method doesn't use such a key, it sends the composed text only after the key's own text. Keep the
  // composed text now, so that the order is right.
  if (event.code == key::kTab || pastes || writesCharacter(event))
    keepComposed();
  else if (!composing_.empty())
    return true;  // the input method uses the key
  if (event.code == key::kEnter || event.code == key::kBack) return false;
  if (event.code == key::kBackspace) {
    std::u32string text = codePoints(text_);
    if (!text.empty()) text.pop_back();
    setText(utf8(text));
  } else if (event.code == key::kTab) {
    moveFocus(event.shift);
  } else if (pastes) {
    std::unique_ptr<char, void (*)(void*)> pasted(SDL_GetClipboardText(), SDL_free);
    if (pasted) add(pasted.get());
  }
  return true;
}

void TextInput::moveFocus(bool back) {
  std::vector<TextInput*> shown;
  for (int i = 0; i < parent()->numChildren(); ++i)
    if (auto* input = dynamic_cast<TextInput*>(parent()->childAt(i)); input && isShown(input)) shown.push_back(input);
  if (back) std::reverse(shown.begin(), shown.end());
  auto own = std::find(shown.begin(), shown.end(), this);
  (own + 1 < shown.end() ? own[1] : shown[0])->focus();
}

void TextInput::showCaret() {
  if (!isShown(this)) return blur();
  reportArea();
  caret_->setX(std::min(options_.width - kCaretWidth, (options_.width + letters_->textWidth()) / 2 + 1));
  caret_->setVisible(std::fmod(Clock::now() - blinkStart_, 2 * kBlink) < kBlink);
}

}  // namespace platform
