#pragma once
// Before a battle: the level is read, and every kind of unit and magic that can appear in it, so that later on all
// definitions answer inside the call.
#include "rules/battle/Battle.h"

namespace battle {

// Answers once, with none when the level can't be read.
using Scene = base::Ref<tables::XmlLanxSceneData>;
void loadLevel(const base::Life& life, int stage, int level, std::function<void(Scene)> done);

// All heroes there are become the player's.
void loadHeroes(const base::Life& life, std::function<void()> done);

// What a player goes into battle with, his research among it. Without a scene the level can't be read.
void readOptions(
    const base::Life& life, int stage, int level, Mode::Kind mode, const std::vector<int>& items,
    std::function<void(Battle::Options)> done);

}  // namespace battle
