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
    if (room_.y > 0) grow();
  });
}

// Scales the figure up. Every frame of its walk has to fit into `room_`.
void UnitFigure::grow() {
  constexpr double kMost = 1.6;
  const auto* clip = movie_->bitmapMovieClip();
  if (!clip) return;
  double aside = 1, up = 1;
  for (const auto& frame : clip->frames()) {
    base::Rect border = frame->frame().value_or(base::Rect());
    base::Point corner{clip->x() - border.x, clip->y() - border.y};
    aside = std::max({aside, -corner.x, corner.x + frame->regionInRoot().width});
    up = std::max(up, -corner.y);
  }
  setScale(std::min({kMost, room_.x / 2 / aside, room_.y / up}));
}

void UnitFigure::toAttackAction() {
  if (movie_->isResLoaded()) movie_->gotoActionThenChangeDo(Strike, Walk);
}

}  // namespace common
