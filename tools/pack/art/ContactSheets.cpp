#include "pack/art/ContactSheets.h"

#include <cairo.h>

#include <algorithm>
#include <vector>

#include "base/Geometry.h"
#include "pack/Parallel.h"
#include "platform/data/Picture.h"
#include "platform/data/Xml.h"

namespace pack {
namespace {

using platform::Picture;
constexpr int kWidth = 1600, kGap = 10, kLabelHeight = 14;
constexpr double kLetterWidth = 6.5;

struct Slot {
  std::string name;
  double x, y, width, height, frameX, frameY, frameWidth, frameHeight;
};

base::Bytes readBytes(const fs::path& file) {
  std::string text = readText(file);
  return base::asBytes(text);
}

std::vector<Slot> slotsOf(const fs::path& xmlFile, const Picture& texture) {
  double w = texture.width / texture.density, h = texture.height / texture.density;
  auto xml = fs::exists(xmlFile) ? platform::Xml::parse(readText(xmlFile)) : std::nullopt;
  std::vector<Slot> slots;
  if (xml)
    for (const platform::Xml& node : xml->descendants("SubTexture")) {
      auto number = [&](const char* name) { return std::atof(node.attribute(name, "0").c_str()); };
      Slot slot{node.attribute("name", ""), number("x"),      number("y"),      number("width"),
                number("height"),           number("frameX"), number("frameY"), number("frameWidth"),
                number("frameHeight")};
      if (slot.frameWidth <= 0) {
        slot.frameWidth = slot.width;
        slot.frameHeight = slot.height;
      }
      slots.push_back(slot);
    }
  if (slots.empty()) slots.push_back({xmlFile.stem().string(), 0, 0, w, h, 0, 0, w, h});
  return slots;
}

// Computes the positions of all pictures, in rows with a name below each picture. Returns the height of the sheet.
int arrange(const std::vector<Slot>& slots, std::vector<base::Point>& positions) {
  double x = kGap, y = kGap, row = 0;
  for (const Slot& slot : slots) {
    double width = std::max(slot.frameWidth, kLetterWidth * double(slot.name.size()));
    if (x + width > kWidth && x > kGap) {
      x = kGap;
      y += row + kGap + kLabelHeight;
      row = 0;
    }
    positions.push_back({x, y});
    x += width + kGap;
    row = std::max(row, slot.frameHeight);
  }
  return int(y + row + kGap + kLabelHeight * 2);
}

void drawSlot(cairo_t* context, const Slot& slot, base::Point at, cairo_surface_t* texture, double density) {
  cairo_set_source_rgba(context, 1, 1, 1, 0.25);
  cairo_rectangle(context, at.x, at.y, slot.frameWidth, slot.frameHeight);
  cairo_fill(context);
  cairo_save(context);
  cairo_rectangle(context, at.x - slot.frameX, at.y - slot.frameY, slot.width, slot.height);
  cairo_clip(context);
  cairo_translate(context, at.x - slot.frameX - slot.x, at.y - slot.frameY - slot.y);
  cairo_scale(context, 1 / density, 1 / density);
  cairo_set_source_surface(context, texture, 0, 0);
  cairo_paint(context);
  cairo_restore(context);
  cairo_set_source_rgb(context, 0.1, 0.05, 0.1);
  cairo_move_to(context, at.x, at.y + slot.frameHeight + kLabelHeight - 3);
  cairo_show_text(context, slot.name.c_str());
}

void draw(const fs::path& picture, const fs::path& target) {
  auto texture = platform::decodePicture(readBytes(picture));
  if (!texture) return;
  fs::path xml = picture;
  std::vector<Slot> slots = slotsOf(xml.replace_extension(".xml"), *texture);
  std::vector<base::Point> positions;
  int height = arrange(slots, positions);
  Picture sheet(kWidth, height, 0xFF9AA7B0);
  auto surfaceOf = [](Picture& p) {
    return cairo_image_surface_create_for_data(
        reinterpret_cast<unsigned char*>(p.pixels.data()), CAIRO_FORMAT_ARGB32, p.width, p.height, p.width * 4);
  };
  cairo_surface_t *out = surfaceOf(sheet), *in = surfaceOf(*texture);
  cairo_t* context = cairo_create(out);
  cairo_set_font_size(context, 11);
  for (std::size_t i = 0; i < slots.size(); ++i) drawSlot(context, slots[i], positions[i], in, texture->density);
  cairo_destroy(context);
  cairo_surface_destroy(in);
  cairo_surface_destroy(out);
  fs::create_directories(target.parent_path());
  platform::savePng(sheet, target);
}

}  // namespace

void writeContactSheets(const fs::path& package, const fs::path& folder) {
  std::vector<fs::path> pictures;
  for (auto& entry : fs::recursive_directory_iterator(package)) {
    std::string extension = entry.path().extension().string();
    if (extension == ".atf" || extension == ".png" || extension == ".jpg") pictures.push_back(entry.path());
  }
  parallelFor(pictures.size(), [&](std::size_t i) {
    std::string name = pictures[i].lexically_relative(package).string();
    std::replace(name.begin(), name.end(), '/', '.');
    draw(pictures[i], folder / (name + ".png"));
  });
}

}  // namespace pack
