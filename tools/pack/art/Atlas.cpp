/*
 * Turns named pictures into one texture and the XML that tells where each picture is on it. `add`
 * trims a picture, and `make` then sorts the entries, has `arrange` find the smallest texture that
 * holds them, paints them with their borders and writes the XML from the same positions. The
 * sorting must come first, since `duplicateOf` and the drawing order are indexes into `entries_`.
 * The functions at the end keep texture and XML together in the cache and in the package.
 */
#include "pack/art/Atlas.h"

#include <fmt/format.h>

#include <algorithm>
#include <cstring>
#include <map>
#include <numeric>

namespace pack {
namespace {

using platform::Picture;

// Returns the width of the border around a picture, which repeats the pixels at its edge. Textures of double density
// are also stored at half size, where a border of two pixels becomes one pixel wide.
int borderOf(const Picture& picture) { return picture.density >= 2 ? 2 : 1; }
// Adds the border to the width or height of a picture. Rounds up to an even number if there is a copy at half size.
int lengthWithBorder(int length, const Picture& picture) {
  // A length of 5 becomes 5 + 4 = 9 and then 10 at density 2, but 5 + 2 = 7 at density 1.
  int border = borderOf(picture), all = length + 2 * border;
  return border == 2 ? all + all % 2 : all;
}

std::string escaped(const std::string& text) {
  std::string out;
  for (char c : text) out += c == '&' ? "&amp;" : c == '"' ? "&quot;" : c == '<' ? "&lt;" : std::string(1, c);
  return out;
}

// Packs rectangles onto a texture, from top to bottom. Remembers how far down each column is filled (the skyline).
class Skyline {
 public:
  explicit Skyline(int width) : width_(width), steps_{{0, 0}} {}

  // Reserves a rectangle as far up as possible. Returns its position, or `nullopt` if the texture is too narrow.
  std::optional<std::pair<int, int>> reserve(int w, int h) {
    // Tries only the left ends of steps as positions. A rectangle rests on the deepest step below
    // it, and the strict comparison keeps the leftmost of equally high places.
    std::optional<std::pair<int, int>> best;
    for (std::size_t i = 0; i < steps_.size() && steps_[i].x + w <= width_; ++i) {
      int y = 0;
      for (std::size_t k = i; k < steps_.size() && steps_[k].x < steps_[i].x + w; ++k) y = std::max(y, steps_[k].y);
      if (!best || y < best->second) best = {steps_[i].x, y};
    }
    if (!best) return best;
    auto [x, y] = *best;
    // The level at the right end must be read before the steps are erased, since it goes on behind
    // the rectangle. For example, at width 64, a 20x10 rectangle turns {0, 0} into {0, 10}, {20,
    // 0}. A 50x5 one then fits only at x = 0, y = 10, and leaves {0, 15}, {50, 0}. The gap below
    // it isn't used again.
    int yAfter = 0;
    for (const Step& step : steps_)
      if (step.x <= x + w) yAfter = step.y;
    std::erase_if(steps_, [&, x = x](const Step& s) { return s.x >= x && s.x <= x + w; });
    auto at = std::find_if(steps_.begin(), steps_.end(), [x = x](const Step& s) { return s.x > x; });
    at = steps_.insert(at, {x, y + h});
    if (x + w < width_) steps_.insert(at + 1, {x + w, yAfter});
    height = std::max(height, y + h);
    return best;
  }
  int height = 0;

 private:
  // The texture is filled down to `y` from column `x` up to the next step, or up to `width_` for
  // the last one. Steps are sorted by `x`, without duplicates.
  struct Step {
    int x, y;
  };
  int width_;
  std::vector<Step> steps_;
};

}  // namespace

Picture crop(const Picture& picture, int left, int top, int width, int height) {
  Picture part(width, height);
  part.density = picture.density;
  // Only the columns that lie in both the picture and the rectangle are copied. With `left` = -1
  // and a width of 4, columns 0 to 2 go to columns 1 to 3 of the copy.
  const int from = std::max(0, left), to = std::min(picture.width, left + width);
  for (int y = std::max(0, top); from < to && y < std::min(picture.height, top + height); ++y)
    std::copy_n(
        picture.pixels.begin() + long(y) * picture.width + from, to - from,
        part.pixels.begin() + long(y - top) * width + from - left);
  return part;
}

// Starts with reversed bounds, so that the first visible pixel sets all four. A pixel is visible
// if its top byte, the alpha, isn't 0. `right` and `bottom` lie one past the last visible pixel.
VisibleBounds::VisibleBounds(const Picture& picture) : left(picture.width), top(picture.height) {
  auto pixel = picture.pixels.begin();
  for (int y = 0; y < picture.height; ++y)
    for (int x = 0; x < picture.width; ++x)
      if (*pixel++ >> 24) cover(x, y, x + 1, y + 1);
}

void VisibleBounds::cover(int x0, int y0, int x1, int y1) {
  left = std::min(left, x0);
  top = std::min(top, y0);
  right = std::max(right, x1);
  bottom = std::max(bottom, y1);
}

void Atlas::add(std::string name, const Picture& p) {
  VisibleBounds visible(p);
  if (!visible.right) visible.cover(0, 0, 1, 1);  // of a transparent picture, keep only a corner
  // Keep one row of transparent pixels on each side, if there is one, so that the edges stay smooth when the picture is
  // rotated.
  const int left = std::max(0, visible.left - 1), top = std::max(0, visible.top - 1);
  // If columns 3 to 5 of 10 are visible, `visible.right` is 6, and columns 2 to 6 remain: `left`
  // is 2 and the width min(10, 7) - 2 = 5.
  const Box trimmed{
      left, top, std::min(p.width, visible.right + 1) - left, std::min(p.height, visible.bottom + 1) - top};
  entries_.push_back({std::move(name), p.width, p.height, trimmed, crop(p, left, top, trimmed.width, trimmed.height)});
}

// Returns the indexes of all entries that need their own place on the texture, tallest first. Sets `duplicateOf` of all
// others, which have the same pixels as an earlier entry.
std::vector<int> Atlas::distinctEntries() {
  std::map<std::vector<std::uint32_t>, int> indexByPixels;
  std::vector<int> order;
  for (std::size_t i = 0; i < entries_.size(); ++i) {
    Entry& entry = entries_[i];
    // The width comes first in the key, since a 2x3 and a 3x2 picture can have the same sequence
    // of pixels.
    std::vector<std::uint32_t> pixels{std::uint32_t(entry.picture.width)};
    pixels.insert(pixels.end(), entry.picture.pixels.begin(), entry.picture.pixels.end());
    // The map keeps the first index, so `duplicateOf` always leads to an entry with its own place,
    // never to another duplicate.
    auto [known, isNew] = indexByPixels.emplace(std::move(pixels), int(i));
    if (isNew)
      order.push_back(int(i));
    else
      entry.duplicateOf = known->second;
  }
  // Ties stay in the order of `entries_`, which `make` has sorted by name, so the order in which
  // pictures of different names were added doesn't matter.
  std::stable_sort(order.begin(), order.end(), [&](int a, int b) {
    const Box &x = entries_[std::size_t(a)].trimmed, &y = entries_[std::size_t(b)].trimmed;
    return std::pair(x.height, x.width) > std::pair(y.height, y.width);
  });
  return order;
}

std::optional<Atlas::Box> Atlas::arrange() {
  const std::vector<int> order = distinctEntries();
  std::optional<Box> best;
  std::vector<Box> positions;
  for (int width : {64, 128, 256, 384, 512, 768, 1024, 1536, 2048, 3072, 4096}) {
    Skyline skyline(width);
    std::vector<Box> boxes;
    for (int i : order) {
      const Entry& entry = entries_[std::size_t(i)];
      const Box& t = entry.trimmed;
      auto position =
          skyline.reserve(lengthWithBorder(t.width, entry.picture), lengthWithBorder(t.height, entry.picture));
      // Leaves `boxes` shorter than `order`, which rules out this width below.
      if (!position) break;
      int border = borderOf(entry.picture);
      // The position is that of the picture itself, inside its border. Both the painting and the
      // XML rely on this.
      boxes.push_back({position->first + border, position->second + border, t.width, t.height});
    }
    // Rounds up to a multiple of 4, so 5 becomes 8.
    int height = (skyline.height + 3) / 4 * 4;
    if (boxes.size() < order.size() || height > platform::kPictureLimit) continue;
    // Of textures with equal area, the first and thus narrowest one stays.
    if (best && long(width) * height >= long(best->width) * best->height) continue;
    best = Box{0, 0, width, height};
    positions = boxes;
  }
  // `positions` follows `order`, not `entries_`. Duplicates aren't in `order`, so they copy their
  // position afterwards, when that of the earlier entry is known.
  for (std::size_t i = 0; best && i < order.size(); ++i) entries_[std::size_t(order[i])].position = positions[i];
  for (Entry& entry : entries_)
    if (entry.duplicateOf >= 0) entry.position = entries_[std::size_t(entry.duplicateOf)].position;
  return best;
}

std::string Atlas::xml(Kind kind) const {
  std::string pictures = "<TextureAtlas>\n", movies;
  for (const Entry& entry : entries_) {
    // Positions on the texture are in its own pixels; dividing by the density gives the units of
    // the stage.
    double d = entry.picture.density;
    pictures += fmt::format(
        R"(<SubTexture name="{}" x="{:g}" y="{:g}" width="{:g}" height="{:g}")", escaped(entry.name),
        entry.position.x / d, entry.position.y / d, entry.position.width / d, entry.position.height / d);
    // Records where the trimmed part lies in the whole frame, as a negative offset: 6 columns
    // trimmed at the left at density 2 give frameX="-3".
    if (entry.trimmed.width != entry.width || entry.trimmed.height != entry.height)
      pictures += fmt::format(
          R"( frameX="{:g}" frameY="{:g}" frameWidth="{:g}" frameHeight="{:g}")", -entry.trimmed.x / d,
          -entry.trimmed.y / d, entry.width / d, entry.height / d);
    pictures += "/>\n";
  }
  for (auto& [name, movie] : movies_) {
    movies += fmt::format(
        R"(<SubMovieInfo name="{}" offsetX="{:g}" offsetY="{:g}" delay="{:g}">)", escaped(name), movie.offsetX,
        movie.offsetY, movie.delay);
    for (const Label& label : movie.labels)
      movies += fmt::format(R"(<Label name="{}" frame="{}"/>)", escaped(label.name), label.frame);
    movies += "</SubMovieInfo>\n";
  }
  if (!movies.empty()) movies = "<BitmapMovieInfo>\n" + movies + "</BitmapMovieInfo>\n";
  // `pictures` still lacks its closing tag here. Movies go inside the `TextureAtlas` element for
  // `Pictures`, but next to it for `Animations`.
  if (kind == Kind::Pictures) return pictures + movies + "</TextureAtlas>\n";
  return "<Atlas>\n" + pictures + "</TextureAtlas>\n" + movies + "</Atlas>\n";
}

std::optional<Atlas::Files> Atlas::make(Kind kind) {
  std::stable_sort(entries_.begin(), entries_.end(), [](auto& a, auto& b) { return a.name < b.name; });
  auto size = arrange();
  if (!size) return std::nullopt;
  Picture texture(size->width, size->height);
  // A texture has just one density, that of the first entry, while the XML divides by the density
  // of each entry. So the pictures of an atlas need the same density.
  texture.density = entries_.empty() ? 1 : entries_[0].picture.density;
  for (const Entry& entry : entries_) {
    if (entry.duplicateOf >= 0) continue;
    const Box& to = entry.position;
    const int border = borderOf(entry.picture);
    // Also covers the row or column added by rounding up. At density 2, a height of 5 gives `y`
    // from -2 to 7, and the clamping repeats row 0 above and row 4 below.
    for (int y = -border; y < lengthWithBorder(to.height, entry.picture) - border; ++y)
      for (int x = -border; x < lengthWithBorder(to.width, entry.picture) - border; ++x) {
        int column = std::clamp(x, 0, to.width - 1), row = std::clamp(y, 0, to.height - 1);
        texture.pixels[std::size_t(to.y + y) * std::size_t(texture.width) + std::size_t(to.x + x)] =
            entry.picture.pixels[std::size_t(row) * std::size_t(entry.picture.width) + std::size_t(column)];
      }
  }
  return Files{platform::packPicture(texture, true), xml(kind)};
}

std::optional<Atlas::Files> fetchAtlas(const Package& package, const std::string& key) {
  base::Bytes texture, xml;
  // One file without the other counts as a miss, for example if a run ended between the two calls
  // in `storeAtlas`.
  if (!package.fetchCached(key, texture) || !package.fetchCached(key + "xml", xml)) return std::nullopt;
  return Atlas::Files{std::move(texture), std::string(base::asText(xml))};
}

void storeAtlas(const Package& package, const std::string& key, const Atlas::Files& files) {
  package.storeCached(key, files.texture);
  package.storeCached(key + "xml", base::asBytes(files.xml));
}

// The XML path replaces what follows the last dot, so `path` needs an extension: "assets/a.atf"
// gives "assets/a.xml".
bool writeAtlas(Package& package, const std::string& path, const std::optional<Atlas::Files>& files) {
  if (!files) {
    package.reportError(package.content / "art", 0, path + ": the pictures don't fit on one texture");
    return false;
  }
  package.write(path, files->texture);
  package.write(path.substr(0, path.rfind('.')) + ".xml", files->xml);
  return true;
}

}  // namespace pack
