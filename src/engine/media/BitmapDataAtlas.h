#pragma once
// An atlas is one texture that contains many images. They are found by name, one by one or as the frames of an
// animation.
#include <memory>
#include <optional>
#include <vector>

#include "platform/display/Texture.h"

namespace media {

using BitmapData = platform::Texture;  // a still image, or one frame of an animation

// The data of a frame animation. All movies that show the animation share it, and it never changes.
struct Animation {
  using Label = platform::AtlasFile::Label;
  std::vector<base::Ref<BitmapData>> frames;
  std::optional<base::Point> offset;  // position of the frames within the movie
  std::optional<double> delay;        // ms per frame
  std::vector<Label> labels;
};
using AnimationRes = std::shared_ptr<const Animation>;
// The animations of a figure, by the number of the action. An action that the atlas lacks has no frames.
using ActionTable = std::shared_ptr<const std::vector<AnimationRes>>;

class BitmapDataAtlas : public platform::TextureAtlas {
 public:
  using TextureAtlas::TextureAtlas;

  base::Ref<BitmapData> getBitmapdata(std::string_view name) const { return texture(name); }  // null if missing
  // Returns all images whose names begin with `prefix`, sorted by name. Upper and lower case make no difference.
  std::vector<base::Ref<BitmapData>> getBitmapdatas(std::string_view prefix = "") const;

  // Returns an animation. Its frames are the images whose names begin with `prefix` + `suffixForFrames`. Its offset,
  // delay and labels are in the atlas file under the name `prefix`.
  AnimationRes getBitmapFrameInfos(const std::string& prefix, std::string_view suffixForFrames = "") const;
  // Returns the animations from number `startIndex` to `endIndex`, inclusive. The atlas has them under names such as
  // "Action_03".
  ActionTable getMultiBitmapFrameInfos(int startIndex, int endIndex, const std::string& prefix = "Action_") const;
};

}  // namespace media
