#pragma once
// Loads all SVG drawings of the content, and draws single elements of them. An element is drawn with everything that it
// refers to, but without the shapes around it.
#include <memory>

#include "base/Geometry.h"
#include "pack/data/Texts.h"
#include "platform/data/Picture.h"

#include <pugixml.hpp>

namespace pack {

class Drawings {
 public:
  struct Drawing {
    fs::path file;
    pugi::xml_document document;
    std::map<std::string, pugi::xml_node> byId;
    pugi::xml_node root() const { return document.document_element(); }
  };

  explicit Drawings(Package& package);  // loads all SVG files in content/art and its subfolders
  const std::map<fs::path, std::unique_ptr<Drawing>>& all() const { return drawings_; }
  const Drawing* find(const fs::path& file) const;  // path within content/art, such as "screens/FormLogin.svg"

  // Returns the text of an SVG document that contains only this element and what it refers to. The text is also used in
  // cache keys for the drawn picture. `frame` is the visible area, in the element's own coordinates. With
  // `wholeSymbol`, a `<use>` is drawn in the original size of its symbol, not stretched.
  std::string svgOf(
      const Drawing& drawing, pugi::xml_node element, const base::Rect& frame, const std::string& language = "en",
      bool wholeSymbol = false) const;
  // Draws a document that `svgOf` has returned, with `density` pixels per unit. Threads may call it at the same time.
  platform::Picture draw(const std::string& svg, const base::Rect& frame, double density) const;

  // Returns the area of an element in its own coordinates: its `data-frame`, the box of a `<use>` or `<rect>`, or else
  // the bounds of its visible shapes.
  base::Rect frameOf(const Drawing& drawing, pugi::xml_node element) const;
  // Returns the element that a `<use>` refers to, and the drawing that contains it. Both are null if there is none, or
  // if the `<use>` shows a whole drawing.
  std::pair<const Drawing*, pugi::xml_node> target(const Drawing& from, pugi::xml_node use) const;
  // Whether the target of a reference exists. References are relative to the drawing `from`, such as "../ui.svg#board",
  // "#board" or "UIBattle.svg".
  bool has(const Drawing& from, const std::string& reference) const;
  int lineOf(const Drawing& drawing, pugi::xml_node node) const;
  const Texts& texts() const { return texts_; }

 private:
  class Copier;
  const Drawing* fileOf(const Drawing& from, const std::string& reference) const;
  Package& package_;
  Texts texts_;
  std::map<fs::path, std::unique_ptr<Drawing>> drawings_;
};

std::vector<double> numbersIn(const char* text);
base::Matrix transformOf(const char* text);  // parses an SVG `transform` attribute

}  // namespace pack
