/*
 * Puts an empty bitmap into `into` at once, which fixes its order among the siblings, and fills
 * and centres it when the image arrives.
 */
#include "game/common/ModeName.h"

#include "engine/resources/AssetTables.h"

namespace common {

void addModeName(
    const base::Life& life, platform::Container& into, const resources::Drawing& drawing, const char* place, int mode) {
  auto name = media::VexelUtil::put(into, base::make<media::Bitmap>());
  name->setTouchable(false);
  drawing.put(into, name, place);
  resources::DataIconVSNameResource.getSingleData(
      life, std::uint32_t(mode), [name, box = drawing.at(place).box](const base::Ref<media::BitmapData>* picture) {
        // `life` may outlast the bitmap, hence the check for disposal.
        if (!picture || name->disposed()) return;
        name->setBitmapData(*picture);
        name->setPosition(name->x() + (box.width - name->width()) / 2, name->y() + (box.height - name->height()) / 2);
      });
}

}  // namespace common
