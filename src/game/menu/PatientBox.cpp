/*
 * Shows one patient's photo in one of three states: a silhouette, an ill figure or a cured
 * picture. The state is read from the stored progress in `onCreate`, which fills either `movie_`
 * or `well_`, and the later random actions rely on one of them being set. Only a cured patient
 * gets a stamp. It stays hidden until `stamp` has set a progress flag, and later boxes read this
 * flag to show it at once.
 */
#include "game/menu/PatientBox.h"

#include <fmt/format.h>

#include "base/Random.h"
#include "engine/core/PhysicsSpecialManager.h"
#include "engine/core/Util.h"
#include "engine/forms/Sound.h"
#include "engine/media/PhysicsPicture.h"
#include "engine/resources/ScreenAtlases.h"
#include "rules/profile/Progress.h"

namespace menu {

using profile::Progress;

constexpr int kPatients = Progress::kPatientsPerStage, kLevelsPerPatient = Progress::kLevelsPerPatient;
constexpr std::uint32_t kSilhouetteColor = 0x5C4A63;

bool PatientBox::isReached() const {
  // Levels count from 0 within a stage. With five levels per patient, patient 2 is reached when
  // level 9 is open, even if it hasn't been won.
  if (patient_ > 0) return Progress::isStageLevelOpen(stage_, kLevelsPerPatient * patient_ - 1);
  // The first patient of a stage depends on the last level of the stage before. Stage 0 has none,
  // so it must be tested first.
  return stage_ == 0 || Progress::isStageLevelOpen(stage_ - 1, Progress::kLevelsPerStage - 1);
}

bool PatientBox::isCured() const {
  // The last level of this patient's row, so level 4 for patient 0 if a row has five. Without an
  // entry for it, the patient isn't cured.
  auto crown = Progress::getStageLevelInfo(stage_, kLevelsPerPatient * (patient_ + 1) - 1);
  return crown && crown->second > 0;
}

void PatientBox::onCreate() {
  View::onCreate();
  name = "patient-" + std::to_string(patient_);
  setTouchable(false);
  auto drawing = resources::Drawing(resources::HudMenuMainResourceManager, "HudMenuMain-levels").of(name);
  drawing.picture(*this, "LevelCharacterBack");
  bool reached = isReached();
  if (reached) Progress::addFunBookPatientInfo(stage_ * kPatients + patient_);
  if (isCured()) {
    showWell(drawing);
  } else {
    showIll(drawing, reached);
  }
  drawing.picture(*this, "LevelCharacterNameBoard");
  auto nameField = drawing.field(*this, "name", Progress::getStageLevelPatientName(stage_, patient_));
  if (!reached) nameField->setColor(kSilhouetteColor);
  // `stamp_` stays null for a patient who isn't cured, and `stamp` relies on that.
  if (!isCured()) return;
  stamp_ = drawing.picture(*this, "LevelCharacterCured");
  media::VexelUtil::pivotInMiddle(*stamp_);
  stamp_->setVisible(Progress::hasFlag(stampHint()));
}

void PatientBox::showIll(const resources::Drawing& drawing, bool reached) {
  movie_ = base::make<common::PatientMovieSpine>(std::uint32_t(stage_ * kPatients + patient_));
  const base::Rect& window = drawing.at("window").box;
  if (reached) {
    auto view = media::VexelUtil::put(*this, base::make<media::Sprite>());
    view->setClip(window);
    return drawing.put(*view, movie_, "figure");
  }
  // A plain rectangle as large as the window, which the figure then masks, so that only its
  // outline shows in one color.
  auto silhouette = base::make<platform::Quad>(window.width, window.height, kSilhouetteColor);
  drawing.put(*this, silhouette, "window");
  const resources::Place& figurePlace = drawing.at("figure");
  // The mask is placed relative to the window's corner: a figure at x 130 in a window at x 100
  // gets x 30.
  movie_->setPosition(figurePlace.box.x - window.x, figurePlace.box.y - window.y);
  movie_->setScale(figurePlace.scaleX);
  silhouette->setMask(movie_);
}

void PatientBox::showWell(const resources::Drawing& drawing) {
  auto view = media::VexelUtil::put(*this, base::make<media::Sprite>());
  view->setClip(drawing.at("window").box);
  well_ = base::make<common::WellPatient>(stage_ * kPatients + patient_);
  drawing.put(*view, well_, "well");
}

std::string PatientBox::stampHint() const { return fmt::format("cured{}", patient_ + stage_ * kPatients); }

bool PatientBox::stamp() {
  constexpr double kStartScale = 2.2, kSeconds = 0.25;
  constexpr double kWaitMs = 350;  // until the page is bright again after the window of a new medal
  if (!stamp_ || stamp_->visible()) return false;
  // Set before the delay, so the patient counts as stamped even if the page closes during the
  // wait.
  Progress::setFlag(stampHint());
  core::Util::callFunctionDelay(scope_, kWaitMs, [this] {
    stamp_->setVisible(true);
    // Runs from the large scale back to the normal one, so the stamp seems to come down on the
    // photo.
    platform::Tween::to(
        stamp_.get(), kSeconds, {{platform::prop::scale, kStartScale}}, platform::ease::quadOut,
        {.life = scope_, .from = true, .completed = [this] {
           forms::playSound("bgs_stamp");
           input::DisplayUtil::shakeObj(this, {.amp = 3});
         }});
  });
  return true;
}

void PatientBox::patientRandomAction() {
  if (well_)  // jumps for joy
    return core::PhysicsSpecialManager::instance().addBounce(
        scope_, {base::make<media::PhysicsPicture>(well_), {well_->x(), well_->y()}},
        {.count = 3, .vY = -200, .aY = 1200}, {});
  switch (base::Random::views().below(3)) {
    case 0:
      return movie_->toFun();
    case 1:
      return movie_->toPleased();
    default:
      return movie_->toFrightened();
  }
}

void PatientBox::onDisposed() {
  // While the figure is only the mask of a silhouette, it isn't a child of this box and has to be removed here.
  if (movie_) movie_->dispose();
}

}  // namespace menu
