#include "pack/figures/Sheets.h"

#include <algorithm>

namespace pack {

Sheets::Sheets(const fs::path& art) {
  std::vector<fs::path> files{art / "movie/movie.svg"};
  for (auto& entry : fs::directory_iterator(art))
    if (entry.path().extension() == ".svg") files.push_back(entry.path());
  std::sort(files.begin(), files.end());
  for (const fs::path& file : files) {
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
