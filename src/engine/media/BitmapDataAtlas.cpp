/*
 * Builds animations by joining the images under a name prefix with the offset, delay and labels
 * stored for that name. Without an atlas file, an animation is empty but not null.
 */
#include "engine/media/BitmapDataAtlas.h"

#include <fmt/format.h>

#include <algorithm>

namespace media {

std::vector<base::Ref<BitmapData>> BitmapDataAtlas::getBitmapdatas(std::string_view prefix) const {
  std::vector<base::Ref<BitmapData>> pictures;
  if (!file()) return pictures;
  for (std::size_t index : file()->findByPrefix(prefix)) pictures.push_back(region(index));
  return pictures;
}

AnimationRes BitmapDataAtlas::getBitmapFrameInfos(const std::string& prefix, std::string_view suffixForFrames) const {
  auto movie = std::make_shared<Animation>();
  if (!file()) return movie;
  if (auto info = file()->movies.find(prefix); info != file()->movies.end()) {
    movie->offset = info->second.offset;
    movie->delay = info->second.delay;
    movie->labels = info->second.labels;
  }
  movie->frames = getBitmapdatas(prefix + std::string(suffixForFrames));
  return movie;
}

ActionTable BitmapDataAtlas::getMultiBitmapFrameInfos(int startIndex, int endIndex, const std::string& prefix) const {
  auto table = std::make_shared<std::vector<AnimationRes>>();
  // A missing action still gets an entry, so entry `i - startIndex` belongs to action `i`. The "_"
  // after the number keeps action 10 from taking the images of action 100.
  for (int i = startIndex; i <= std::max(startIndex, endIndex); ++i)
    table->push_back(getBitmapFrameInfos(fmt::format("{}{:02}", prefix, i), "_"));
  return table;
}

}  // namespace media
