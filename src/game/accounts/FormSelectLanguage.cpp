#include "game/accounts/FormSelectLanguage.h"

#include "engine/config/ConfigDynamic.h"
#include "engine/forms/Panel.h"
#include "engine/texts/LanguageManager.h"
#include "engine/texts/Languages.h"
#include "engine/texts/Text.h"

namespace accounts {
namespace {

using config::ConfigDynamic;
using forms::Answer;
using media::VexelUtil::put;

std::string imageName(const std::string& code) { return "word-" + code; }

// In the drawing, the positions of the buttons are named after the languages in `kLanguages`. Returns the name of the
// position with this index. The button that is put there can be for another language.
std::string positionName(std::size_t index) { return imageName(texts::kLanguages[index]); }

}  // namespace

FormSelectLanguage::FormSelectLanguage(std::function<void(const std::string&)> callback)
    : Window("FormSelectLanguage", {.slide = 600}),
      callback_(std::move(callback)),
      selected_(texts::LanguageManager::CURRENT_LANGUAGE_TYPE) {}

void FormSelectLanguage::build() {
  drawing_.state = "choice";
  const base::Rect& box = drawing_.at("box").box;
  std::size_t count = std::min(ConfigDynamic::LANGUAGE_TYPES.size(), std::size(texts::kLanguages));
  // In the drawing, the panel ends below the button at "lastRow". If there are more rows, the panel has to be higher.
  double extraHeight = drawing_.at(positionName(count - 1)).box.y - drawing_.at("lastRow").box.y;
  drawing_.put(*this, forms::makePanel(box.width, box.height + extraHeight), "box");
  forms::addPeekingFriend(*this, {box.x + box.width, box.y});
  drawing_.field(*this, "title", texts::Text::TEXT_LANGUAGE_SELECT_TITILE);
  for (std::size_t i = 0; i < count; ++i) addButton(i);
  select(selected_);
  auto addAnswer = [&](Answer kind, const char* place, std::function<void()> action) {
    const base::Rect& at = drawing_.at(place).box;
    auto button = forms::makeAnswerButton(kind, at.x, at.y + extraHeight);
    addChild(button);
    bind(button, std::move(action));
  };
  addAnswer(Answer::Yes, "yes", [this] { confirm(); });
  addAnswer(Answer::No, "no", [this] { close(); });
  setY(-extraHeight / 2);
}

base::Point FormSelectLanguage::offsetBetween(const std::string& label, const char* part) const {
  const base::Rect &a = drawing_.at(label).box, &b = drawing_.at(part).box;
  return {b.x - a.x, b.y - a.y};
}

void FormSelectLanguage::addButton(std::size_t language) {
  const std::string& code = ConfigDynamic::LANGUAGE_TYPES[language];
  auto button = base::make<platform::Container>();
  drawing_.put(*this, button, positionName(language));
  button->name = code;
  plates_.push_back(put(*button, base::make<media::Bitmap>()));
  put(*button, base::make<media::Bitmap>(art().picture(imageName(code))));
  if (code == texts::LanguageManager::CURRENT_LANGUAGE_TYPE)
    put(*button, base::make<media::Bitmap>(art().picture("selected")), offsetBetween(positionName(0), "selected"));
  bind(button, [this, code] { select(code); }, input::Press::Fade);
}

// The plate of the selected language is larger than the others, so it has another position.
void FormSelectLanguage::select(const std::string& code) {
  selected_ = code;
  for (std::size_t i = 0; i < plates_.size(); ++i) {
    bool chosen = ConfigDynamic::LANGUAGE_TYPES[i] == code;
    plates_[i]->setBitmapData(art().picture(chosen ? "btnSelect" : "btnNormal"));
    base::Point position =
        chosen ? offsetBetween(positionName(0), "btnSelect") : offsetBetween(positionName(1), "btnNormal");
    plates_[i]->setPosition(position.x, position.y);
  }
}

void FormSelectLanguage::confirm() {
  close([callback = callback_, code = selected_] {
    if (callback && code != texts::LanguageManager::CURRENT_LANGUAGE_TYPE) callback(code);
  });
}

namespace {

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
    auto label = base::make<media::Bitmap>(art().picture(imageName(language)));
    drawing_.put(*this, label, "word");
    label->setWidth(drawing_.at("word").box.width);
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
  progress->fraction = total ? double(loaded) / double(total) : 0;
  if (progress->bar) media::VexelUtil::fillBar(*progress->bar, progress->fraction);
}

void LanguageLoadingProgress::removeProgress() { Progress::destroy(); }

}  // namespace accounts
