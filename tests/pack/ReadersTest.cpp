// Reads the project's packed tables with the code of the game.
#include <set>

#include "Sandbox.h"
#include "base/Log.h"
#include "engine/config/Config.h"
#include "engine/config/ConfigDynamic.h"
#include "pack/Steps.h"
#include "platform/files/Request.h"
#include "rules/tables/DataLanxMagic.h"
#include "rules/tables/DataLanxScene.h"
#include "rules/tables/DataTechLine.h"
#include "rules/tables/ExcelFileDataManager.h"
#include "rules/tables/ShopDataManager.h"
#include "rules/tables/StageDataManager.h"

using namespace tables;

namespace {

// Packs the content into a sandbox and lets the game's own loaders read it. The load methods call
// each other along the IDs in the definitions, so one scene leads to its techs, units and magics.
struct PackedContent : Sandbox {
  void SetUp() override {
    Sandbox::SetUp();
    config::Config::RES_ROOT = "./";
    config::ConfigDynamic::LANGUAGE_TYPE_PLATFORM_SUFFIX = "desktop";
    pack::Package package(std::filesystem::path(VELBROOK_ROOT) / "content", folder / "package", folder / "cache");
    pack::writeDefinitions(package);
    pack::writeSheets(package);
    // Starts after the packing, so `log` holds only what is logged from here on. The earlier
    // listener is kept and put back in `TearDown`, because this one refers to the fixture.
    listener_ = base::listenToLog([this](const std::string& line) { log += line + "\n"; });
  }
  void TearDown() override {
    base::listenToLog(listener_);
    Sandbox::TearDown();
  }
  // Files read in the background reach their callbacks here. A callback can request more files,
  // which then need another call.
  void deliverFiles() {
    platform::Request::finishBackgroundWork();
    platform::Request::deliver();
  }

  // Loads a definition, and then with `next` all others that it refers to. Each one is loaded once.
  template <class Definition, class Follow>
  void loadOnce(Definitions<Definition>& cache, std::set<int>& loadedIds, int id, Follow&& next) {
    // An ID of -1 refers to nothing. IDs are noted before their file arrives, which also ends
    // circles, such as a unit whose magic summons the same unit.
    if (id == -1 || !loadedIds.insert(id).second) return;
    cache.getSingleData(base::Scope::program(), id, [this, next](Definition* definition) {
      // A definition that can't be loaded arrives as null and is counted. The cast gives both
      // branches the type void.
      definition ? next(*definition) : void(++missing);
    });
  }
  void loadUnit(int id) {
    loadOnce(DataLanxUnit::instance(), units, id, [this](XmlLanxUnitData& unit) {
      // Bullets are units themselves and come from the same table.
      this->loadUnit(unit.dataLanx->atkBulletType);
      loadMagic(unit.dataLanx->autoMagicID);
      loadMagic(unit.dataLanx->deadUseMagicID);
    });
  }
  void loadMagic(int id) {
    loadOnce(DataLanxMagic::instance(), magics, id, [this](XmlLanxMagicData& magic) {
      loadUnit(magic.magicData->summonID);
    });
  }
  void loadTech(int type) {
    loadOnce(DataTechLine::instance(), techs, type, [this](XMLTechLineData& line) {
      for (auto& [level, info] : line.infos)
        for (auto& soldier : info.soldierStrengthenInfos) loadUnit(soldier.soldierType);
    });
  }
  void loadScene(int id) {
    loadOnce(DataLanxScene::instance(), scenes, id, [this](XmlLanxSceneData& scene) {
      for (auto& enemy : scene.enemyTechs) loadTech(enemy.type);
      for (auto& schedule : scene.randomTimeArr) loadEnemies(schedule.types);
      // Entries of waves are counted, not followed.
      for (auto& wave : scene.waveArr) waveEntries += wave->enemySchedules.size();
      for (auto& [element, hazard] : scene.hazards) loadEnemies(hazard.failureEnemies);
    });
  }
  void loadEnemies(const std::vector<EnemyRandomType>& types) {
    for (auto& one : types) loadUnit(one.type);
  }

  // Each table has a set of its own, so that a unit and a magic with the same ID don't hide each
  // other.
  std::set<int> scenes, units, magics, techs;
  std::size_t waveEntries = 0;
  int missing = 0;
  std::string log;

 private:
  std::function<void(const std::string&)> listener_;
};

}  // namespace

TEST_F(PackedContent, EveryLevelCanBeLoaded) {
  base::Join join(base::Scope::program(), "tables", [] {});
  ExcelFileDataManager::load(join);
  join.go();
  deliverFiles();
  // The stages are known only after the tables have been delivered.
  for (auto& [id, stage] : StageDataManager::STAGE_DATA_INFOS_DIC) loadScene(id);
  // Has to be checked before the next loop, which adds more scenes to the same set.
  EXPECT_EQ(scenes.size(), 75u);
  for (int other : {0, 800001, 900001, 900002, 900003, 900004, 900005, 900006, 900007, 900008, 1000001})
    loadScene(other);
  // Each round brings the definitions requested in the round before: scenes, then techs, units,
  // magics and the units they summon. Twelve rounds leave room for longer chains.
  for (int i = 0; i < 12; ++i) deliverFiles();
  // These lower bounds make the test fail if the references aren't followed. Otherwise, nothing
  // would be missing either.
  EXPECT_GT(units.size(), 40u);
  EXPECT_GT(techs.size(), 3u);
  EXPECT_GT(waveEntries, 100u);
  EXPECT_GT(ShopDataManager::GAME_ITEM_INFO_DETAILS.size(), 24u);
  EXPECT_EQ(missing, 0);
  EXPECT_EQ(log, "");
}
