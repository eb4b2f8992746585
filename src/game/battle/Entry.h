#pragma once
// From a stage and a level to the battle on the screen.
#include "game/battle/GemScene.h"

namespace battleview {

// Reads the level, loads its art and builds the scene. Answers once, with none when the level can't be read.
void buildBattle(
    const base::Life& life, int stage, int level, arena::Mode::Kind mode, std::function<void(battleui::Exit)> leave,
    std::function<void(base::Ref<GemScene>)> built);

}  // namespace battleview
