/*
 * Loads the frames of one movie and plays them in a view that ignores touches, so it doesn't block
 * what lies beneath; if loading fails, the view stays empty.
 */
#include "game/common/Hand.h"

#include "engine/media/BitmapMovie.h"
#include "engine/resources/AssetTables.h"

namespace common {

void Hand::onCreate() {
  constexpr std::uint32_t kHand = 1;
  View::onCreate();
  setTouchable(false);
  name = "hand";
  resources::DataDialogMovieResource.getSingleData(scope_, kHand, [this](const media::AnimationRes* frames) {
    if (frames) media::VexelUtil::put(*this, base::make<media::BitmapMovie_Timer>(40, *frames))->play();
  });
}

}  // namespace common
