#pragma once
// Finds names and numbers in the content that lead nowhere, before players notice.
#include <algorithm>

#include "engine/resources/AssetTable.h"
#include "pack/Package.h"

namespace pack {

// Whether the game has an image or an animation with this number.
inline bool hasArt(const resources::AssetTable& table, int key) {
  return std::ranges::count(table.keys(), std::uint32_t(key)) > 0;
}

// Reports texts that the packer doesn't know yet, table cells that refer to missing icons, pictures or help pages, and
// numbered pictures that screens need but the package lacks.
void checkReferences(Package& package);

}  // namespace pack
