#pragma once
// Sets the texts of a drawing: in the typefaces of a language, wrapped into their boxes, or shrunk to their width.
#include <pugixml.hpp>

#include "pack/data/Texts.h"

namespace pack {

// Below `root`. A text that is missing stays as drawn.
void letter(pugi::xml_node root, const Texts& texts, const std::string& language);

// How many letters of its text a text's place has room for, if they shall not get smaller than this.
std::size_t roomOf(pugi::xml_node node, const Texts& texts, const std::string& language, double smallest);

}  // namespace pack
