#include "game/menu/PatientBox.h"

#include "engine/core/MathUtil.h"
#include "engine/resources/Drawing.h"
#include "engine/resources/ScreenAtlases.h"
#include "rules/profile/Progress.h"

namespace menu {

using profile::Progress;

constexpr int kPatients = 3, kLevelsEach = 5;

bool PatientBox::isReached() const {
  if (patient_ > 0) return Progress::isStageLevelOpen(stage_, kLevelsEach * patient_ - 1);
  return stage_ == 0 || Progress::isStageLevelOpen(stage_ - 1, kLevelsEach * kPatients - 1);
}

void PatientBox::onCreate() {
  View::onCreate();
  name = "patient-" + std::to_string(patient_);
  setTouchable(false);
  int number = stage_ * kPatients + patient_;
  auto drawing = resources::Drawing(resources::HudMenuMainResourceManager, "HudMenuMain-levels").of(name);
  drawing.picture(*this, "LevelCharacterBack");
  movie_ = base::make<common::PatientMovieSpine>(std::uint32_t(number));
  const base::Rect& window = drawing.at("window").box;
  bool reached = isReached();
  if (reached) {
    auto view = media::VexelUtil::put(*this, base::make<media::Sprite>());
    view->setClip(window);
    drawing.put(*view, movie_, "figure");
    Progress::addFunBookPatientInfo(number);
  } else {
    constexpr std::uint32_t kShadow = 0x5C4A63;
    auto shadow = base::make<platform::Quad>(window.width, window.height, kShadow);
    drawing.put(*this, shadow, "window");
    const resources::Place& stand = drawing.at("figure");
    movie_->setPosition(stand.box.x - window.x, stand.box.y - window.y);
    movie_->setScale(stand.scaleX);
    shadow->setMask(movie_);
  }
  drawing.picture(*this, "LevelCharacterNameBoard");
  drawing.field(*this, "name", reached ? Progress::getStageLevelPatientName(stage_, patient_) : "???");
}

void PatientBox::patientRandomAction() {
  switch (core::MathUtil::getRandomInt(3)) {
    case 0:
      return movie_->toQuWei();
    case 1:
      return movie_->toJingXi();
    default:
      return movie_->toJingXia();
  }
}

void PatientBox::ended() { movie_->dispose(); }  // a silhouette's is no child

}  // namespace menu
