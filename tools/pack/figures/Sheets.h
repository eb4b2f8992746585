#pragma once
// The sheets of drawings, read once: symbols by their id, which no two sheets share.
#include <list>
#include <map>
#include <pugixml.hpp>
#include <string>

#include "base/Geometry.h"
#include "pack/Package.h"

namespace pack {

class Sheets {
 public:
  explicit Sheets(const fs::path& art);
  struct Symbol {
    fs::path sheet;
    pugi::xml_node node;
  };
  const Symbol* find(const std::string& id) const;
  pugi::xml_node element(const fs::path& sheet, const std::string& id) const;
  const std::map<std::string, Symbol>& all() const { return symbols_; }

 private:
  std::list<pugi::xml_document> documents_;
  std::map<std::string, Symbol> symbols_;
  std::map<std::pair<fs::path, std::string>, pugi::xml_node> elements_;
};

std::vector<double> numbersOf(std::string text);  // parted by blanks or commas
base::Point pointOf(const std::string& text);
std::string textOf(pugi::xml_node node);
std::string insideOf(pugi::xml_node node);  // its children

}  // namespace pack
