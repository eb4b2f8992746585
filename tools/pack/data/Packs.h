#pragma once
// A pack is a part of the package that the game can also download. The package contains all packs, in the folders into
// which the game would download them.
#include "pack/Package.h"

namespace pack {

std::string helpFolder(int language);       // "help/help_desktop_en/"
std::string promotionFolder(int language);  // "shop_promotion/promotion_en_desktop/"

// Writes a marker for each language: a hash that tells the game which version is installed.
void writeMarkers(Package& package);

// Writes each pack of a finished package as a ZIP archive with its marker. A server can offer these files for download.
void writeDownloads(const fs::path& package, const fs::path& folder);

}  // namespace pack
