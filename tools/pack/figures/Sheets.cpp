/*
 * Loads the SVG files of a folder and indexes their nodes, so that lookups don't search the
 * documents again. The constructor fills both indexes. `find` then looks for a symbol's id across
 * all files, `element` for an id within one file.
 */
#include "pack/figures/Sheets.h"

#include <algorithm>
#include <sstream>

namespace pack {

std::vector<double> numbersOf(std::string text) {
  std::replace(text.begin(), text.end(), ',', ' ');
  std::istringstream in(text);
  std::vector<double> result;
  // Stops at the first text that isn't a number: "1,2 z 3" gives 1 and 2.
  for (double value; in >> value;) result.push_back(value);
  return result;
}

base::Point pointOf(const std::string& text) {
  auto values = numbersOf(text);
  return values.size() == 2 ? base::Point{values[0], values[1]} : base::Point{};
}

std::string textOf(pugi::xml_node node) {
  std::ostringstream out;
  node.print(out, "", pugi::format_raw);
  return out.str();
}

std::string insideOf(pugi::xml_node node) {
  std::string text;
  for (pugi::xml_node child : node.children()) text += textOf(child);
  return text;
}

Sheets::Sheets(const fs::path& art) {
  std::vector<fs::path> files{art / "movie/movie.svg"};
  for (auto& entry : fs::directory_iterator(art))
    if (entry.path().extension() == ".svg") files.push_back(entry.path());
  // The directory's order is unspecified, and `emplace` keeps the first entry. Sorting thus
  // settles which file wins if two share a symbol's id.
  std::sort(files.begin(), files.end());
  for (const fs::path& file : files) {
    // Nodes are only handles into their document, so it must stay in `documents_` while they are
    // used.
    auto& document = documents_.emplace_back();
    if (!document.load_file(file.c_str(), pugi::parse_default | pugi::parse_ws_pcdata_single)) continue;
    for (auto found : document.select_nodes("//*[@id]"))
      elements_.emplace(std::pair(file, found.node().attribute("id").value()), found.node());
    for (auto found : document.select_nodes("//symbol"))
      symbols_.emplace(found.node().attribute("id").value(), Symbol{file, found.node()});
  }
}

const Sheets::Symbol* Sheets::find(const std::string& id) const {
  auto found = symbols_.find(id);
  return found == symbols_.end() ? nullptr : &found->second;
}

pugi::xml_node Sheets::element(const fs::path& sheet, const std::string& id) const {
  auto found = elements_.find({sheet, id});
  return found == elements_.end() ? pugi::xml_node() : found->second;
}

}  // namespace pack
