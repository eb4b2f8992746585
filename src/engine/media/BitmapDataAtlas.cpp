#include "engine/media/BitmapDataAtlas.h"

#include <fmt/format.h>

#include <algorithm>
#include <cctype>
#include <cmath>

namespace media {
namespace {

std::string folded(std::string_view name) {
  std::string text(name);
  for (char& c : text) c = char(std::tolower(static_cast<unsigned char>(c)));
  return text;
}

std::optional<double> number(const platform::Xml& node, const char* name) {
  double value = platform::realNumber(node.attribute(name, ""));
  if (std::isnan(value)) return std::nullopt;
  return value;
}

}  // namespace

BitmapDataAtlas::BitmapDataAtlas(base::Ref<platform::Texture> texture, const platform::Xml& xml, Kind kind)
    : TextureAtlas(std::move(texture), kind == Kind::Animations ? xml.child("TextureAtlas") : xml) {
  for (auto& [name, picture] : regions()) ordered_.emplace(folded(name), picture);
  for (const platform::Xml& group : xml.children("BitmapMovieInfo"))
    for (const platform::Xml& node : group.children("SubMovieInfo")) {
      Animation movie;
      auto x = number(node, "offsetX"), y = number(node, "offsetY");
      if (x && y) movie.offset = {*x, *y};
      movie.delay = number(node, "delay");
      for (const platform::Xml& label : node.children("Label"))
        movie.labels.push_back({label.attribute("name", ""), platform::wholeNumber(label.attribute("frame", ""))});
      movies_.insert_or_assign(node.attribute("name", ""), std::move(movie));
    }
}

std::vector<base::Ref<BitmapData>> BitmapDataAtlas::getBitmapdatas(std::string_view prefix) const {
  std::vector<base::Ref<BitmapData>> pictures;
  std::string start = folded(prefix);
  for (auto at = ordered_.lower_bound(start); at != ordered_.end() && at->first.starts_with(start); ++at)
    pictures.push_back(at->second);
  return pictures;
}

AnimationRes BitmapDataAtlas::getBitmapFrameInfos(const std::string& prefix, std::string_view suffixForFrames) const {
  auto movie = std::make_shared<Animation>();
  if (auto info = movies_.find(prefix); info != movies_.end()) *movie = info->second;
  movie->frames = getBitmapdatas(prefix + std::string(suffixForFrames));
  return movie;
}

ActionTable BitmapDataAtlas::getMultiBitmapFrameInfos(int startIndex, int endIndex, const std::string& prefix) const {
  auto table = std::make_shared<std::vector<AnimationRes>>();
  for (int i = startIndex; i <= std::max(startIndex, endIndex); ++i)
    table->push_back(getBitmapFrameInfos(fmt::format("{}{:02}", prefix, i), "_"));
  return table;
}

}  // namespace media
