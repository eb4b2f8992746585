#pragma once
// The symbols of all sheets by their id, which no two of them share.
#include "pack/art/Drawings.h"

namespace pack {

class Sheets {
 public:
  explicit Sheets(const Drawings& drawings);
  struct Symbol {
    const Drawings::Drawing* sheet;
    pugi::xml_node node;
    double width, height;
    base::Point origin;  // `data-origin`, else the middle of the lower edge
  };
  const Symbol* find(const std::string& id) const;
  const Symbol& at(const std::string& id) const;  // throws when there is none
  const std::map<std::string, Symbol>& all() const { return symbols_; }

  const Drawings& drawings;

 private:
  std::map<std::string, Symbol> symbols_;
};

base::Point pointOf(const char* text);
std::string textOf(pugi::xml_node node);
std::string insideOf(pugi::xml_node node);  // its children
std::string placed(const std::string& drawing, const base::Matrix& matrix);

}  // namespace pack
