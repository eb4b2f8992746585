#include "rules/battle/Preparation.h"

#include <set>

#include "rules/lane/LanxManager.h"
#include "rules/profile/Codes.h"
#include "rules/profile/Progress.h"
#include "rules/tables/StageDataManager.h"

namespace battle {

using hazards::GemSceneAIManager;
using profile::MagicConst, profile::Player, profile::Progress, profile::Soldier;
using tables::DataLanx, tables::DataLanxMagic, tables::DataLanxScene, tables::DataLanxUnit;

namespace {

// Loads every unit and magic that a level refers to, then the bullets, magics and summoned units of these, and so on.
class DefinitionLoader : public base::Object {
 public:
  DefinitionLoader(const base::Life& life, std::function<void(LevelData)> done) : life_(life), done_(std::move(done)) {}

  void begin(int scene) {
    DataLanxScene::instance().getSingleData(life_, scene, [self = base::Ref<DefinitionLoader>(this)](auto* found) {
      self->scene_ = found;
      if (found) self->loadReferences(*found);
      self->requestEnded();
    });
  }

  void begin(const std::vector<tables::HeroDataLanx>& heroes) {
    for (const auto& hero : heroes) {
      unit(hero.modelType);
      magic(hero.magicID);
    }
    requestEnded();
  }

 private:
  void loadReferences(const tables::XmlLanxSceneData& scene) {
    // Definitions that a battle can need even if the level doesn't name them.
    constexpr std::pair<int, int> kUnits[] = {{1, Soldier::Last}, {10001, 10017}, {11005, 11005}, {11010, 11010},
                                              {11014, 11017},     {13012, 13012}, {13014, 13017}, {50001, 50002}};
    constexpr int kMagicLevels = 10;
    for (auto [first, last] : kUnits)
      for (int id = first; id <= last; ++id) unit(id);
    for (int family :
         {MagicConst::MAGIC_ID_ANTIBIOTIC, MagicConst::MAGIC_ID_GERMS_FREEZER,
          MagicConst::MAGIC_ID_COLORFUL_EXCHANGE_TIME_FREEZE, MagicConst::MAGIC_ID_STRIPE_EXCHANGE_BUFF})
      for (int level = 0; level <= kMagicLevels; ++level) magic(family + level);
    for (int id = MagicConst::MAGIC_ID_REBORN; id <= MagicConst::MAGIC_ID_TIME_FREEZE_INFINITE_HIGH; ++id) magic(id);
    for (int id : {MagicConst::MAGIC_ID_TIME_FREEZE_BOMB, MagicConst::MAGIC_ID_PVP_CELL_TRUMPET}) magic(id);

    for (const auto& wave : scene.waveArr)
      for (const auto& entry : wave->enemySchedules) unit(entry.type);
    for (const auto& flood : scene.randomTimeArr) units(flood.types);
    for (const auto& [element, hazard] : scene.hazards) {
      units(hazard.failureEnemies);
      unit(hazard.successSoldier);
    }
  }

  void loadReferences(const DataLanx& data) {
    unit(data.atkBulletType);
    magic(data.autoMagicID);
    magic(data.deadUseMagicID);
    for (const auto& own : data.autoMagicIDs) magic(own.id);
  }

  void units(const std::vector<tables::EnemyRandomType>& types) {
    for (const auto& type : types) unit(type.type);
  }
  void unit(int id) {
    read(DataLanxUnit::instance(), id, [this](const auto& unit) { loadReferences(*unit.dataLanx); });
  }
  void magic(int id) {
    read(DataLanxMagic::instance(), id, [this](const auto& magic) {
      unit(magic.magicData->summonID);
      loadReferences(*magic.magicData->data);
    });
  }

  template <class Table, class LoadReferences>
  void read(Table& table, int id, LoadReferences loadReferences) {
    if (id <= 0 || !requested_.insert({&table, id}).second) return;
    ++openRequests_;
    table.getSingleData(life_, id, [self = base::Ref<DefinitionLoader>(this), loadReferences](auto* found) {
      if (found) loadReferences(*found);
      self->requestEnded();
    });
  }

  void requestEnded() {
    if (--openRequests_) return;
    // A battle can't begin without the definitions of both bases.
    for (int base : {lane::LanxManager::SELF_BASE_MODEL_TYPE, lane::LanxManager::ENEMY_BASE_MODEL_TYPE})
      if (!DataLanxUnit::instance().hasKey(std::uint32_t(base))) scene_ = nullptr;
    std::exchange(done_, nullptr)(scene_);
  }

  base::Life life_;
  std::function<void(LevelData)> done_;
  LevelData scene_;
  std::set<std::pair<const void*, int>> requested_;
  int openRequests_ = 1;  // number of unfinished requests, plus one until `begin` has made them all
};

arena::Difficulty difficultyOf(int stage, int level) {
  if (GemSceneAIManager::judgeStagePVPModeByStageIndex(stage)) return arena::Difficulty::versus();
  if (GemSceneAIManager::judgeStageChallengeModeNewByStageIndex(stage)) return arena::Difficulty::challenge();
  auto* row = tables::StageDataManager::getStageLevelData(stage, level);
  bool easy = Player::curDifficultyMode() == Player::PLAYER_DIFFICULTY_MODE_BABY;
  return arena::Difficulty::campaign(easy, row ? row->difficultyRatio : 1);
}

}  // namespace

void loadLevel(const base::Life& life, int stage, int level, std::function<void(LevelData)> done) {
  base::make<DefinitionLoader>(life, std::move(done))->begin(tables::StageDataManager::getStageLevelID(stage, level));
}

void loadHeroes(const base::Life& life, std::function<void()> done) {
  tables::HeroTable::load(life, [=](std::vector<tables::HeroDataLanx> heroes) {
    lane::HeroPlacement::ownedHeroes = std::move(heroes);
    base::make<DefinitionLoader>(life, [done](LevelData) { done(); })->begin(lane::HeroPlacement::ownedHeroes);
  });
}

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
