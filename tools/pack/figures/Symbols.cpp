/*
 * Indexes the `symbol` elements of the drawings by id, with size and origin, and turns nodes back
 * into SVG text. The constructor builds the index once; `find` and `at` only read it. Nodes and
 * sheet pointers refer into `drawings`, which must therefore outlive the index.
 */
#include "pack/figures/Symbols.h"

#include <fmt/format.h>

#include <sstream>

#include "pack/ContentError.h"

namespace pack {

Symbols::Symbols(const Drawings& drawings) : drawings(drawings) {
  for (auto& [file, drawing] : drawings.all()) {
    if (file.parent_path() == "screens") continue;
    for (auto& [id, node] : drawing->byId) {
      if (std::string_view(node.name()) != "symbol") continue;
      auto box = numbersIn(node.attribute("viewBox").value());
      // Fills a missing or short `viewBox` with zeros, so that the accesses below stay in range.
      box.resize(4);
      pugi::xml_attribute origin = node.attribute("data-origin");
      // With the box "0 0 80 60" and no `data-origin`, the origin is (40, 60).
      symbols_.emplace(
          id,
          Symbol{
              drawing.get(), node, box[2], box[3], origin ? pointOf(origin.value()) : base::Point{box[2] / 2, box[3]}});
    }
  }
}

const Symbols::Symbol* Symbols::find(const std::string& id) const {
  auto found = symbols_.find(id);
  return found == symbols_.end() ? nullptr : &found->second;
}

const Symbols::Symbol& Symbols::at(const std::string& id) const {
  const Symbol* symbol = find(id);
  if (!symbol) throw ContentError(0, "there is no drawing " + id);
  return *symbol;
}

base::Point pointOf(const char* text) {
  auto values = numbersIn(text);
  values.resize(2);
  return {values[0], values[1]};
}

std::string textOf(pugi::xml_node node) {
  std::ostringstream out;
  node.print(out, "", pugi::format_raw);
  return out.str();
}

std::string contentOf(pugi::xml_node node) {
  std::string text;
  for (pugi::xml_node child : node.children()) text += textOf(child);
  return text;
}

// Rounding changes a factor by at most 0.00005, which moves a point at 1000 by 0.05.
std::string transformed(const std::string& drawing, const base::Matrix& m) {
  return fmt::format(
      "<g transform=\"matrix({:.4f} {:.4f} {:.4f} {:.4f} {:.4f} {:.4f})\">{}</g>", m.a, m.b, m.c, m.d, m.tx, m.ty,
      drawing);
}

}  // namespace pack
