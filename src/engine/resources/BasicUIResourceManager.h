#pragma once
// The pictures that all screens share: curtain, loading pictures, dialog boards, yes and no.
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
    Lose,  // yes and no of a question before something is lost
    Keep,
    Friend,  // looks over the edge of a question
    QRCodeBar,
    BtnSkip,
    TurnPage,
    BorderTile,
    BorderEdge,
    kSlots
  };

  static void initResource(std::function<void()> done);
  static void initResourceFormConfirm(std::function<void(bool good)> done);  // the answers of the current language
  static base::Ref<media::BitmapData> getSpecifiedTexture(Slot slot);
  // What a curtain shows, 0 or 1. It is big: the caller should keep it only while it is seen.
  static void loadCover(const base::Life& life, int image, std::function<void(base::Ref<media::BitmapData>)> done);
  // An icon of a social network: the index base of its kind plus the network's number.
  static base::Ref<media::BitmapData> getIconSNSTexture(int index);
  static void clear();
};

}  // namespace resources
