/*
 * Gathers what a battle needs through a chain of callbacks: the level first, then the player's
 * research, then the other options from the profile, from which a battle is built. A failed level
 * load travels down this chain as a null scene and ends as a null battle. The callbacks keep
 * copies of their arguments, so the references passed in needn't outlive the call.
 */
#include "rules/battle/Preparation.h"

#include "rules/lane/LanxManager.h"
#include "rules/profile/Progress.h"
#include "rules/tables/StageDataManager.h"

namespace battle {

using hazards::GemSceneAIManager;
using profile::Player, profile::Progress;

namespace {

// The order decides: versus is tested before challenge, and only the remaining stages look at the
// level's row and the player's mode. Without a row, the ratio is 1.
arena::Difficulty difficultyOf(int stage, int level) {
  if (GemSceneAIManager::judgeStagePVPModeByStageIndex(stage)) return arena::Difficulty::versus();
  if (GemSceneAIManager::judgeStageChallengeModeNewByStageIndex(stage)) return arena::Difficulty::challenge();
  auto* row = tables::StageDataManager::getStageLevelData(stage, level);
  bool easy = Player::curDifficultyMode() == Player::PLAYER_DIFFICULTY_MODE_BABY;
  return arena::Difficulty::campaign(easy, row ? row->difficultyRatio : 1);
}

}  // namespace

void loadLevel(const base::Life& life, int stage, int level, std::function<void(LevelData)> done) {
  int id = tables::StageDataManager::getStageLevelID(stage, level);
  tables::DataLanxScene::instance().getSingleData(life, id, [done = std::move(done)](LevelData scene) {
    // A battle can't begin without the definitions of both bases.
    for (int base : {lane::LanxManager::SELF_BASE_MODEL_TYPE, lane::LanxManager::ENEMY_BASE_MODEL_TYPE})
      if (!tables::readNow<tables::XmlLanxUnitData>(base)) scene = nullptr;
    done(scene);
  });
}

// Replaces the whole shared list before it calls `done`, so `done` can already use the new heroes.
void loadHeroes(const base::Life& life, std::function<void()> done) {
  tables::HeroTable::load(life, [done = std::move(done)](std::vector<tables::HeroDataLanx> heroes) {
    lane::HeroPlacement::ownedHeroes = std::move(heroes);
    done();
  });
}

// Leaves `scene` and `techs` for `readOptions` to fill in. `items` matter only in challenge mode,
// the one case that gets a run.
static Battle::Options optionsFromProfile(int stage, int level, Mode::Kind mode, const std::vector<int>& items) {
  Battle::Options options;
  options.mode = mode;
  options.seed = std::uint64_t(base::Random::main().next() * 1e15);
  options.stage = stage;
  options.level = level;
  options.difficulty = difficultyOf(stage, level);
  options.playerHp = Progress::maxHp();
  options.playerMana = Progress::maxMp();
  options.career = base::make<PlayerCareer>();
  if (mode == Mode::Challenge) options.run = challenge::ChallengeManager::ofPlayer(items);
  return options;
}

void readOptions(
    const base::Life& life, int stage, int level, Mode::Kind mode, const std::vector<int>& items,
    std::function<void(Battle::Options)> done) {
  loadLevel(life, stage, level, [=](LevelData scene) {
    // Default options have a null scene, which tells the caller about the failure. Research isn't
    // loaded in this case.
    if (!scene) return done({});
    research::TechManager::load(life, [=](base::Ref<research::TechManager> techs) {
      auto options = optionsFromProfile(stage, level, mode, items);
      options.scene = scene;
      options.techs = techs;
      done(std::move(options));
    });
  });
}

void Battle::prepare(
    const base::Life& life, int stage, int level, Mode::Kind mode, std::function<void(base::Ref<Battle>)> done,
    VersusHooks hooks, const std::vector<int>& items) {
  readOptions(life, stage, level, mode, items, [=](Options options) {
    if (!options.scene) return done(nullptr);
    options.hooks = hooks;
    done(base::make<Battle>(std::move(options)));
  });
}

}  // namespace battle
