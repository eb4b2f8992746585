/*
 * Shows a unit in two loading steps: the unit's data gives the number of its picture, and the
 * action table for that picture starts the walk. Until then `movie_` is empty, and strikes are
 * ignored.
 */
#include "game/common/UnitFigure.h"

#include <algorithm>

#include "engine/resources/AssetTables.h"
#include "rules/tables/DataLanxUnit.h"

namespace common {

enum Action { Walk, Strike };

void UnitFigure::onCreate() {
  View::onCreate();
  setTouchable(false);
  movie_ = media::VexelUtil::put(*this, base::make<media::Character_Animation>());
  // The question mark has no entry to look up; its key is already the number of the picture.
  if (unit_ == kUnknown) return load(kUnknown);
  tables::DataLanxUnit::instance().getSingleData(scope_, unit_, [this](const tables::XmlLanxUnitData* unit) {
    if (unit) load(std::uint32_t(unit->dataLanx->resIndex));
  });
}

void UnitFigure::load(std::uint32_t picture) {
  resources::DataLanxModelResource.getSingleData(scope_, picture, [this](const media::ActionTable* actions) {
    if (!actions) return;
    movie_->setActionResAllArr(*actions);
    movie_->gotoAction(Walk);
    if (area_.y > 0) fitIntoArea();
  });
}

// Scales the figure so that every frame of its walk fits into `area_`.
void UnitFigure::fitIntoArea() {
  constexpr double kMaxScale = 1.6;
  const auto* clip = movie_->bitmapMovieClip();
  if (!clip) return;
  // Starting at 1 keeps the divisions below from dividing by zero.
  double halfWidth = 1, height = 1;
  for (const auto& frame : clip->frames()) {
    base::Rect border = frame->frame().value_or(base::Rect());
    base::Point corner{clip->x() - border.x, clip->y() - border.y};
    // The origin stays in the middle of the area, so the wider side counts for both.
    halfWidth = std::max({halfWidth, -corner.x, corner.x + frame->regionInRoot().width});
    height = std::max(height, -corner.y);
  }
  // If a walk reaches 30 to the left, 50 to the right and 100 up, an area of 120 by 90 allows 60 /
  // 50 = 1.2 and 90 / 100 = 0.9, so the scale is 0.9.
  setScale(std::min({kMaxScale, area_.x / 2 / halfWidth, area_.y / height}));
}

void UnitFigure::toAttackAction() {
  if (movie_->isResLoaded()) movie_->gotoActionThenChangeDo(Strike, Walk);
}

}  // namespace common
