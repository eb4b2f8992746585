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

// As profile and tables have them; research comes from `TechManager::load`.
Battle::Options optionsFromProfile(
    Scene scene, int stage, int level, Mode::Kind mode, const std::vector<int>& items = {});

}  // namespace battle
