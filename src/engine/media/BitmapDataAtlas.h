#pragma once
// Pictures by name from one texture, and the frame animations that an atlas describes.
#include <memory>
#include <optional>
#include <vector>

#include "platform/display/Texture.h"

namespace media {

using BitmapData = platform::Texture;  // a still picture, or one frame

// All that a frame movie needs. Shared by every movie that shows it; never changed.
struct Animation {
  using Label = platform::AtlasFile::Label;
  std::vector<base::Ref<BitmapData>> frames;
  std::optional<base::Point> offset;  // where the movie places its frames
  std::optional<double> delay;        // ms for each frame
  std::vector<Label> labels;
};
using AnimationRes = std::shared_ptr<const Animation>;
using ActionTable = std::shared_ptr<const std::vector<AnimationRes>>;  // entry i is action i; an entry may be none

class BitmapDataAtlas : public platform::TextureAtlas {
 public:
  using TextureAtlas::TextureAtlas;

  base::Ref<BitmapData> getBitmapdata(std::string_view name) const { return texture(name); }  // none when absent
  // All whose names begin so, in the order of their names; letter case does not count.
  std::vector<base::Ref<BitmapData>> getBitmapdatas(std::string_view prefix = "") const;

  // The frames whose names begin with prefix and suffix; offset, delay and labels stand under the prefix alone.
  AnimationRes getBitmapFrameInfos(const std::string& prefix, std::string_view suffixForFrames = "") const;
  // Actions "Action_03" and so on, both ends included.
  ActionTable getMultiBitmapFrameInfos(int startIndex, int endIndex, const std::string& prefix = "Action_") const;
};

}  // namespace media
