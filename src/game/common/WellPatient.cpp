#include "game/common/WellPatient.h"

#include "engine/media/Bitmap.h"
#include "engine/resources/AssetTables.h"

namespace common {

void WellPatient::onCreate() {
  constexpr std::uint32_t kPictures[] = {13, 14, 15, 16, 17, 18, 21, 19, 20};
  View::onCreate();
  if (std::size_t(patient_) >= std::size(kPictures)) return;
  resources::DataCharacterImageResource.getSingleData(
      scope_, kPictures[patient_], [this](const base::Ref<media::BitmapData>* picture) {
        if (picture) addChild(base::make<media::Bitmap>(*picture));
      });
}

}  // namespace common
