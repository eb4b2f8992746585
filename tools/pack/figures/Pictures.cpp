/*
 * Draws lists of SVG pictures and packs them on textures, going through the cache. `DrawingJob`
 * first makes the SVG document of each picture, because the cache key contains their hashes. The
 * slow step, turning documents into pixels, happens only if the cache has no result. `atlasOf`
 * needs everything to fit on one texture and also cuts the frames of animations, while `pagesOf`
 * spreads the list over as many textures as it takes.
 */
#include "pack/figures/Pictures.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "pack/Parallel.h"
#include "platform/data/Text.h"

namespace pack {
namespace {

// A picture of which only the visible part is stored. This saves memory, because most of an animation's frame is
// transparent.
struct TrimmedPicture {
  // Both are in pixels of the picture as it was drawn. `visiblePart` is computed from `visible`,
  // so it must stay declared after it.
  VisibleBounds visible, frame;
  platform::Picture visiblePart;
  explicit TrimmedPicture(const platform::Picture& picture = {})
      : visible(picture),
        frame(visible),
        visiblePart(crop(
            picture, visible.left, visible.top, std::max(0, visible.right - visible.left),
            std::max(0, visible.bottom - visible.top))) {
    // Until `cutFrame` sets another frame, `untrimmed` gives back the full size.
    frame.cover(0, 0, picture.width, picture.height);
  }
  // `crop` counts from the corner of `visiblePart`, so the place is usually negative. If columns
  // 10 to 30 are visible and the frame is 0 to 50, it cuts 50 columns beginning at -10.
  platform::Picture untrimmed() const {
    return crop(
        visiblePart, frame.left - visible.left, frame.top - visible.top, frame.right - frame.left,
        frame.bottom - frame.top);
  }
};

// Cuts the frame of an animation to the area that is visible in any of its pictures, but keeps at least `minFrame`.
// This area is only known after drawing them, since parts move beyond the frame of the drawing.
void cutFrame(Series& series, const base::Rect& frame, std::vector<TrimmedPicture>& pictures) {
  // The first picture stands for the whole series: all its pictures must have the same size and
  // density.
  const TrimmedPicture& first = pictures[series.first];
  double density = first.visiblePart.density;
  // Turns a distance from the frame's corner into a pixel inside the picture. 64 units at density
  // 1.4 are 89.6, so pixel 90.
  auto pixel = [&](double place, int limit) { return std::clamp(int(std::lround(place * density)), 0, limit); };
  const int width = first.frame.right, height = first.frame.bottom;
  VisibleBounds needed = first.visible;
  needed.cover(
      pixel(series.minFrame.x - frame.x, width), pixel(series.minFrame.y - frame.y, height),
      pixel(series.minFrame.right() - frame.x, width), pixel(series.minFrame.bottom() - frame.y, height));
  for (std::size_t i = 0; i < series.count; ++i) {
    const VisibleBounds& visible = pictures[series.first + i].visible;
    // A right edge of 0 means that nothing is visible. Such a picture must not enlarge the frame.
    if (visible.right) needed.cover(visible.left, visible.top, visible.right, visible.bottom);
  }
  for (std::size_t i = 0; i < series.count; ++i) pictures[series.first + i].frame = needed;
  // What is cut off at the left and top goes into the offset, in units, so that the animation
  // stays in its place. 30 pixels at density 2 move it by 15.
  series.movie.offsetX += needed.left / density;
  series.movie.offsetY += needed.top / density;
}

// The SVG documents of all pictures, and the cache key of everything that is made from them.
struct DrawingJob {
  std::vector<std::string> documents;
  std::string key;

  DrawingJob(const Drawings& drawings, const std::vector<Picture>& pictures, double density)
      : documents(pictures.size()), key(fmt::format("figures 4 {}", density)) {
    parallelFor(pictures.size(), [&](std::size_t i) {
      const Picture& picture = pictures[i];
      pugi::xml_document document;
      // A drawing may consist of several elements, and the group gives them a single root. Text
      // that is only white space is kept, since it can separate words.
      document.load_string(("<g>" + picture.drawing + "</g>").c_str(), pugi::parse_default | pugi::parse_ws_pcdata);
      documents[i] = drawings.svgOf(*picture.sheet, document.first_child(), picture.frame, picture.language);
    });
    // This is a separate loop after the parallel one, so that the key has the same order in each
    // run.
    for (std::size_t i = 0; i < pictures.size(); ++i)
      key += fmt::format(" {} {} {}", pictures[i].name, pictures[i].scale, platform::md5(documents[i]));
  }

  std::vector<TrimmedPicture> draw(
      const Drawings& drawings, const std::vector<Picture>& pictures, double density) const {
    std::vector<TrimmedPicture> drawn(pictures.size());
    parallelFor(pictures.size(), [&](std::size_t i) {
      platform::Picture picture = drawings.draw(documents[i], pictures[i].frame, density * pictures[i].scale);
      // The scale is left out here on purpose: at density 2 and scale 1.5, a unit of the drawing
      // gets 3 pixels but counts as 1.5 units of the picture.
      picture.density = density;
      drawn[i] = TrimmedPicture(picture);
    });
    return drawn;
  }
};

}  // namespace

std::optional<Atlas::Files> atlasOf(
    Package& package, const Drawings& drawings, const std::vector<Picture>& pictures, double density, Atlas::Kind kind,
    std::vector<Series> series) {
  DrawingJob job(drawings, pictures, density);
  for (const Series& one : series)
    job.key += fmt::format(
        " {} {} {} {} {}", one.name, one.movie.offsetX, one.movie.offsetY, one.movie.delay,
        one.movie.labels.empty() ? 0 : one.movie.labels[0].frame);
  if (auto cached = fetchAtlas(package, job.key)) return cached;

  auto drawn = job.draw(drawings, pictures, density);
  // Each series changes the frames in its own range, so ranges must not overlap. This must happen
  // before `addMovie` and `untrimmed`, which use the corrected offsets and frames.
  parallelFor(series.size(), [&](std::size_t i) { cutFrame(series[i], pictures[series[i].first].frame, drawn); });
  Atlas atlas;
  for (Series& one : series) atlas.addMovie(one.name, one.movie);
  for (std::size_t i = 0; i < pictures.size(); ++i) atlas.add(pictures[i].name, drawn[i].untrimmed());
  auto files = atlas.make(kind);
  if (files) storeAtlas(package, job.key, *files);
  return files;
}

std::vector<Page> pagesOf(Package& package, const Drawings& drawings, const std::vector<Picture>& pictures) {
  DrawingJob job(drawings, pictures, 1);
  std::vector<Page> pages;
  std::vector<TrimmedPicture> drawn;
  base::Bytes count;
  for (std::size_t from = 0; from < pictures.size(); from += pages.back().count) {
    // The key covers the whole list, not just this page, so a change to one picture renews all
    // pages.
    std::string key = job.key + " from " + std::to_string(from);
    auto cached = fetchAtlas(package, key);
    if (cached && package.fetchCached(key + "count", count)) {
      pages.push_back({std::size_t(std::atoi(std::string(base::asText(count)).c_str())), std::move(*cached)});
      continue;
    }
    // Drawn at most once, when the first page is missing in the cache. Later pages use the same
    // pictures.
    if (drawn.empty()) drawn = job.draw(drawings, pictures, 1);
    std::size_t countOnPage = 0;  // the first guess assumes that the pictures fill nearly nine tenths of the texture
    for (double area = 0; from + countOnPage < pictures.size(); ++countOnPage) {
      const VisibleBounds& visible = drawn[from + countOnPage].visible;
      area += visible.right ? double(visible.right - visible.left) * (visible.bottom - visible.top) : 0;
      // The first picture is accepted whatever its size, so a page has at least one and the outer
      // loop moves on.
      if (countOnPage && area > 0.87 * platform::kPictureLimit * platform::kPictureLimit) break;
    }
    std::optional<Atlas::Files> files;
    // If the guess was too high, a tenth fewer pictures are tried: 100, 90, 81 and so on. Rounding
    // down still makes 1 of 2, and a single picture that doesn't fit ends in the exception, so the
    // count can't become 0.
    while (!files) {
      Atlas atlas;
      for (std::size_t i = from; i < from + countOnPage; ++i) atlas.add(pictures[i].name, drawn[i].untrimmed());
      files = atlas.make();
      if (!files && countOnPage == 1) throw std::runtime_error("a picture of a movie is larger than a texture");
      if (!files) countOnPage = countOnPage * 9 / 10;
    }
    storeAtlas(package, key, *files);
    package.storeCached(key + "count", base::asBytes(std::to_string(countOnPage)));
    pages.push_back({countOnPage, std::move(*files)});
  }
  return pages;
}

}  // namespace pack
