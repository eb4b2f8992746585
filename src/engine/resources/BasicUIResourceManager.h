#pragma once
// Images that many screens share, such as those of the curtain between scenes, of dialogs, and of the buttons Yes and
// No.
#include <functional>

#include "base/Scope.h"
#include "engine/media/BitmapDataAtlas.h"

namespace resources {

class BasicUIResourceManager {
 public:
  enum Slot {
    BlackSawtooth,
    DialogBoxContentBack,
    DialogBoxNameBack,
    Yes,
    No,
    Ok,
    Cancel,
    RedYes,         // "Yes" in a question about something that can't be undone
    GreenNo,        // "No" in such a question
    PeekingFriend,  // character who looks over the edge of a question
    QRCodeBar,
    BtnSkip,
    TurnPage,
    BorderTile,
    BorderEdge,
    kSlotCount
  };

  static void initResource(std::function<void()> done);
  // Loads the images of message boxes, with buttons in the current language.
  static void initResourceFormConfirm(std::function<void(bool good)> done);
  static base::Ref<media::BitmapData> getSpecifiedTexture(Slot slot);
  // Loads one of the two images of the curtain between scenes (0 or 1). It is large, so keep it only while it is
  // visible.
  static void loadCurtainImage(
      const base::Life& life, int image, std::function<void(base::Ref<media::BitmapData>)> done);
  // An icon of a social network. `index`: number of the network plus the setting `SNS_…_INDEX_BASE` for this kind of
  // icon.
  static base::Ref<media::BitmapData> getIconSNSTexture(int index);
  static void clear();
};

}  // namespace resources
