#include "pack/figures/Pictures.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "pack/Parallel.h"
#include "platform/data/Text.h"

namespace pack {
namespace {

struct Ink {  // bounds of the visible part of a picture, in pixels
  int left, top, right = 0, bottom = 0;
  explicit Ink(const platform::Picture& picture) : left(picture.width), top(picture.height) {
    auto pixel = picture.pixels.begin();
    for (int y = 0; y < picture.height; ++y)
      for (int x = 0; x < picture.width; ++x)
        if (*pixel++ >> 24) cover(x, y, x + 1, y + 1);
  }
  void cover(int x0, int y0, int x1, int y1) {
    left = std::min(left, x0);
    top = std::min(top, y0);
    right = std::max(right, x1);
    bottom = std::max(bottom, y1);
  }
};

// A picture of which only the visible part is stored. This saves memory, because most of an animation's frame is
// transparent.
struct Drawn {
  Ink ink, frame;
  platform::Picture seen;
  explicit Drawn(const platform::Picture& picture = {})
      : ink(picture),
        frame(ink),
        seen(cut(picture, ink.left, ink.top, std::max(0, ink.right - ink.left), std::max(0, ink.bottom - ink.top))) {
    frame.cover(0, 0, picture.width, picture.height);
  }
  platform::Picture whole() const {
    return cut(seen, frame.left - ink.left, frame.top - ink.top, frame.right - frame.left, frame.bottom - frame.top);
  }
};

// Cuts the frame of an animation to the area that is visible in any of its pictures. This area is only known after
// drawing them, since parts move beyond the frame of the drawing.
void fit(Series& series, const base::Rect& frame, std::vector<Drawn>& pictures) {
  const Drawn& first = pictures[series.first];
  double density = first.seen.density;
  auto pixel = [&](double place, int limit) { return std::clamp(int(std::lround(place * density)), 0, limit); };
  const int width = first.frame.right, height = first.frame.bottom;
  Ink needed = first.ink;
  needed.cover(
      pixel(series.least.x - frame.x, width), pixel(series.least.y - frame.y, height),
      pixel(series.least.right() - frame.x, width), pixel(series.least.bottom() - frame.y, height));
  for (std::size_t i = 0; i < series.count; ++i) {
    const Ink& ink = pictures[series.first + i].ink;
    if (ink.right) needed.cover(ink.left, ink.top, ink.right, ink.bottom);
  }
  for (std::size_t i = 0; i < series.count; ++i) pictures[series.first + i].frame = needed;
  series.movie.offsetX += needed.left / density;
  series.movie.offsetY += needed.top / density;
}

// The SVG documents of all pictures, and the cache key of everything that is made from them.
struct Order {
  std::vector<std::string> pieces;
  std::string key;

  Order(const Drawings& drawings, const std::vector<Picture>& pictures, double density)
      : pieces(pictures.size()), key(fmt::format("figures 4 {}", density)) {
    parallel(pictures.size(), [&](std::size_t i) {
      const Picture& picture = pictures[i];
      pugi::xml_document document;
      document.load_string(("<g>" + picture.drawing + "</g>").c_str(), pugi::parse_default | pugi::parse_ws_pcdata);
      pieces[i] = drawings.piece(*picture.sheet, document.first_child(), picture.frame, picture.language);
    });
    for (std::size_t i = 0; i < pictures.size(); ++i)
      key += fmt::format(" {} {} {}", pictures[i].name, pictures[i].scale, platform::md5(pieces[i]));
  }

  std::vector<Drawn> draw(const Drawings& drawings, const std::vector<Picture>& pictures, double density) const {
    std::vector<Drawn> drawn(pictures.size());
    parallel(pictures.size(), [&](std::size_t i) {
      platform::Picture picture = drawings.draw(pieces[i], pictures[i].frame, density * pictures[i].scale);
      picture.density = density;
      drawn[i] = Drawn(picture);
    });
    return drawn;
  }
};

std::optional<Atlas::Files> fetch(const Package& package, const std::string& key) {
  base::Bytes texture, xml;
  if (!package.fetch(key, texture) || !package.fetch(key + "xml", xml)) return std::nullopt;
  return Atlas::Files{std::move(texture), std::string(base::asText(xml))};
}

void keep(const Package& package, const std::string& key, const Atlas::Files& files) {
  package.keep(key, files.texture);
  package.keep(key + "xml", base::asBytes(files.xml));
}

}  // namespace

std::optional<Atlas::Files> atlasOf(
    Package& package, const Drawings& drawings, const std::vector<Picture>& pictures, double density, Atlas::Kind kind,
    std::vector<Series> series) {
  Order order(drawings, pictures, density);
  for (const Series& one : series)
    order.key += fmt::format(
        " {} {} {} {} {}", one.name, one.movie.offsetX, one.movie.offsetY, one.movie.delay,
        one.movie.labels.empty() ? 0 : one.movie.labels[0].frame);
  if (auto known = fetch(package, order.key)) return known;

  auto drawn = order.draw(drawings, pictures, density);
  parallel(series.size(), [&](std::size_t i) { fit(series[i], pictures[series[i].first].frame, drawn); });
  Atlas atlas;
  for (Series& one : series) atlas.addMovie(one.name, one.movie);
  for (std::size_t i = 0; i < pictures.size(); ++i) atlas.add(pictures[i].name, drawn[i].whole());
  auto files = atlas.make(kind);
  if (files) keep(package, order.key, *files);
  return files;
}

std::vector<Page> pagesOf(Package& package, const Drawings& drawings, const std::vector<Picture>& pictures) {
  Order order(drawings, pictures, 1);
  std::vector<Page> pages;
  std::vector<Drawn> drawn;
  base::Bytes count;
  for (std::size_t from = 0; from < pictures.size(); from += pages.back().count) {
    std::string key = order.key + " from " + std::to_string(from);
    auto known = fetch(package, key);
    if (known && package.fetch(key + "count", count)) {
      pages.push_back({std::size_t(std::atoi(std::string(base::asText(count)).c_str())), std::move(*known)});
      continue;
    }
    if (drawn.empty()) drawn = order.draw(drawings, pictures, 1);
    std::size_t fitting = 0;  // first guess: pictures fill about nine tenths of a texture
    for (double area = 0; from + fitting < pictures.size(); ++fitting) {
      const Ink& ink = drawn[from + fitting].ink;
      area += ink.right ? double(ink.right - ink.left) * (ink.bottom - ink.top) : 0;
      if (fitting && area > 0.87 * platform::kPictureLimit * platform::kPictureLimit) break;
    }
    std::optional<Atlas::Files> files;
    while (!files) {
      Atlas atlas;
      for (std::size_t i = from; i < from + fitting; ++i) atlas.add(pictures[i].name, drawn[i].whole());
      files = atlas.make();
      if (!files && fitting == 1) throw std::runtime_error("a picture of a movie is larger than a texture");
      if (!files) fitting = fitting * 9 / 10;
    }
    keep(package, key, *files);
    package.keep(key + "count", base::asBytes(std::to_string(fitting)));
    pages.push_back({fitting, std::move(*files)});
  }
  return pages;
}

}  // namespace pack
