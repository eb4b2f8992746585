#pragma once
// Finds the symbols of all sheets by their id. Sheets are all drawings except those of screens. If several symbols have
// the same id, only one of them is found.
#include "pack/art/Drawings.h"

namespace pack {

class Symbols {
 public:
  explicit Symbols(const Drawings& drawings);
  struct Symbol {
    const Drawings::Drawing* sheet;
    pugi::xml_node node;
    double width, height;
    base::Point origin;  // `data-origin`, else the middle of the lower edge
  };
  const Symbol* find(const std::string& id) const;
  const Symbol& at(const std::string& id) const;  // throws if there is none
  const std::map<std::string, Symbol>& all() const { return symbols_; }

  const Drawings& drawings;

 private:
  std::map<std::string, Symbol> symbols_;
};

base::Point pointOf(const char* text);
std::string textOf(pugi::xml_node node);
std::string contentOf(pugi::xml_node node);  // the text of its children
std::string transformed(const std::string& drawing, const base::Matrix& matrix);

}  // namespace pack
