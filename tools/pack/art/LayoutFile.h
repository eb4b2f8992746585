#pragma once
// Some forms are built from a layout file when the game runs. It is an XML tree, with a node for each picture, text and
// named group of the form's drawing.
#include "pack/art/Drawings.h"

namespace pack {

bool hasLayoutFile(const std::string& drawing);
std::string layoutXml(const Drawings& drawings, const Drawings::Drawing& drawing);

}  // namespace pack
