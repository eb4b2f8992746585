#include "pack/figures/Pictures.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "pack/Parallel.h"
#include "platform/data/Text.h"

namespace pack {
namespace {

struct Ink {  // what is seen of a picture, in its pixels
  int left, top, right = 0, bottom = 0;
  explicit Ink(const platform::Picture& picture) : left(picture.width), top(picture.height) {
    auto pixel = picture.pixels.begin();
    for (int y = 0; y < picture.height; ++y)
      for (int x = 0; x < picture.width; ++x)
        if (*pixel++ >> 24) cover(x, y, x + 1, y + 1);
  }
  void cover(int x0, int y0, int x1, int y1) {
    left = std::min(left, x0), top = std::min(top, y0);
    right = std::max(right, x1), bottom = std::max(bottom, y1);
  }
};

platform::Picture cut(const platform::Picture& picture, const Ink& to) {
  platform::Picture result(to.right - to.left, to.bottom - to.top);
  result.density = picture.density;
  for (int y = 0; y < result.height; ++y) {
    auto row = picture.pixels.begin() + long(to.top + y) * picture.width + to.left;
    std::copy(row, row + result.width, result.pixels.begin() + long(y) * result.width);
  }
  return result;
}

// Movements reach beyond their drawing, and how far is known only now.
void fit(Series& series, const base::Rect& frame, std::vector<platform::Picture>& pictures) {
  const platform::Picture& first = pictures[series.first];
  double density = first.density;
  auto pixel = [&](double place, int limit) {
    return std::clamp(int(std::lround(place * density)), 0, limit);
  };
  Ink needed = Ink(first);
  needed.cover(pixel(series.least.x - frame.x, first.width), pixel(series.least.y - frame.y, first.height),
               pixel(series.least.right() - frame.x, first.width),
               pixel(series.least.bottom() - frame.y, first.height));
  for (std::size_t i = 0; i < series.count; ++i) {
    Ink ink(pictures[series.first + i]);
    if (ink.right) needed.cover(ink.left, ink.top, ink.right, ink.bottom);
  }
  for (std::size_t i = 0; i < series.count; ++i)
    pictures[series.first + i] = cut(pictures[series.first + i], needed);
  series.movie.offsetX += needed.left / density;
  series.movie.offsetY += needed.top / density;
}

}  // namespace

std::optional<Atlas::Files> atlasOf(Package& package, const Drawings& drawings,
                                    const std::vector<Picture>& pictures, double density, Atlas::Kind kind,
                                    std::vector<Series> series) {
  std::vector<std::string> pieces(pictures.size());
  parallel(pictures.size(), [&](std::size_t i) {
    const Picture& picture = pictures[i];
    pugi::xml_document document;
    document.load_string(("<g>" + picture.drawing + "</g>").c_str(),
                         pugi::parse_default | pugi::parse_ws_pcdata);
    pieces[i] = drawings.piece(*picture.sheet, document.first_child(), picture.frame, picture.language);
  });
  std::string key = fmt::format("figures 2 {} {}", density, int(kind));
  for (std::size_t i = 0; i < pictures.size(); ++i)
    key += fmt::format(" {} {} {}", pictures[i].name, pictures[i].scale, platform::md5(pieces[i]));
  for (const Series& one : series)
    key += fmt::format(" {} {} {} {} {}", one.name, one.movie.offsetX, one.movie.offsetY, one.movie.delay,
                       one.movie.labels.empty() ? 0 : one.movie.labels[0].frame);
  base::Bytes texture, xml;
  if (package.fetch(key, texture) && package.fetch(key + "xml", xml)) {
    if (texture.empty()) return std::nullopt;  // known not to fit
    return Atlas::Files{std::move(texture), std::string(base::asText(xml))};
  }

  std::vector<platform::Picture> drawn(pictures.size());
  parallel(pictures.size(), [&](std::size_t i) {
    drawn[i] = drawings.draw(pieces[i], pictures[i].frame, density * pictures[i].scale);
    drawn[i].density = density;
  });
  Atlas atlas;
  for (Series& one : series) {
    fit(one, pictures[one.first].frame, drawn);
    atlas.addMovie(one.name, one.movie);
  }
  for (std::size_t i = 0; i < pictures.size(); ++i) atlas.add(pictures[i].name, std::move(drawn[i]));
  auto files = atlas.make(kind);
  package.keep(key, files ? files->texture : base::Bytes());
  package.keep(key + "xml", base::asBytes(files ? files->xml : ""));
  return files;
}

}  // namespace pack
