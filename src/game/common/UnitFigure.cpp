#include "game/common/UnitFigure.h"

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
  });
}

void UnitFigure::toAttackAction() {
  if (movie_->isResLoaded()) movie_->gotoActionThenChangeDo(Strike, Walk);
}

}  // namespace common
