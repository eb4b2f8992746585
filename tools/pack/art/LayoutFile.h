#pragma once
// The layout of a form that builds itself from its drawing: every picture, text and group is a child.
#include "pack/art/Drawings.h"

namespace pack {

bool isLayout(const std::string& drawing);
std::string layoutFile(const Drawings& drawings, const Drawings::Drawing& drawing);

}  // namespace pack
