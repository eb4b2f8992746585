#pragma once
// The list of all steps of the packer.
#include "pack/Package.h"
#include "pack/art/Checks.h"
#include "pack/art/Memory.h"
#include "pack/art/Screens.h"
#include "pack/data/Definitions.h"
#include "pack/data/Guides.h"
#include "pack/data/LayoutNumbers.h"
#include "pack/data/Licenses.h"
#include "pack/data/Packs.h"
#include "pack/data/References.h"
#include "pack/data/Settings.h"
#include "pack/data/Sheets.h"
#include "pack/figures/Figures.h"
#include "pack/fonts/Fonts.h"
#include "pack/sound/Sounds.h"

namespace pack {

inline constexpr Step Sounds{"sounds", sound::writeSounds};
// clang-format off
// The three groups run one after another. If a group finds errors, the next ones don't run, since they would only
// report consequences of the same errors.
inline constexpr Step FirstSteps[] = {
    {"definitions", writeDefinitions},
    {"sheets", writeSheets},
    {"settings", writeSettings},
    {"letters", checkLetters},
};
inline constexpr Step Steps[] = {
    {"guides", writeGuides},
    {"screens", writeScreens},
    {"figures", writeFigures},
    {"layout-numbers", writeLayoutNumbers},  // reads files that the step "screens" has written
    {"fonts", writeFonts},
    {"licences", writeLicenses},
};
// These steps need the complete package: they check it, and add a checksum for each language. If all steps run,
// `Package::removeOutdatedFiles` has deleted outdated files before.
inline constexpr Step LastSteps[] = {
    {"references", checkReferences},
    {"art", checkArt},
    {"memory", checkMemory},
    {"markers", writeMarkers},
};
// clang-format on

}  // namespace pack
