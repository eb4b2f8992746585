#pragma once
// Loads a level before its battle. The battle itself reads the definitions of units and magics when it needs them.
#include "rules/battle/Battle.h"

namespace battle {

using LevelData = base::Ref<tables::XmlLanxSceneData>;

// Calls `done` once, with null if the level can't be loaded.
void loadLevel(const base::Life& life, int stage, int level, std::function<void(LevelData)> done);

// Loads all heroes that the game has, and gives them to the player.
void loadHeroes(const base::Life& life, std::function<void()> done);

// Loads the level, and takes all other options from the player's profile, such as research. If the level can't be
// loaded, `scene` of the result is null.
void readOptions(
    const base::Life& life, int stage, int level, Mode::Kind mode, const std::vector<int>& items,
    std::function<void(Battle::Options)> done);

}  // namespace battle
