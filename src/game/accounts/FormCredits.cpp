#include "game/accounts/FormCredits.h"

#include <algorithm>
#include <cmath>

#include "base/Numbers.h"
#include "engine/core/TickManager.h"
#include "engine/forms/GameEnds.h"
#include "engine/forms/Layers.h"
#include "engine/input/KeyboardManager.h"
#include "engine/media/FontManager.h"
#include "engine/resources/ScreenAtlases.h"
#include "engine/texts/Text.h"

namespace accounts {
namespace {

using platform::TouchPhase;
namespace prop = platform::prop;

base::Ref<FormCredits> page;

constexpr double TXT_INIT_X = 225, TXT_INIT_Y = 400, kLineWidth = 500, kLineHeight = 50;
constexpr double TITL_INTERVAL = 5, CREDITS_TYPE_INTERVAL = 50, PAPER_INIT_Y = 325;
constexpr double TITLE_FONT_SIZE = 50, NAME_FONT_SIZE = 36;
constexpr std::uint32_t TITLE_TXT_COLOR = 0x800080, NAME_TXT_COLOR = 0xFFFFFF;
constexpr double SLIDE_TIME = 0.5, SLIDE_RATIO = 15;

}  // namespace

const resources::ScreenAtlas& FormCredits::art() { return resources::FormCreditsResourceManager; }

void FormCredits::show(std::function<void()> initCallback) {
  if (page) return;
  page = base::make<FormCredits>();
  forms::gameEnds().add(base::handler(page.get(), &FormCredits::dispose));
  resources::FormCreditsResourceManager.initResource(page->scope_, [initCallback] {
    page->build();
    if (initCallback) initCallback();
  });
}

void FormCredits::ended() {
  page = nullptr;
  if (back_) back_->removeFromParent(true);
  resources::FormCreditsResourceManager.clear();
}

void FormCredits::build() {
  name = "FormCredits";
  sheets_ = base::make<Container>();
  lines_ = base::make<Container>();
  addChild(sheets_);
  addChild(lines_);
  coverWithPaper(writeText());
  setChildrenTouchable(false);  // the page itself is dragged
  touched().add(base::handler(this, &FormCredits::onTouchBgDrag));
  forms::Layers::add(forms::Layer::Form, this);

  back_ = base::make<Container>();  // stays where it is
  drawing_.picture(*back_, "back");
  forms::Layers::add(forms::Layer::Form, back_);
  bind(back_->childAt(0), [this] { dispose(); });
  input::KeyboardManager::regKeyBackFuncSoft(this, {scope_, [this] { dispose(); }});
  core::TickManager::instance().addEventListener({scope_, [this] { tickHandler(); }});
}

double FormCredits::writeText() {
  double y = TXT_INIT_Y;
  for (const auto& group : texts::Text::CREDITS_STR_ARR) {
    if (lines_->numChildren()) y += CREDITS_TYPE_INTERVAL;
    for (std::size_t i = 0; i < group.size(); ++i) {
      line(group[i], y, i == 0);
      y += kLineHeight + (i == 0 ? TITL_INTERVAL : 0);
    }
  }
  return y;
}

void FormCredits::line(const std::string& text, double y, bool title) {
  auto field = base::make<platform::TextField>(
      kLineWidth, kLineHeight, text, media::FontManager::BITMAP_FONT_STAGE_TXT,
      title ? TITLE_FONT_SIZE : NAME_FONT_SIZE, title ? TITLE_TXT_COLOR : NAME_TXT_COLOR);
  field->setShrink(true);
  field->setPosition(TXT_INIT_X, y);
  lines_->addChild(field);
}

// As many sheets as the lines need, upright and mirrored in turn, on a wall that is as long. Each covers a unit of the
// last.
void FormCredits::coverWithPaper(double bottom) {
  auto add = [&](const char* picture, double x, double y, bool mirrored = false) {
    auto part = base::make<media::Bitmap>(art().picture(picture));
    part->setPosition(x, mirrored ? y + part->height() : y);
    if (mirrored) part->setScaleY(-1);
    sheets_->addChild(part);
    return part;
  };
  auto centred = [&](const char* picture) {
    auto texture = art().picture(picture);
    return texture ? (960 - texture->width()) / 2 : 0;
  };
  auto heightOf = [&](const char* picture) {
    auto texture = art().picture(picture);
    return texture ? texture->height() : 300;
  };
  double sheet = heightOf("paper"), wall = heightOf("bg");
  int sheets = std::max(1, int(std::ceil((bottom - PAPER_INIT_Y) / sheet)));
  double longer = (sheets - 1) * (sheet - 1);
  length_ += longer;
  for (double y = 0; y < length_; y += wall - 1) add("bg", 0, y);
  add("paperBottom", centred("paperBottom") - 5, 176, true);
  for (int i = 0; i < sheets; ++i) add("paper", 90, PAPER_INIT_Y + i * (sheet - 1), i % 2 == 1);
  add("paperBottom", centred("paperBottom") - 5, 633 + longer);
  add("topLogo", centred("topLogo") - 20, 92);
  add("nail", 789, 142);
  add("logo", centred("logo"), 635 + longer);
}

void FormCredits::tickHandler() {
  if (rolling_ && y() - 1 > lowest()) setY(y() - 1);
}

void FormCredits::onTouchBgDrag(const platform::TouchEvent& event) {
  if (event.touches.size() != 1) return;
  const platform::Touch& touch = event.touches[0];
  if (touch.phase == TouchPhase::Began) {
    platform::Tween::stopAll(this);
    rolling_ = false;
    fling_ = 0;
    pageAtTouch_ = y();
    touchAt_ = touch.position.y;
  } else if (touch.phase == TouchPhase::Moved) {
    fling_ = base::cut(touch.movement.y);
    setY(std::clamp<double>(base::cut(pageAtTouch_ + touch.position.y - touchAt_), lowest(), 0));
  } else if (touch.phase == TouchPhase::Ended) {
    double target = std::clamp<double>(base::cut(fling_ * SLIDE_RATIO + y()), lowest(), 0);
    platform::Tween::to(
        this, SLIDE_TIME, {{prop::y, target}}, platform::ease::quadOut,
        {.life = scope_, .completed = [this] { rolling_ = true; }});
  }
}

}  // namespace accounts
