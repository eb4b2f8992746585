/*
 * Draws PNG previews directly from the content: a screen, a moment of the opening movie, or a
 * strip of pictures from the movie or from an action. Both public functions pass a lambda to
 * `writePreview`, which loads the drawings, saves the result and turns exceptions into printed
 * notes. Whether the first word begins with a digit decides between the movie and a named drawing
 * or figure. Movie frames are put together here from the parts of `Film`, and actions come from
 * `actionSequence`.
 */
#include "pack/figures/Previews.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <cstring>

#include "pack/ContentError.h"
#include "pack/Parallel.h"
#include "pack/figures/Film.h"
#include "pack/figures/Sequences.h"

namespace pack {
namespace {

using platform::Picture;

// The highest byte is the alpha. Both are opaque, so a sheet stays opaque whatever is drawn over
// it.
constexpr std::uint32_t kBackground = 0xFF9AA7B0, kHitBackground = 0xFFFFE27A;

// Draws `picture` over `onto`. Both have premultiplied colors.
void drawOver(Picture& onto, const Picture& picture, int left, int top, double alpha = 1) {
  // Cuts off what is beyond the right and bottom edges only, so `left` and `top` must not be
  // negative.
  const int width = std::min(picture.width, onto.width - left), height = std::min(picture.height, onto.height - top);
  for (int y = 0; y < height; ++y) {
    const std::uint32_t* from = &picture.pixels[std::size_t(y) * std::size_t(picture.width)];
    std::uint32_t* to = &onto.pixels[std::size_t(top + y) * std::size_t(onto.width) + std::size_t(left)];
    for (int x = 0; x < width; ++x) {
      // The share of the old pixel that remains. The alpha of the pixel and that of the whole
      // picture both count.
      const double rest = 1 - (from[x] >> 24) / 255. * alpha;
      std::uint32_t mixed = 0;
      for (int shift = 0; shift < 32; shift += 8) {
        // The colors already contain the pixel's own alpha, so they are multiplied by `alpha`
        // only. For example, a channel of 100 in a pixel with alpha 128, drawn with `alpha` 0.5
        // over 200, gives 50 + 149.8, which is stored as 200. The limit of 255 keeps rounding from
        // spilling into the next channel.
        const double value = (from[x] >> shift & 255) * alpha + (to[x] >> shift & 255) * rest;
        mixed |= std::uint32_t(std::min(255., value + 0.5)) << shift;
      }
      to[x] = mixed;
    }
  }
}

// Needs at least one picture, and takes the size of the cells from the first. The default of
// `marked` is the largest possible index, which matches no picture.
Picture sideBySide(const std::vector<Picture>& pictures, int maxColumns, std::size_t marked = std::size_t(-1)) {
  constexpr int kGap = 4;
  const int width = pictures[0].width + kGap, height = pictures[0].height + kGap;
  // The rows are rounded up: 10 pictures in 8 columns need (10 + 7) / 8 = 2 rows.
  const int columns = std::min(maxColumns, int(pictures.size())), rows = (int(pictures.size()) + columns - 1) / columns;
  Picture sheet(columns * width + kGap, rows * height + kGap, kBackground);
  for (std::size_t i = 0; i < pictures.size(); ++i) {
    const int left = kGap + int(i) % columns * width, top = kGap + int(i) / columns * height;
    if (i == marked) drawOver(sheet, Picture(pictures[i].width, pictures[i].height, kHitBackground), left, top);
    drawOver(sheet, pictures[i], left, top);
  }
  return sheet;
}

void write(const fs::path& file, const Picture& picture) {
  if (!platform::savePng(picture, file)) throw std::runtime_error("cannot write " + file.string());
}

Picture drawPart(
    const Drawings& drawings, const Drawings::Drawing& sheet, const std::string& drawing, const base::Rect& frame,
    double density, const std::string& language = "en") {
  pugi::xml_document document;
  document.load_string(("<g>" + drawing + "</g>").c_str(), pugi::parse_default | pugi::parse_ws_pcdata);
  return drawings.draw(drawings.svgOf(sheet, document.first_child(), frame, language), frame, density);
}

Picture drawScreen(const Drawings& drawings, const Preview& preview) {
  const Drawings::Drawing* drawing = drawings.find(preview.what[0]);
  if (!drawing) throw ContentError(0, "there is no drawing " + preview.what[0] + " in content/art");
  pugi::xml_document shown;
  // The states are switched in a copy, because the drawing belongs to `drawings`.
  shown.append_copy(drawing->root());
  bool isKnown = preview.state.empty();
  for (auto found : shown.select_nodes("//*[@data-state]")) {
    // Without a chosen state, the drawing keeps the `display` attributes that it has in its file.
    if (preview.state.empty()) break;
    pugi::xml_node node = found.node();
    // Removed from all states, so that the chosen one appears even if the file hides it, and the
    // others don't get the attribute twice.
    node.remove_attribute("display");
    if (preview.state == node.attribute("data-state").value()) {
      isKnown = true;
    } else {
      node.append_attribute("display").set_value("none");
    }
  }
  if (!isKnown) throw ContentError(0, preview.what[0] + " has no state " + preview.state);
  auto box = numbersIn(drawing->root().attribute("viewBox").value());
  // Guarantees four values for the next line. Missing ones become 0.
  box.resize(4);
  const base::Rect frame{box[0], box[1], box[2], box[3]};
  return drawings.draw(drawings.svgOf(*drawing, shown.document_element(), frame, preview.language), frame, 2);
}

Picture drawMovieFrame(
    const Drawings& drawings, const Film& film, double seconds, double density, const std::string& language) {
  // Times before the start or after the end show the first or last frame. At 15 frames per second,
  // 12.5 seconds are 187.5, so index 188.
  const auto number =
      std::size_t(std::clamp<long>(std::lround(seconds * Film::kRate), 0, long(film.frames.size()) - 1));
  std::vector<Film::Draw> draws = film.frames.at(number);
  // `from` and `to` count from 1, but `number` counts from 0. The children are appended because
  // they are in front of the frame.
  for (const Film::Child& child : film.children)
    if (int(number) + 1 >= child.from && int(number) + 1 <= child.to)
      draws.insert(draws.end(), child.draws.begin(), child.draws.end());
  const base::Rect stage{0, 0, Film::kWidth, Film::kHeight};
  std::vector<Picture> pictures(draws.size());
  // Each part is drawn on a picture of the whole stage, so all of them are later placed at 0, 0.
  // Drawing can run in parallel, but the loop below must keep the order from back to front.
  parallelFor(draws.size(), [&](std::size_t i) {
    const Film::Part& part = film.parts[std::size_t(draws[i].part)];
    pictures[i] =
        drawPart(drawings, *part.sheet, transformed(part.drawing, draws[i].transform), stage, density, language);
  });
  Picture canvas(int(std::ceil(stage.width * density)), int(std::ceil(stage.height * density)), 0xFF000000);
  for (std::size_t i = 0; i < draws.size(); ++i) drawOver(canvas, pictures[i], 0, 0, draws[i].alpha);
  return canvas;
}

// Writes the picture that `draw` returns. Prints errors instead of throwing them.
template <class Draw>
bool writePreview(Package& package, const Preview& preview, Draw&& draw) {
  try {
    const Drawings drawings(package);
    // Checked after loading the drawings, so that no preview is made from content with errors.
    if (package.errors()) return false;
    write(preview.file, draw(drawings));
    return true;
  } catch (const std::exception& error) {
    package.printNote(error.what());
    return false;
  }
}

// Looks at the first character only: "12.5" is a number, but "-3" and ".5" are not. The cast is
// needed because `isdigit` is undefined for negative values.
bool isNumber(const std::string& word) { return !word.empty() && std::isdigit(static_cast<unsigned char>(word[0])); }

}  // namespace

bool writeFrame(Package& package, const Preview& preview) {
  return writePreview(package, preview, [&](const Drawings& drawings) {
    // `preview.what` must have at least one word. Symbols and moves are read only for the movie,
    // since a screen doesn't need them.
    if (!isNumber(preview.what[0])) return drawScreen(drawings, preview);
    const Symbols symbols(drawings);
    const MoveTables tables = readMoves(package);
    return drawMovieFrame(drawings, Film(package, symbols, tables), number(preview.what[0]), 1, preview.language);
  });
}

bool writeStrip(Package& package, const Preview& preview) {
  return writePreview(package, preview, [&](const Drawings& drawings) {
    if (preview.what.size() < 2)
      throw ContentError(0, "--strip needs two arguments: a figure and an action, or two seconds of the movie");
    const Symbols symbols(drawings);
    const MoveTables tables = readMoves(package);
    std::vector<Picture> pictures;
    if (isNumber(preview.what[0])) {
      constexpr double kStep = 0.2;  // seconds
      const Film film(package, symbols, tables);
      // The small addition keeps the last picture in spite of rounding errors in the sum of steps.
      // From 3 to 8 there are 26 pictures.
      for (double time = number(preview.what[0]); time <= number(preview.what[1]) + 1e-6; time += kStep)
        pictures.push_back(drawMovieFrame(drawings, film, time, 0.25, preview.language));
      return sideBySide(pictures, 6);
    }
    const Sequence sequence = actionSequence(symbols, tables, preview.what[0], preview.what[1]);
    pictures.resize(sequence.pictures.size());
    parallelFor(pictures.size(), [&](std::size_t i) {
      pictures[i] = drawPart(drawings, *sequence.sheet, sequence.pictures[i], sequence.frame, 1);
    });
    // `hit` counts from 1, and 0 means no hit. Subtracting 1 from 0 wraps around to the value with
    // which `sideBySide` marks nothing.
    return sideBySide(pictures, 8, std::size_t(sequence.hit) - 1);
  });
}

}  // namespace pack
