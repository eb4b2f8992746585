#include "pack/art/Drawings.h"

#include <librsvg/rsvg.h>

#include <cmath>
#include <cstring>
#include <set>
#include <sstream>

#include "pack/Parallel.h"
#include "pack/art/Atlas.h"
#include "pack/art/Lettering.h"

namespace pack {
namespace {

using Handle = std::unique_ptr<RsvgHandle, decltype(&g_object_unref)>;

Handle open(const std::string& text) {
  GError* error = nullptr;
  Handle handle(
      rsvg_handle_new_from_data(reinterpret_cast<const guint8*>(text.data()), text.size(), &error), g_object_unref);
  if (handle) return handle;
  std::string message = error ? error->message : "unreadable drawing";
  g_clear_error(&error);
  throw std::runtime_error(message);
}

void set(pugi::xml_node node, const char* name, double value) {
  pugi::xml_attribute attribute = node.attribute(name);
  if (!attribute) attribute = node.append_attribute(name);
  attribute.set_value(value);
}

std::string toText(pugi::xml_node node) {
  std::ostringstream out;
  node.print(out, "", pugi::format_raw);
  return out.str();
}

}  // namespace

std::vector<double> numbersIn(const char* text) {
  std::vector<double> result;
  while (*text) {
    char* end;
    double number = std::strtod(text, &end);
    if (end == text) {
      ++text;
      continue;
    }
    result.push_back(number);
    text = end;
  }
  return result;
}

base::Matrix transformOf(const char* text) {
  base::Matrix result;
  const char* close;
  for (const char* open; (open = std::strchr(text, '(')) && (close = std::strchr(open, ')')); text = close + 1) {
    std::string name(text, open);
    std::erase_if(name, [](unsigned char c) { return !std::isalpha(c); });
    auto n = numbersIn(std::string(open + 1, close).c_str());
    n.resize(6);
    if (name == "translate") result = result * base::Matrix{1, 0, 0, 1, n[0], n[1]};
    if (name == "scale") result = result * base::Matrix{n[0], 0, 0, n[1] ? n[1] : n[0], 0, 0};
    if (name == "matrix") result = result * base::Matrix{n[0], n[1], n[2], n[3], n[4], n[5]};
    if (name == "rotate") {
      double angle = n[0] * base::kPi / 180, c = std::cos(angle), s = std::sin(angle);
      result = result * base::Matrix{1, 0, 0, 1, n[1], n[2]} * base::Matrix{c, s, -s, c, 0, 0} *
               base::Matrix{1, 0, 0, 1, -n[1], -n[2]};
    }
  }
  return result;
}

Drawings::Drawings(Package& package) : package_(package), texts_(package) {
  for (auto& entry : fs::recursive_directory_iterator(package.content / "art"))
    if (entry.path().extension() == ".svg")
      drawings_.emplace(entry.path().lexically_relative(package.content / "art"), std::make_unique<Drawing>());
  std::vector<std::pair<const fs::path, std::unique_ptr<Drawing>>*> files;
  for (auto& entry : drawings_) files.push_back(&entry);
  parallelFor(files.size(), [&](std::size_t i) {
    Drawing& drawing = *files[i]->second;
    drawing.file = files[i]->first;
    fs::path path = package.content / "art" / drawing.file;
    auto result = drawing.document.load_file(path.c_str(), pugi::parse_default | pugi::parse_ws_pcdata);
    if (!result) {
      std::string text = readText(path).substr(0, std::size_t(result.offset));
      package.reportError(path, 1 + int(std::count(text.begin(), text.end(), '\n')), result.description());
      return;
    }
    for (auto found : drawing.document.select_nodes("//*[@id]"))
      drawing.byId.emplace(found.node().attribute("id").value(), found.node());
  });
}

const Drawings::Drawing* Drawings::find(const fs::path& file) const {
  auto found = drawings_.find(file);
  return found == drawings_.end() ? nullptr : found->second.get();
}

// Copies everything that an element refers to into the `<defs>` of a new document, even from other drawings. The ids
// get the name of their drawing as a prefix, so that they stay unique.
class Drawings::Copier {
 public:
  Copier(const Drawings& drawings, pugi::xml_node defs) : drawings_(drawings), defs_(defs) {}

  void copyReferences(pugi::xml_node node, const Drawing& from) {
    for (pugi::xml_attribute attribute : node.attributes()) {
      std::string value = attribute.value();
      if (std::strcmp(attribute.name(), "href") == 0 || std::strcmp(attribute.name(), "xlink:href") == 0) {
        attribute.set_value(("#" + copyTarget(from, value)).c_str());
      } else if (std::size_t start = value.find("url(#"); start != value.npos) {
        std::size_t end = value.find(')', start);
        std::string name = copyTarget(from, value.substr(start + 4, end - start - 4));
        attribute.set_value((value.substr(0, start) + "url(#" + name + value.substr(end)).c_str());
      }
    }
    for (pugi::xml_node child : node.children()) copyReferences(child, from);
  }

  // Replaces each stretched nine-slice picture with its nine parts: corners keep their size, edges stretch in one
  // direction, and the center in both. Any other `<use>` without a size gets that of its symbol, or it would fill the
  // whole document.
  void stretch(pugi::xml_node node) {
    for (pugi::xml_node child = node.first_child(); child;) {
      pugi::xml_node next = child.next_sibling();
      if (std::strcmp(child.name(), "use") == 0) {
        auto symbol = symbols_.find(child.attribute("href").value() + 1);
        if (symbol != symbols_.end()) stretchUse(child, symbol->second);
      } else {
        stretch(child);
      }
      child = next;
    }
  }

 private:
  std::string copyTarget(const Drawing& from, const std::string& reference) {
    std::size_t hash = std::min(reference.find('#'), reference.size());
    std::string id = hash < reference.size() ? reference.substr(hash + 1) : "";
    const Drawing* drawing = drawings_.fileOf(from, reference);
    std::string name = (drawing ? drawing->file.stem().string() : reference.substr(0, hash)) + "." + id;
    if (!copiedNames_.insert(name).second) return name;
    pugi::xml_node origin;
    if (drawing && id.empty()) origin = drawing->root();
    if (drawing && !id.empty())
      if (auto found = drawing->byId.find(id); found != drawing->byId.end()) origin = found->second;
    if (!origin) return name;
    pugi::xml_node copy = defs_.append_copy(origin);
    if (id.empty()) {  // the reference is to a whole drawing
      copy.set_name("symbol");
      copy.remove_attribute("width");
      copy.remove_attribute("height");
    }
    copy.remove_attribute("display");
    for (auto found : copy.select_nodes(".//*[@id]")) found.node().remove_attribute("id");
    copy.remove_attribute("id");
    copy.append_attribute("id").set_value(name.c_str());
    copyReferences(copy, *drawing);
    if (std::strcmp(copy.name(), "symbol") == 0) symbols_.emplace(name, copy);
    return name;
  }

  static void stretchUse(pugi::xml_node use, pugi::xml_node symbol) {
    auto box = numbersIn(symbol.attribute("viewBox").value());
    if (box.size() < 4) return;
    if (!symbol.attribute("data-slice") || !use.attribute("width")) {
      if (!use.attribute("width")) {
        set(use, "width", box[2]);
        set(use, "height", box[3]);
      }
      return;
    }
    auto slice = numbersIn(symbol.attribute("data-slice").value());
    struct Span {
      double sourceStart, sourceLength, start, length;
    };
    double targetLength[] = {use.attribute("width").as_double(box[2]), use.attribute("height").as_double(box[3])};
    auto spans = [&](int axis) {
      auto i = std::size_t(axis);
      double a = slice[i] - box[i], b = slice[i + 2], c = box[i + 2] - a - b;
      return std::vector<Span>{
          {box[i], a, 0, a}, {box[i] + a, b, a, targetLength[i] - a - c}, {box[i] + a + b, c, targetLength[i] - c, c}};
    };
    double x = use.attribute("x").as_double(), y = use.attribute("y").as_double();
    std::string href = use.attribute("href").value();
    pugi::xml_node group = use.parent().insert_child_after("g", use);
    for (pugi::xml_attribute attribute : use.attributes())
      if (!std::strchr("xywh", attribute.name()[0]) || attribute.name()[1] == 'r') group.append_copy(attribute);
    group.remove_attribute("href");
    for (const Span& v : spans(1))
      for (const Span& h : spans(0)) {
        if (std::min({h.sourceLength, v.sourceLength, h.length, v.length}) <= 0) continue;
        pugi::xml_node part = group.append_child("svg");
        set(part, "x", x + h.start);
        set(part, "y", y + v.start);
        set(part, "width", h.length);
        set(part, "height", v.length);
        std::ostringstream view;
        view << h.sourceStart << ' ' << v.sourceStart << ' ' << h.sourceLength << ' ' << v.sourceLength;
        part.append_attribute("viewBox").set_value(view.str().c_str());
        part.append_attribute("preserveAspectRatio").set_value("none");
        pugi::xml_node whole = part.append_child("use");
        whole.append_attribute("href").set_value(href.c_str());
        set(whole, "x", box[0]);
        set(whole, "y", box[1]);
        set(whole, "width", box[2]);
        set(whole, "height", box[3]);
      }
    use.parent().remove_child(use);
  }

  const Drawings& drawings_;
  pugi::xml_node defs_;
  std::set<std::string> copiedNames_;
  std::map<std::string, pugi::xml_node> symbols_;
};

std::string Drawings::svgOf(
    const Drawing& drawing, pugi::xml_node element, const base::Rect& frame, const std::string& language,
    bool wholeSymbol) const {
  pugi::xml_document document;
  pugi::xml_node svg = document.append_child("svg");
  svg.append_attribute("xmlns").set_value("http://www.w3.org/2000/svg");
  std::ostringstream view;
  view << frame.x << ' ' << frame.y << ' ' << frame.width << ' ' << frame.height;
  svg.append_attribute("viewBox").set_value(view.str().c_str());
  pugi::xml_node defs = svg.append_child("defs"), copy = svg.append_copy(element);
  for (const char* name : {"display", "id", "class", "data-state"}) copy.remove_attribute(name);
  for (auto found : copy.select_nodes(".//*[@id]")) found.node().remove_attribute("id");
  if (wholeSymbol)
    for (const char* name : {"x", "y", "width", "height"}) copy.remove_attribute(name);
  Copier copier(*this, defs);
  copier.copyReferences(copy, drawing);
  copier.stretch(svg);
  fillTexts(svg, texts_, language);
  return toText(svg);
}

platform::Picture Drawings::draw(const std::string& svg, const base::Rect& frame, double density) const {
  int width = int(std::ceil(frame.width * density - 1e-6)), height = int(std::ceil(frame.height * density - 1e-6));
  std::string key = std::to_string(width) + "x" + std::to_string(height) + svg;
  base::Bytes cached;
  if (package_.fetchCached(key, cached))
    if (auto picture = platform::unpackPicture(cached.data(), cached.size())) return *picture;
  platform::Picture picture(std::max(1, width), std::max(1, height));
  picture.density = density;
  Handle handle = open(svg);
  auto* surface = cairo_image_surface_create_for_data(
      reinterpret_cast<unsigned char*>(picture.pixels.data()), CAIRO_FORMAT_ARGB32, picture.width, picture.height,
      picture.width * 4);
  cairo_t* context = cairo_create(surface);
  RsvgRectangle port{0, 0, frame.width * density, frame.height * density};
  GError* error = nullptr;
  bool isDrawn = rsvg_handle_render_document(handle.get(), context, &port, &error);
  cairo_destroy(context);
  cairo_surface_destroy(surface);
  if (!isDrawn) {
    std::string message = error ? error->message : "cannot be drawn";
    g_clear_error(&error);
    throw std::runtime_error(message);
  }
  package_.storeCached(key, platform::packPicture(picture));
  return picture;
}

const Drawings::Drawing* Drawings::fileOf(const Drawing& from, const std::string& reference) const {
  std::string file = reference.substr(0, reference.find('#'));
  return file.empty() ? &from : find((from.file.parent_path() / file).lexically_normal());
}

bool Drawings::has(const Drawing& from, const std::string& reference) const {
  const Drawing* drawing = fileOf(from, reference);
  std::size_t hash = reference.find('#');
  return drawing && (hash == reference.npos || drawing->byId.count(reference.substr(hash + 1)));
}

int Drawings::lineOf(const Drawing& drawing, pugi::xml_node node) const {
  std::string text = readText(package_.content / "art" / drawing.file);
  return 1 + int(std::count(
                 text.begin(),
                 text.begin() + std::clamp<std::ptrdiff_t>(node.offset_debug(), 0, std::ptrdiff_t(text.size())), '\n'));
}

std::pair<const Drawings::Drawing*, pugi::xml_node> Drawings::target(const Drawing& from, pugi::xml_node use) const {
  std::string reference = use.attribute("href").value();
  std::size_t hash = reference.find('#');
  const Drawing* drawing = fileOf(from, reference);
  if (hash == reference.npos || !drawing) return {};
  auto found = drawing->byId.find(reference.substr(hash + 1));
  return found == drawing->byId.end() ? std::pair<const Drawing*, pugi::xml_node>() : std::pair(drawing, found->second);
}

base::Rect Drawings::frameOf(const Drawing& drawing, pugi::xml_node element) const {
  if (auto frame = element.attribute("data-frame")) {
    auto n = numbersIn(frame.value());
    n.resize(4);
    return {n[0], n[1], n[2], n[3]};
  }
  double x = element.attribute("x").as_double(), y = element.attribute("y").as_double();
  if (std::strcmp(element.name(), "use") == 0) {
    auto [origin, shown] = target(drawing, element);
    if (!shown) return {};
    if (std::strcmp(shown.name(), "symbol") != 0) {  // this `<use>` repeats a picture at another position
      base::Rect box = frameOf(*origin, shown);
      return {box.x + x, box.y + y, box.width, box.height};
    }
    auto box = numbersIn(shown.attribute("viewBox").value());
    box.resize(4);
    return {x, y, element.attribute("width").as_double(box[2]), element.attribute("height").as_double(box[3])};
  }
  if (std::strcmp(element.name(), "rect") == 0)
    return {x, y, element.attribute("width").as_double(), element.attribute("height").as_double()};
  // The size of any other element is that of its visible shapes. Shapes outside the stage also count, but only within
  // this margin.
  constexpr double kMargin = 1000;
  base::Rect area{-kMargin, -kMargin, 960 + 2 * kMargin, 640 + 2 * kMargin};
  pugi::xml_document document;
  pugi::xml_node copy = document.append_copy(element);
  copy.remove_attribute("transform");  // it places the element, but isn't part of its own coordinates
  Handle handle = open(svgOf(drawing, copy, area));
  RsvgRectangle port{0, 0, area.width, area.height}, ink{}, logical{};
  if (!rsvg_handle_get_geometry_for_layer(handle.get(), nullptr, &port, &ink, &logical, nullptr)) return {};
  double left = std::floor(ink.x - kMargin), top = std::floor(ink.y - kMargin);
  area = {left, top, std::ceil(ink.x + ink.width - kMargin) - left, std::ceil(ink.y + ink.height - kMargin) - top};
  // These bounds ignore clipping. For example, they contain the hidden parts of stretched pictures. So the element is
  // also drawn. Shapes without a color become visible, since they reserve space.
  std::string svg = svgOf(drawing, copy, area);
  constexpr std::string_view kNoColor = "fill=\"none\"", kAnyColor = "fill=\"#000\"";
  for (std::size_t at = 0; (at = svg.find(kNoColor, at)) != svg.npos;) svg.replace(at, kNoColor.size(), kAnyColor);
  const VisibleBounds visible(draw(svg, area, 1));
  if (!visible.right) return {};
  return {
      left + visible.left, top + visible.top, double(visible.right - visible.left),
      double(visible.bottom - visible.top)};
}

}  // namespace pack
