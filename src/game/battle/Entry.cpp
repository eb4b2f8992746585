/*
 * Runs preloading, the setup of the battle's drawing and the battle's preparation one after
 * another, each from the callback of the last, so the lambdas copy `life`, `leave` and `built` to
 * outlast this call.
 */
#include "game/battle/Entry.h"

#include "game/common/AssetsManager.h"

namespace battleview {

void buildBattle(
    const base::Life& life, int stage, int level, arena::Mode::Kind mode, std::function<void(battleui::Exit)> leave,
    std::function<void(base::Ref<GemScene>)> built) {
  common::AssetsManager::preloadStageBattleAssets(life, stage, level, [=] {
    resources::UIBattleResourceManager.initResource(life, [=] {
      battle::Battle::prepare(life, stage, level, mode, [=](const base::Ref<battle::Battle>& battle) {
        built(battle ? base::make<GemScene>(battle, leave) : nullptr);
      });
    });
  });
}

}  // namespace battleview
