#pragma once
// All drawings of the content, and any part of them as pixels: an element with what it refers to and nothing around it.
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

  explicit Drawings(Package& package);  // every SVG below content/art
  const std::map<fs::path, std::unique_ptr<Drawing>>& all() const { return drawings_; }
  const Drawing* find(const fs::path& file) const;  // "screens/FormLogin.svg", below the art folder

  // The small document that draws the element alone; its text is the key under which pixels are kept. `frame` is in
  // the element's own coordinates. With `wholeSymbol` a stretched use is drawn at its symbol's own size.
  std::string piece(
      const Drawing& drawing, pugi::xml_node element, const base::Rect& frame, const std::string& language = "en",
      bool wholeSymbol = false) const;
  // Pixels of such a document, `density` for each unit. May run on every processor at once.
  platform::Picture draw(const std::string& piece, const base::Rect& frame, double density) const;

  // What an element covers in its own coordinates: its `data-frame`, the box of a use, else what is drawn.
  base::Rect frameOf(const Drawing& drawing, pugi::xml_node element) const;
  // The element that a `<use>` shows, in whatever file.
  std::pair<const Drawing*, pugi::xml_node> target(const Drawing& from, pugi::xml_node use) const;
  // Whether there is what "../ui.svg#board", "#board" or "UIBattle.svg" refers to.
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
base::Matrix transformOf(const char* text);  // an SVG transform attribute

}  // namespace pack
