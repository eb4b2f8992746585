#pragma once
// Every step of the compiler, one line each.
#include "pack/Package.h"
#include "pack/art/Checks.h"
#include "pack/art/Memory.h"
#include "pack/art/Screens.h"
#include "pack/data/Definitions.h"
#include "pack/data/Guides.h"
#include "pack/data/LayoutNumbers.h"
#include "pack/data/Licences.h"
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
// Each group begins when the one before it has found no mistake: it would only repeat that.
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
    {"layout-numbers", writeLayoutNumbers},  // reads what the screens wrote
    {"fonts", writeFonts},
    {"licences", writeLicences},
};
// These look at the finished package, when files of earlier runs are gone.
inline constexpr Step LastSteps[] = {
    {"references", checkReferences},
    {"art", checkArt},
    {"memory", checkMemory},
    {"markers", writeMarkers},
};
// clang-format on

}  // namespace pack
