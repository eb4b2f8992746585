#pragma once
// What can be downloaded. It lies in the package, too, at the path where a download would put it.
#include "pack/Package.h"

namespace pack {

std::string helpFolder(int language);       // "help/help_desktop_en/"
std::string promotionFolder(int language);  // "shop_promotion/promotion_en_desktop/"

// Each language has a marker that says which edition is installed.
void writeMarkers(Package& package);

// Writes every pack of a finished package as an archive with its marker, for a server to give out.
void servePacks(const fs::path& package, const fs::path& folder);

}  // namespace pack
