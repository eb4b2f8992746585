#pragma once
// Every step of the compiler, one line each.
#include "pack/Package.h"
#include "pack/art/Screens.h"
#include "pack/figures/Figures.h"
#include "pack/sound/Sounds.h"

namespace pack {

inline constexpr Step Steps[] = {
    {"sounds", sound::writeSounds},
    {"screens", writeScreens},
    {"figures", writeFigures},
};

}  // namespace pack
