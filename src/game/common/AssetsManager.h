#pragma once
// Loads, in groups, what the next screen will ask for, so that the screen itself is answered from memory. A
// group goes on when each of its parts has ended: what cannot be loaded is missing in the picture, and nobody
// waits for it.
#include <functional>

#include "base/Scope.h"

namespace common::AssetsManager {

using Done = std::function<void()>;

void preloadGameEssentialAssets(const base::Life& life, Done done);  // behind the splash
void preloadBattleAssets(const base::Life& life, Done done);         // every battle's, once the first menu stands
void preloadLevelPictures(int stageIndex);                           // while the player reads what the level wants
void preloadStageBattleAssets(const base::Life& life, int stageIndex, int levelIndex, Done done);

void preloadHudMenuSpineAnimationTexture(const base::Life& life, Done done);
void preloadStageSpineAnimationTexture(
    const base::Life& life, int stageIndex, int levelIndex,
    Done done);  // level -1: all three patients
void preloadFormBattleInfo(const base::Life& life, Done done);
void preloadHudSpecialRes(const base::Life& life, Done done);  // after a rise in versus play
// Give back what only the other kind of scene shows.
void disposeUnnecessaryResWhenEnterHud();
void disposeUnnecessaryResWhenEnterBattle();
void disposeShows();  // costumes, once the page that shows them all has closed

void preloadIconTechTexture(const base::Life& life, Done done);
void preloadIconShopTexture(const base::Life& life, Done done);
void preloadIconAchievementTexture(const base::Life& life, Done done);

}  // namespace common::AssetsManager
