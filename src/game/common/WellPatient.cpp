#include "game/common/WellPatient.h"

#include "engine/media/Bitmap.h"
#include "engine/resources/AssetTables.h"

namespace common {

// The keys for healthy patients. Those for the same patients when they are ill are smaller by `kIll`.
constexpr int kPictures[] = {13, 14, 15, 16, 17, 18, 21, 19, 20}, kIll = 10;

void WellPatient::onCreate() {
  View::onCreate();
  if (std::size_t(patient_) >= std::size(kPictures)) return;
  resources::DataCharacterImageResource.getSingleData(
      scope_, std::uint32_t(kPictures[patient_]), [this](const base::Ref<media::BitmapData>* picture) {
        if (picture) addChild(base::make<media::Bitmap>(*picture));
      });
}

bool WellPatient::isSpeaker(int patient, int speaker) {
  if (std::size_t(patient) >= std::size(kPictures)) return false;
  return speaker == kPictures[patient] || speaker == kPictures[patient] - kIll;
}

}  // namespace common
