#include "pack/data/Licenses.h"

#include <fmt/format.h>

namespace pack {

void writeLicenses(Package& package) {
  constexpr const char* kPackages[] = {
      "fonts-dosis",
      "fonts-cherrybomb",
      "fonts-noto-cjk",
      "fonts-nanum",
      "musescore-general-soundfont-small",  // the instruments
      "nlohmann-json3-dev"};                // compiled into the game
  for (const char* name : kPackages) {
    const std::string notice = readText(fs::path("/usr/share/doc") / name / "copyright");
    if (notice.empty())
      package.printWarning(fmt::format("the license notice of {} is missing: don't distribute this package", name));
    else
      package.write(fmt::format("licences/{}.txt", name), notice);
  }
}

}  // namespace pack
