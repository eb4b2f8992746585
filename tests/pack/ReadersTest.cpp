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

struct OwnContent : Sandbox {
  void SetUp() override {
    Sandbox::SetUp();
    config::Config::RES_ROOT = "./";
    config::ConfigDynamic::LANGUAGE_TYPE_PLATFORM_SUFFIX = "desktop";
    pack::Package package(std::filesystem::path(VELBROOK_ROOT) / "content", folder / "package", folder / "cache");
    pack::writeDefinitions(package);
    pack::writeSheets(package);
    listener_ = base::listenToLog([this](const std::string& line) { log += line + "\n"; });
  }
  void TearDown() override {
    base::listenToLog(listener_);
    Sandbox::TearDown();
  }
  void turn() {
    platform::Request::finishFiles();
    platform::Request::deliver();
  }

  // Loads a definition, and then with `next` all others that it refers to. Each one is loaded once.
  template <class Definition, class Follow>
  void follow(Definitions<Definition>& cache, std::set<int>& met, int id, Follow&& next) {
    if (id == -1 || !met.insert(id).second) return;
    cache.getSingleData(base::Scope::program(), id, [this, next](Definition* definition) {
      definition ? next(*definition) : void(++missing);
    });
  }
  void unit(int id) {
    follow(DataLanxUnit::instance(), units, id, [this](XmlLanxUnitData& unit) {
      this->unit(unit.dataLanx->atkBulletType);
      magic(unit.dataLanx->autoMagicID);
      magic(unit.dataLanx->deadUseMagicID);
    });
  }
  void magic(int id) {
    follow(DataLanxMagic::instance(), magics, id, [this](XmlLanxMagicData& magic) { unit(magic.magicData->summonID); });
  }
  void tech(int type) {
    follow(DataTechLine::instance(), techs, type, [this](XMLTechLineData& line) {
      for (auto& [level, info] : line.infos)
        for (auto& soldier : info.soldierStrengthenInfos) unit(soldier.soldierType);
    });
  }
  void scene(int id) {
    follow(DataLanxScene::instance(), scenes, id, [this](XmlLanxSceneData& scene) {
      for (auto& enemy : scene.enemyTechs) tech(enemy.type);
      for (auto& schedule : scene.randomTimeArr) monsters(schedule.types);
      for (auto& wave : scene.waveArr) entries += wave->enemySchedules.size();
      for (auto& [element, hazard] : scene.hazards) monsters(hazard.failureEnemies);
    });
  }
  void monsters(const std::vector<EnemyRandomType>& types) {
    for (auto& one : types) unit(one.type);
  }

  std::set<int> scenes, units, magics, techs;
  std::size_t entries = 0;
  int missing = 0;
  std::string log;

 private:
  std::function<void(const std::string&)> listener_;
};

}  // namespace

TEST_F(OwnContent, EveryLevelResolves) {
  base::Join join(base::Scope::program(), "tables", [] {});
  ExcelFileDataManager::load(join);
  join.go();
  turn();
  for (auto& [id, stage] : StageDataManager::STAGE_DATA_INFOS_DIC) scene(id);
  EXPECT_EQ(scenes.size(), 75u);
  for (int other : {0, 800001, 900001, 900002, 900003, 900004, 900005, 900006, 900007, 900008, 1000001}) scene(other);
  for (int i = 0; i < 12; ++i) turn();
  EXPECT_GT(units.size(), 40u);
  EXPECT_GT(techs.size(), 3u);
  EXPECT_GT(entries, 100u);
  EXPECT_GT(ShopDataManager::GAME_ITEM_INFO_DETAILS.size(), 24u);
  EXPECT_EQ(missing, 0);
  EXPECT_EQ(log, "");
}
