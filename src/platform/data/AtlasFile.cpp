/*
 * Turns the XML description of a texture atlas into a sorted table of regions and a map of
 * animation settings. The regions first pass through a map, which drops duplicate names and yields
 * the rest in order. Both lookups are binary searches, so they depend on that order. The list of
 * lower-case names stores positions in `regions`, so the two must be filled together, and
 * `regions` must not be reordered afterwards.
 */
#include "platform/data/AtlasFile.h"

#include <algorithm>
#include <cctype>
#include <cmath>

namespace platform {
namespace {

std::string lowerCase(std::string_view name) {
  std::string text(name);
  // The cast is needed because `tolower` is undefined for negative values, which non-ASCII bytes
  // have where `char` is signed.
  for (char& c : text) c = char(std::tolower(static_cast<unsigned char>(c)));
  return text;
}

std::optional<double> number(const Xml& node, const char* name) {
  double value = realNumber(node.attribute(name, ""));
  if (std::isnan(value)) return std::nullopt;
  return value;
}

AtlasFile::Region regionOf(const Xml& node) {
  AtlasFile::Region region{
      node.attribute("name", ""),
      {node.number("x"), node.number("y"), node.number("width"), node.number("height")},
      std::nullopt};
  base::Rect frame{node.number("frameX"), node.number("frameY"), node.number("frameWidth"), node.number("frameHeight")};
  // An empty rectangle leaves `frame` unset, which marks the image as untrimmed.
  if (!frame.empty()) region.frame = frame;
  return region;
}

}  // namespace

std::shared_ptr<const AtlasFile> AtlasFile::read(const Xml& root) {
  auto file = std::make_shared<AtlasFile>();
  Xml atlas = root.child("TextureAtlas");
  if (!atlas) atlas = root;
  std::map<std::string, Region> regions;  // if a name occurs twice, the last one counts
  for (const Xml& node : atlas.children("SubTexture")) {
    Region region = regionOf(node);
    regions.insert_or_assign(region.name, region);
  }
  for (auto& [name, region] : regions) {
    // The index is taken before `push_back`, so it is the position that this region is about to
    // get.
    file->lowerCaseNames_.emplace_back(lowerCase(name), file->regions.size());
    file->regions.push_back(std::move(region));
  }
  // Lower-casing changes the order: "B" comes before "a" in `regions`, but "a" before "b" here.
  std::ranges::sort(file->lowerCaseNames_);
  for (const Xml& group : root.children("BitmapMovieInfo"))
    for (const Xml& node : group.children("SubMovieInfo")) {
      Movie movie;
      auto x = number(node, "offsetX"), y = number(node, "offsetY");
      // An offset counts only if both coordinates are numbers.
      if (x && y) movie.offset = {*x, *y};
      movie.delay = number(node, "delay");
      for (const Xml& label : node.children("Label"))
        movie.labels.push_back({label.attribute("name", ""), wholeNumber(label.attribute("frame", ""))});
      file->movies.insert_or_assign(node.attribute("name", ""), std::move(movie));
    }
  return file;
}

std::optional<std::size_t> AtlasFile::find(std::string_view name) const {
  auto at = std::ranges::lower_bound(regions, name, std::less<>(), &Region::name);
  if (at == regions.end() || at->name != name) return std::nullopt;
  return std::size_t(at - regions.begin());
}

std::vector<std::size_t> AtlasFile::findByPrefix(std::string_view prefix) const {
  std::vector<std::size_t> found;
  std::string start = lowerCase(prefix);
  // Index 0 makes the search key sort no later than any entry with the same name, so the first
  // match isn't skipped. Names with a common prefix are neighbors, so the loop can stop at the
  // first one that differs.
  for (auto at = std::ranges::lower_bound(lowerCaseNames_, std::pair(start, std::size_t(0)));
       at != lowerCaseNames_.end() && at->first.starts_with(start); ++at)
    found.push_back(at->second);
  return found;
}

}  // namespace platform
