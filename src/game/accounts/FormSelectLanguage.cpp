/*
 * Lets the player pick one of the configured languages, and shows a bar while something loads. A
 * tap on a word only moves the highlight, through `select`; the choice reaches the callback when
 * `confirm` closes the form. The buttons are laid out on a grid calculated from a few sample
 * places in the drawing, so the panel adapts to the length of the list. The bar is a separate
 * window that uses the same pictures: `showProgress` opens it, `loadingProgress` fills it and
 * `removeProgress` destroys it.
 */
#include "game/accounts/FormSelectLanguage.h"

#include "engine/config/ConfigDynamic.h"
#include "engine/forms/Panel.h"
#include "engine/texts/LanguageManager.h"
#include "engine/texts/Text.h"

namespace accounts {
namespace {

using config::ConfigDynamic;
using forms::Answer;
using media::VexelUtil::put;

// Returns the image with the name of this language. Without one, returns the image for English.
base::Ref<media::BitmapData> wordFor(const std::string& code) {
  auto word = FormSelectLanguage::art().picture("word-" + code);
  return word ? word : FormSelectLanguage::art().picture("word-en");
}

}  // namespace

FormSelectLanguage::FormSelectLanguage(std::function<void(const std::string&)> callback)
    : Window("FormSelectLanguage", {.slide = 600}),
      callback_(std::move(callback)),
      selected_(texts::LanguageManager::CURRENT_LANGUAGE_TYPE) {}

void FormSelectLanguage::build() {
  drawing_.state = "choice";
  const base::Rect& box = drawing_.at("box").box;
  std::size_t count = ConfigDynamic::LANGUAGE_TYPES.size();
  // With six languages, the last index 5 is in the third row and index 2 in the second, so the
  // panel grows by the height of one row. With three or four, the result is 0.
  double extraHeight = positionOf(count - 1).y - positionOf(2).y;  // the panel in the drawing has room for two rows
  drawing_.put(*this, forms::makePanel(box.width, box.height + extraHeight), "box");
  forms::addPeekingFriend(*this, {box.x + box.width, box.y});
  drawing_.field(*this, "title", texts::Text::TEXT_LANGUAGE_SELECT_TITILE);
  for (std::size_t i = 0; i < count; ++i) addButton(i);
  // Has to follow the loop, since the plates have no picture and no position until `select` gives
  // them one.
  select(selected_);
  auto addAnswer = [&](Answer kind, const char* place, std::function<void()> action) {
    const base::Rect& at = drawing_.at(place).box;
    auto button = forms::makeAnswerButton(kind, at.x, at.y + extraHeight);
    addChild(button);
    bind(button, std::move(action));
  };
  addAnswer(Answer::Yes, "yes", [this] { confirm(); });
  addAnswer(Answer::No, "no", [this] { close(); });
  // The panel has grown only downwards, so half of the growth is taken back to keep it centered
  // where the drawing has it.
  setY(-extraHeight / 2);
}

// Returns where the word with this index belongs. The drawing shows the first words of two columns and of two rows.
base::Point FormSelectLanguage::positionOf(std::size_t index) const {
  base::Point first = drawing_.point("word-en"), column = drawing_.point("word-cn"), row = drawing_.point("word-kr");
  // The integer division gives the row: index 5 is in the second column, two row heights below the
  // first word.
  return {index % 2 ? column.x : first.x, first.y + double(index / 2) * (row.y - first.y)};
}

// Each button's container is at the position of its word, so the other parts of a button need
// their distance from a word in the drawing.
base::Point FormSelectLanguage::offsetBetween(const char* word, const char* part) const {
  base::Point a = drawing_.point(word), b = drawing_.point(part);
  return {b.x - a.x, b.y - a.y};
}

void FormSelectLanguage::addButton(std::size_t language) {
  const std::string& code = ConfigDynamic::LANGUAGE_TYPES[language];
  auto button = put(*this, base::make<platform::Container>());
  base::Point position = positionOf(language);
  button->setPosition(position.x, position.y);
  button->name = code;
  // The plate is added before the word, so it lies under it. Its index in `plates_` is the index
  // of the language, which `select` relies on.
  plates_.push_back(put(*button, base::make<media::Bitmap>()));
  put(*button, base::make<media::Bitmap>(wordFor(code)));
  // This mark stays on the language in use, while the plate shows which one was tapped last.
  if (code == texts::LanguageManager::CURRENT_LANGUAGE_TYPE)
    put(*button, base::make<media::Bitmap>(art().picture("selected")), offsetBetween("word-en", "selected"));
  bind(button, [this, code] { select(code); }, input::Press::Fade);
}

// The plate of the selected language is larger than the others, so it has another position.
void FormSelectLanguage::select(const std::string& code) {
  selected_ = code;
  for (std::size_t i = 0; i < plates_.size(); ++i) {
    bool chosen = ConfigDynamic::LANGUAGE_TYPES[i] == code;
    plates_[i]->setBitmapData(art().picture(chosen ? "btnSelect" : "btnNormal"));
    base::Point position = chosen ? offsetBetween("word-en", "btnSelect") : offsetBetween("word-cn", "btnNormal");
    plates_[i]->setPosition(position.x, position.y);
  }
}

void FormSelectLanguage::confirm() {
  // The action has its own copies of the callback and the code, so it doesn't need the form's
  // members after closing.
  close([callback = callback_, code = selected_] {
    if (callback && code != texts::LanguageManager::CURRENT_LANGUAGE_TYPE) callback(code);
  });
}

namespace {

// The window with the bar. `fraction` is kept apart from `bar`, so that progress reported before
// `build` has made the bar isn't lost.
struct Progress : forms::Window<Progress> {
  static auto& art() { return resources::FormSelectLanguageResourceManager; }
  Progress(std::string code, LanguageLoadingProgress::Kind shown)
      : Window("FormSelectLanguage", {.slide = 0, .seconds = 0, .silent = true}),
        language(std::move(code)),
        kind(shown) {}
  void build() override {
    name = "progress";
    drawing_.state = "progress";
    drawing_.picture(*this, "progressBg");
    bar = drawing_.picture(*this, "progress");
    media::VexelUtil::fillBar(*bar, fraction);
    if (kind != LanguageLoadingProgress::Language) return;
    drawing_.picture(*this, "standMan");
    auto label = base::make<media::Bitmap>(wordFor(language));
    drawing_.put(*this, label, "word");
    label->setWidth(drawing_.at("word").box.width);
    // Setting the width has changed only the horizontal scale. Copying it keeps the proportions: a
    // word 200 wide in a box of 100 is scaled by 0.5 both ways.
    label->setScaleY(label->scaleX());
  }
  void back() override {}

  std::string language;
  LanguageLoadingProgress::Kind kind;
  double fraction = 0;
  base::Ref<media::Bitmap> bar;
};

}  // namespace

void LanguageLoadingProgress::showProgress(const std::string& languageType, Kind kind) {
  Progress::show(languageType, kind);
}

void LanguageLoadingProgress::loadingProgress(std::size_t loaded, std::size_t total) {
  Progress* progress = Progress::getExistInstance();
  if (!progress) return;
  // A total of 0 counts as no progress, which avoids a division by zero; 30 of 120 gives 0.25.
  progress->fraction = total ? double(loaded) / double(total) : 0;
  if (progress->bar) media::VexelUtil::fillBar(*progress->bar, progress->fraction);
}

void LanguageLoadingProgress::removeProgress() { Progress::destroy(); }

}  // namespace accounts
