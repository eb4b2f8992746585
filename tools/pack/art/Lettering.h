#pragma once
// Puts the texts of a language into a drawing: chooses the typefaces, and wraps or shrinks each text to fit into its
// box.
#include <pugixml.hpp>

#include "pack/data/Texts.h"

namespace pack {

// Replaces all texts below `root` that have a key. If the language has no text for a key, the drawn text stays. Also
// removes elements that are only for other languages.
void fillTexts(pugi::xml_node root, const Texts& texts, const std::string& language);

// Returns how many letters the text of `node` has, and how many of them fit into its box if the font size can't be
// below `smallest`.
std::pair<std::size_t, std::size_t> countLetters(
    pugi::xml_node node, const Texts& texts, const std::string& language, double smallest);

}  // namespace pack
