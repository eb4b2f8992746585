#include "game/accounts/FormCredits.h"

#include "engine/core/TickManager.h"
#include "engine/texts/Text.h"

namespace accounts {

using media::VexelUtil::put;

void FormCredits::build() {
  name = "FormCredits";
  drawing_.state = "top";
  strip_ = put(
      *this,
      base::make<forms::DragStrip>(platform::kStageArea, forms::DragStrip::Options{.vertical = true, .overscroll = 0}),
      {});
  sheets_ = put(strip_->content(), base::make<platform::Container>());
  lines_ = put(strip_->content(), base::make<platform::Container>());
  addPaper(writeText());
  bind(drawing_.picture(*this, "back"), [this] { dispose(); });
  core::TickManager::instance().addEventListener({scope_, [this] { roll(); }});
  if (initCallback_) initCallback_();
}

// The drawing only has positions for the first title and the first name. All groups use the distance between them.
double FormCredits::writeText() {
  constexpr double kBetweenGroups = 50;
  double y = drawing_.at("title").box.y, nameOffset = drawing_.at("name").box.y - y;
  for (const auto& group : texts::Text::CREDITS_STR_ARR) {
    if (lines_->numChildren()) y += kBetweenGroups;
    for (std::size_t i = 0; i < group.size(); ++i) {
      auto line = drawing_.field(*lines_, i == 0 ? "title" : "name", group[i]);
      line->setY(y);
      y += i == 0 ? nameOffset : line->height();
    }
  }
  return y;
}

base::Ref<media::Bitmap> FormCredits::addPart(const char* picture, double offsetY) {
  auto part = drawing_.picture(*sheets_, picture);
  part->setY(part->y() + offsetY);
  return part;
}

// Adds as many sheets of paper as the text needs, and a wall of the same length behind them. Every second sheet is
// mirrored. Each overlaps the one above by a unit, so that no gap shows.
void FormCredits::addPaper(double bottom) {
  const base::Rect &first = drawing_.at("paper").box, &wall = drawing_.at("bg").box;
  if (first.empty() || wall.empty()) return;  // the drawing hasn't been loaded
  int sheets = std::max(1, int(std::ceil((bottom - first.y) / first.height)));
  double extraLength = (sheets - 1) * (first.height - 1);
  strip_->setMaxOffset(drawing_.at("logo").box.y + extraLength - drawing_.in("end").at("logo").box.y);
  for (double y = 0; y < strip_->maxOffset() + platform::kStageHeight; y += wall.height - 1) addPart("bg", y);
  auto mirror = [](const base::Ref<media::Bitmap>& part) {
    part->setY(part->y() + part->height());
    part->setScaleY(-1);
  };
  mirror(addPart("paperTop/paperBottom"));
  for (int i = 0; i < sheets; ++i)
    if (auto sheet = addPart("paper", i * (first.height - 1)); i % 2) mirror(sheet);
  addPart("paperBottom", extraLength);
  addPart("topLogo");
  addPart("nail");
  addPart("logo", extraLength);
}

void FormCredits::roll() {
  if (!strip_->isMoving() && strip_->offset() + 1 < strip_->maxOffset()) strip_->setOffset(strip_->offset() + 1);
}

}  // namespace accounts
