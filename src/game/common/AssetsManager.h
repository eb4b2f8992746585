#pragma once
// Loads the images for the next screen in advance, so that the screen finds them in memory. `done` is called when all
// loads have ended, even if some have failed. An image that can't be loaded is then missing on the screen.
#include <functional>

#include "base/Scope.h"

namespace common::AssetsManager {

using Done = std::function<void()>;

void preloadGameEssentialAssets(const base::Life& life, Done done);  // for the menu
void preloadBattleAssets(const base::Life& life, Done done);  // used by all battles; loaded once the menu is open
void preloadLevelPictures(int stageIndex);                    // while the player reads the description of a level
void preloadStageBattleAssets(const base::Life& life, int stageIndex, int levelIndex, Done done);

void preloadHudMenuSpineAnimationTexture(const base::Life& life, Done done);
// Loads the patient of the level; for level -1, all three patients of the stage.
void preloadStageSpineAnimationTexture(const base::Life& life, int stageIndex, int levelIndex, Done done);
void preloadFormBattleInfo(const base::Life& life, Done done);
void preloadHudSpecialRes(const base::Life& life, Done done);  // for the effect of a new level in versus play
// Free the images of the previous kind of scene.
void disposeUnnecessaryResWhenEnterHud();
void disposeUnnecessaryResWhenEnterBattle();
void disposeShows();  // frees the images of all costumes

void preloadIconTechTexture(const base::Life& life, Done done);
void preloadIconShopTexture(const base::Life& life, Done done);
void preloadIconVSTexture(const base::Life& life, Done done);
void preloadIconAchievementTexture(const base::Life& life, Done done);

}  // namespace common::AssetsManager
