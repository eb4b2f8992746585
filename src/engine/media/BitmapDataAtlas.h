#pragma once
// An atlas: one texture that contains many images, which are found by name, and the frame animations made of them.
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
using ActionTable = std::shared_ptr<const std::vector<AnimationRes>>;  // by number of the action; entries can be null

class BitmapDataAtlas : public platform::TextureAtlas {
 public:
  using TextureAtlas::TextureAtlas;

  base::Ref<BitmapData> getBitmapdata(std::string_view name) const { return texture(name); }  // null if missing
  // All images whose names begin with `prefix`, in upper or lower case. They are sorted by name.
  std::vector<base::Ref<BitmapData>> getBitmapdatas(std::string_view prefix = "") const;

  // The animation whose frames have names that begin with `prefix` + `suffixForFrames`. The atlas file lists its
  // offset, delay and labels under the name `prefix`.
  AnimationRes getBitmapFrameInfos(const std::string& prefix, std::string_view suffixForFrames = "") const;
  // The animations from number `startIndex` to `endIndex`, inclusive. Their names are "Action_03" and so on.
  ActionTable getMultiBitmapFrameInfos(int startIndex, int endIndex, const std::string& prefix = "Action_") const;
};

}  // namespace media
