#include "game/common/WellPatient.h"

#include "engine/media/Bitmap.h"
#include "engine/resources/AssetTables.h"
#include "rules/profile/Progress.h"

namespace common {

// Keys of the healthy patients' images. The image of the same patient when ill has a key that is lower by `kIllOffset`.
constexpr int kHealthyKeys[] = {13, 14, 15, 16, 17, 18, 21, 19, 20}, kIllOffset = 10;
static_assert(
    std::size(kHealthyKeys) == profile::Progress::kPlayablePatients,
    "each patient needs an image after the cure; content/data/levels.md explains how to open a stage");

void WellPatient::onCreate() {
  View::onCreate();
  if (std::size_t(patient_) >= std::size(kHealthyKeys)) return;
  resources::DataCharacterImageResource.getSingleData(
      scope_, std::uint32_t(kHealthyKeys[patient_]), [this](const base::Ref<media::BitmapData>* picture) {
        if (picture) addChild(base::make<media::Bitmap>(*picture));
      });
}

bool WellPatient::isSpeaker(int patient, int speaker) {
  if (std::size_t(patient) >= std::size(kHealthyKeys)) return false;
  return speaker == kHealthyKeys[patient] || speaker == kHealthyKeys[patient] - kIllOffset;
}

}  // namespace common
