#include "game/accounts/FormSelectLanguage.h"

#include "engine/config/ConfigDynamic.h"
#include "engine/media/FontManager.h"
#include "engine/resources/BasicUIResourceManager.h"
#include "engine/resources/ScreenAtlases.h"
#include "engine/texts/LanguageManager.h"
#include "engine/texts/Text.h"
#include "platform/display/Shape.h"
#include "platform/display/TextField.h"

namespace accounts {
namespace {

using base::Point;
using config::ConfigDynamic;
using media::VexelUtil::put;
using platform::Container;
using resources::BasicUIResourceManager;

base::Weak<FormSelectLanguage> form;
base::Weak<Container> overlay;  // the progress bar with all that lies below it

const resources::ScreenAtlas& art() { return resources::FormSelectLanguageResourceMananger; }

base::Ref<media::Bitmap> word(const std::string& code) {
  const char* name = code == "cn" ? "wordChinese" : code == "jp" ? "wordJap" : code == "kr" ? "wordKorea" : "wordEn";
  return base::make<media::Bitmap>(art().picture(name));
}

constexpr double BGWIDTH = 500, BTN_LANGUAGE_START_Y = 100, BTN_LANGUAGE_SPASE_HEIGHT = 60;
constexpr double BNT_YES_ADJUST_X = 50, BNT_NO_ADJUST_X = 310;
constexpr std::uint32_t kPanel = 0x45141A, kBorder = 0xFFCD9B;
// The chosen button is larger than the others.
constexpr Point kSelected{0, 0}, kUnselected{5, 4};

}  // namespace

void FormSelectLanguage::show(std::function<void(const std::string&)> changeCallBack) {
  if (form) return;
  auto opened = base::make<FormSelectLanguage>(std::move(changeCallBack));
  form = opened.get();
  opened->open();
}

FormSelectLanguage::FormSelectLanguage(std::function<void(const std::string&)> changed)
    : Form({.slide = 600}), changed_(std::move(changed)), selected_(texts::LanguageManager::CURRENT_LANGUAGE_TYPE) {}

void FormSelectLanguage::build() {
  name = "FormSelectLanguage";
  auto panel = put(*this, base::make<platform::Shape>());
  auto title = put(
      *this,
      base::make<platform::TextField>(
          430, 50, texts::Text::TEXT_LANGUAGE_SELECT_TITILE, media::FontManager::BITMAP_FONT_BASIC_TXT, 36, 0xFFFFFF),
      {(BGWIDTH - 430) / 2, 22});
  title->setShrink(true);

  const auto& languages = ConfigDynamic::LANGUAGE_TYPES;
  const std::string& current = texts::LanguageManager::CURRENT_LANGUAGE_TYPE;
  for (std::size_t i = 0; i < languages.size(); ++i) {
    const std::string& code = languages[i];
    double column = (i % 2 ? BNT_NO_ADJUST_X : BNT_YES_ADJUST_X) + (i % 2 ? -25 : 25);
    auto button =
        put(*this, base::make<Container>(), {column, BTN_LANGUAGE_START_Y + double(i / 2) * BTN_LANGUAGE_SPASE_HEIGHT});
    button->name = code;
    backgrounds_.push_back(put(*button, base::make<media::Bitmap>()));
    auto normal = art().picture("btnNormal");
    auto lettering = word(code);
    if (normal)
      put(*button, lettering,
          {kUnselected.x + (normal->width() - lettering->width()) / 2,
           kUnselected.y + (normal->height() - lettering->height()) / 2});
    if (code == current) put(*button, base::make<media::Bitmap>(art().picture("selected")), {99, 3});
    bind(
        button.get(), [this, code] { select(code); }, input::Press::Fade);
  }
  select(selected_);

  double rows = double((languages.size() + 1) / 2), answers = 130 + BTN_LANGUAGE_SPASE_HEIGHT * rows;
  auto yes =
      put(*this, base::make<media::Bitmap>(BasicUIResourceManager::getSpecifiedTexture(BasicUIResourceManager::Yes)),
          {BNT_YES_ADJUST_X, answers});
  auto no =
      put(*this, base::make<media::Bitmap>(BasicUIResourceManager::getSpecifiedTexture(BasicUIResourceManager::No)),
          {BNT_NO_ADJUST_X, answers});
  yes->name = "btnYes", no->name = "btnNo";
  bind(yes, [this] { confirm(); });
  bind(no, [this] { close(); });

  double height = answers + yes->height() + 30;
  panel->lineStyle(3, kBorder);
  panel->beginFill(kPanel);
  panel->drawRoundRect(0, 0, BGWIDTH, height, 12, 12);
  panel->endFill();
  setPosition((960 - BGWIDTH) / 2, (640 - height) / 2);
}

void FormSelectLanguage::select(const std::string& code) {
  selected_ = code;
  for (std::size_t i = 0; i < backgrounds_.size(); ++i) {
    bool chosen = ConfigDynamic::LANGUAGE_TYPES[i] == code;
    backgrounds_[i]->setBitmapData(art().picture(chosen ? "btnSelect" : "btnNormal"));
    Point place = chosen ? kSelected : kUnselected;
    backgrounds_[i]->setPosition(place.x, place.y);
  }
}

void FormSelectLanguage::confirm() {
  close([changed = changed_, code = selected_] {
    if (changed && code != texts::LanguageManager::CURRENT_LANGUAGE_TYPE) changed(code);
  });
}

void LanguageLoadingProgress::showProgress(const std::string& languageType, Kind kind) {
  if (overlay) return;
  auto shown = base::make<Container>();
  overlay = shown.get();
  shown->name = "progress";
  shown->addChild(media::VexelUtil::coverMaskToStage());
  auto frame = put(*shown, base::make<media::Bitmap>(art().picture("progressBg")));
  double x = (960 - frame->width()) / 2, y = (640 - frame->height()) / 2 + (kind == Language ? 90 : 0);
  frame->setPosition(x, y);
  put(*shown, base::make<media::Bitmap>(art().picture("progress")), {x + 7, y + 9})->name = "bar";
  if (kind == Language) {
    put(*shown, base::make<media::Bitmap>(art().picture("standMan")), {x + 114, y - 90});
    auto lettering = word(languageType);
    lettering->setScale(0.7);
    put(*shown, lettering, {x + (frame->width() - lettering->width()) / 2, y - 75});
  }
  loadingProgress(0, 0);
  forms::Layers::add(forms::Layer::Form, shown);
}

void LanguageLoadingProgress::loadingProgress(std::size_t loaded, std::size_t total) {
  if (overlay) overlay->childByName("bar")->setScaleX(total ? double(loaded) / double(total) : 0);
}

void LanguageLoadingProgress::removeProgress() {
  if (overlay) overlay->removeFromParent(true);
}

}  // namespace accounts
