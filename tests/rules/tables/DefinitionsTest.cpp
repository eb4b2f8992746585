/*
 * Writes small XML definitions into a sandbox folder, loads them through the caches of units,
 * scenes, magic and tech lines, and compares the resulting objects with expected values. A test
 * first puts its files in place with `define`, then calls `get`, which starts the load and drives
 * the request queue until the callback has answered. Log lines are collected along the way, both
 * to explain failed checks and to prove why a definition was refused. The caches are singletons
 * that outlive a test, so they are emptied when each test ends.
 */
#include "Sandbox.h"
#include "base/Log.h"
#include "engine/config/Config.h"
#include "platform/files/Request.h"
#include "rules/tables/DataLanxMagic.h"
#include "rules/tables/DataLanxScene.h"
#include "rules/tables/DataTechLine.h"

using namespace tables;

namespace {

struct DefinitionFiles : Sandbox {
  void SetUp() override {
    Sandbox::SetUp();
    config::Config::RES_ROOT = "./";
    // The returned listener is kept and registered again in `TearDown`. The lambda holds `this`,
    // so it must not stay registered once the fixture is gone.
    listener_ = base::listenToLog([this](const std::string& line) { log += line + "\n"; });
  }
  void TearDown() override {
    base::listenToLog(listener_);
    // Without this, a later test could be given a definition that an earlier one loaded under the
    // same ID, instead of reading its own file.
    DataLanxUnit::instance().recycle();
    DataLanxScene::instance().recycle();
    DataLanxMagic::instance().recycle();
    DataTechLine::instance().recycle();
    Sandbox::TearDown();
  }

  // `file` is the path below `xml/xmlfile` without the extension. The three bytes in front are the
  // UTF-8 byte order mark, so each load also proves that the parser accepts one.
  void define(const std::string& file, const std::string& xml) {
    put("xml/xmlfile/" + file + ".xml", "\xEF\xBB\xBF" + xml);
  }
  // The `ID` attribute is 0 whatever `id` is. The scene test still expects `UnitData->ID` to be 2,
  // so a unit's identity must not depend on that attribute.
  void defineUnit(int id) {
    std::string number = std::to_string(id);
    define("LanxUnitXml/Unit_" + number, "<FightUnitObj ID='0' name='n' ImageType='" + number + "'/>");
  }

  // Loads a definition. The callback must be called exactly once.
  template <class Definition>
  base::Ref<Definition> get(Definitions<Definition>& cache, int id) {
    // The callback writes to these locals by reference, so it has to run before `get` returns.
    // `found` is a `Ref` and keeps the definition alive for the caller.
    int answers = 0;
    base::Ref<Definition> found;
    cache.getSingleData(base::Scope::program(), id, [&](Definition* definition) {
      ++answers;
      found = definition;
    });
    // One answer can lead to further requests: a scene needs its waves, and the waves need their
    // units. The fixed number of rounds also ends the wait if no answer comes, and then the count
    // below is 0 and the check fails.
    for (int i = 0; i < 8; ++i) {
      platform::Request::finishBackgroundWork();
      platform::Request::deliver();
    }
    EXPECT_EQ(answers, 1);
    return found;
  }

  std::string log;

 private:
  std::function<void(const std::string&)> listener_;
};

}  // namespace

TEST_F(DefinitionFiles, UnitsAreReadByTheOrderOfAttributes) {
  define(
      "LanxUnitXml/Unit_7",
      "<FightUnitObj isAtkDapBack='true' name='zoe' number='00007' ImageIndex='3' Race='0' path='' x='18' "
      "y='-30.5' speed='26.5' "
      "AtkInterval='1300.9' AtkDelay='320' AttackRate='2' DefenceRate='none' HpRate='1'>"
      "<CollisionItemList><a type='0' shape='0' x='-17' y='-60' width='34' height='60' radius='0'/>"
      "<a type='1' shape='1' x='1' y='2' width='3' height='4' radius='5'/><a type='2' shape='0'/><a "
      "type='0' shape='2'/></CollisionItemList>"
      "<BuffList><b effectType='1' type='2' id='3' bad='TRUE' effect='0.5' "
      "durationTime='600'/></BuffList></FightUnitObj>");
  auto unit = get(DataLanxUnit::instance(), 7);
  ASSERT_TRUE(unit) << log;
  DataLanx& data = *unit->dataLanx;
  EXPECT_EQ(unit->Name, "zoe");
  EXPECT_EQ(unit->MoveSpeed, 26.5);
  EXPECT_EQ(data.type, 7);
  EXPECT_EQ(data.atkEmitterPoint(), (base::Point{18, -30.5}));
  // The fraction is cut off, not rounded: 1300.9 becomes 1300.
  EXPECT_EQ(data.atkFreq, 1300);
  // Text that isn't a number, here 'none', counts as 0.
  EXPECT_EQ(data.defFactor, 0);
  EXPECT_EQ(data.atkRangeSize, 0);   // 0 if the attribute is missing, not the default of 4
  EXPECT_TRUE(data.isAtkKnockBack);  // one of the few attributes that are found by name
  EXPECT_EQ(data.autoMagicIDs.size(), 1u);
  // Of the four collision items, type 0 ends up in `collisionAtk` and type 1 in `collisionDef`.
  // The one with type 2 and the one with shape 2 appear in neither list.
  ASSERT_EQ(unit->collisionAtk.items().size(), 1u);
  ASSERT_EQ(unit->collisionDef.items().size(), 1u);
  // The item has shape 1, so its extent comes from the radius of 5 and not from its width of 3.
  EXPECT_EQ(unit->collisionDef.items()[0].rect.width, 5);
  ASSERT_EQ(data.atkBuffs.size(), 1u);
  EXPECT_FALSE(data.atkBuffs[0].isDebuff);
  EXPECT_EQ(data.atkBuffs[0].probability, 0);
}

TEST_F(DefinitionFiles, ScenesAreLoadedWithWavesAndUnits) {
  define(
      "LanxSceneXML/LanxScene_10002",
      "<LanxSceneXML a='10002' b='second' enemyHP='4100' isOpenSun='1' stopCreateZombie='true'>"
      "<OpeningObj row='2' col='4' type='3' subType='1'/><EnemyTechList><t type='20001' level='3'/></EnemyTechList>"
      "<WaveObjList><w id='0' name='' type='0' appearTime='500.5' tipsType='-1' wave_id='31'/>"
      "<w id='1' name='' type='0' appearTime='0' tipsType='-1' wave_id='30'/></WaveObjList>"
      "<RandomTimeObjList><r id='0' upperTime='6000' lowerTime='9000' upperRow='0' lowerRow='1' col='2' "
      "interval='8000'"
      " flagUpper='-1' flagFloor='5'><t type='1' name='x' ratio='4'/></r></RandomTimeObjList>"
      "<BackBoardObj start='2' round='3' backHP='7'><DeBuffrList/><MonsterList><m monsterType='1' "
      "monsterRatio='2'/></MonsterList></BackBoardObj>"
      "<BackBoardObj start='9'/><MirageObj count='4' numMax='5' damage='6'/>"
      "<ObsessionObj time='8'><l><c type='combos'/><c type='4'/></l></ObsessionObj></LanxSceneXML>");
  define("LanxWaveXml/Wave_30", "<WaveXML ID='30'/>");
  // The source ID comes last, so that each entry can append its own unit and, if needed, more
  // attributes.
  std::string entry = " type='5' time='900' row='0' col='40' appearType='2' hp='1' a='1' b='1' c='1' d='1' sourceID=";
  define(
      "LanxWaveXml/Wave_31", "<WaveXML ID='31' Name='w'><e id='0'" + entry + "'2'/><e id='1'" + entry +
                                 "'99'/><e id='2'" + entry +
                                 "'1' level='1' deadType='-1' flagEffectID='6'/></WaveXML>");
  // Unit 99 is left undefined on purpose, because the second entry of wave 31 refers to it.
  defineUnit(1);
  defineUnit(2);

  auto scene = get(DataLanxScene::instance(), 10002);
  ASSERT_TRUE(scene) << log;
  EXPECT_EQ(scene->Name, "second");
  EXPECT_EQ(scene->enemyBaseHP, 4100);
  EXPECT_EQ(scene->sceneAIType, 0);
  EXPECT_FALSE(scene->isOpenSun);
  EXPECT_TRUE(scene->noTroops);
  EXPECT_EQ(scene->enemyTechs.at(0).level, 3);
  EXPECT_EQ(scene->opening.at(0).subType, 1);
  EXPECT_EQ(scene->randomTimeArr.at(0).flagFloor, 5);
  EXPECT_EQ(scene->randomTimeArr[0].types.at(0).ratio, 4);
  EXPECT_EQ(scene->winRequirementData.time, 0);

  // Wave 31 appears at 500.5 and wave 30 at 0, so sorting by time or by ID would swap them.
  ASSERT_EQ(scene->waveArr.size(), 2u);  // in the same order as in the scene's file
  EXPECT_EQ(scene->waveArr[0]->AppearTime, 500.5);
  EXPECT_EQ(scene->waveArr[1]->ID, 30);
  auto& entries = scene->waveArr[0]->enemySchedules;
  ASSERT_EQ(entries.size(), 2u);  // the entry whose unit doesn't exist is left out and logged
  EXPECT_NE(log.find("wave 31: failed: unit 99"), log.npos) << log;
  EXPECT_EQ(entries[0].UnitData->ID, 2);
  EXPECT_EQ(entries[0].specialFlag, 0);
  EXPECT_EQ(entries[1].specialFlag, 6);

  // The file has four such elements but `BackBoardObj` occurs twice. The first one counts: `start`
  // is 2 below, not 9.
  ASSERT_EQ(scene->hazards.size(), 3u);
  auto &board = scene->hazards["BackBoardObj"], &mirage = scene->hazards["MirageObj"],
       &obsession = scene->hazards["ObsessionObj"];
  EXPECT_EQ(board.start, 2);
  EXPECT_EQ(board.round, 3);
  EXPECT_EQ(board.failureEnemies.at(0).flagLower, 0);
  // One sum checks three fields: 4 + 5 + 6 = 15.
  EXPECT_EQ(mirage.count + mirage.numMax + mirage.failureDamage, 15);
  // The types stay text, even where they look like numbers.
  EXPECT_EQ(obsession.compelTypes, (std::vector<std::string>{"combos", "4"}));
  EXPECT_TRUE(obsession.failureEnemies.empty());
}

TEST_F(DefinitionFiles, DamagedFilesAreLoggedAndFailToLoad) {
  // The elements are never closed, so the parser itself has to report the line.
  define("LanxSceneXML/LanxScene_2", "<LanxSceneXML ID='2'><WaveObjList>");
  define("LanxSceneXML/LanxScene_3", "<LanxSceneXML ID='4'/>");
  // No attribute is called `wave_id` here; 77 is found because it is the sixth one, as in the
  // scene above. A missing wave makes the whole scene fail, whereas a missing unit only costs its
  // own entry.
  define(
      "LanxSceneXML/LanxScene_5",
      "<LanxSceneXML ID='5'><WaveObjList><w a='' b='' c='' d='0' e='' f='77'/></WaveObjList></LanxSceneXML>");
  const std::pair<int, const char*> cases[] = {
      {1, "LanxScene_1.xml: no such file"},
      {2, "LanxScene_2.xml: line 1"},
      {3, "LanxScene_3.xml: wrong ID 4 in the file"},
      {5, "scene 5: failed: wave 77"}};
  // The log keeps growing over the cases. Each message names its own ID, so an earlier case can't
  // satisfy a later check. `get` also proves that a failed load still answers once, with null.
  for (auto& [id, message] : cases) {
    EXPECT_FALSE(get(DataLanxScene::instance(), id));
    EXPECT_NE(log.find(message), log.npos) << log;
  }
  define("LanxSceneXML/LanxScene_1", "<LanxSceneXML ID='1'/>");
  EXPECT_TRUE(get(DataLanxScene::instance(), 1));  // loaded again, since failures aren't cached
}

TEST_F(DefinitionFiles, MagicAndResearchAreRead) {
  define(
      "MagicXml/Magic_853",
      "<MagicObj ID='853' Name='m' EffectType='1' ResIndex='4' a='0' b='2' IsNoMansLandValid='False' "
      "c='5' EffectiveCounts='-1' d='600' "
      "e='0' f='0' SummonId='9'><DataLanx AtkInterval='70' AttackMagic='80'><b a='0' b='4' c='1' "
      "isDebuff='FALSE' e='0.5' d='1'/></DataLanx>"
      "<DataLanx AtkInterval='1'/></MagicObj>");
  auto magic = get(DataLanxMagic::instance(), 853);
  ASSERT_TRUE(magic) << log;
  // The value 'False' with a capital letter doesn't count as false here, nor does 'FALSE' for the
  // buff below.
  EXPECT_TRUE(magic->magicData->isNoMansLandValid);
  EXPECT_EQ(magic->magicData->summonID, 9);
  // The file has two `DataLanx` elements, and the interval of 70 shows that the first is used. The
  // effective counts and the duration are taken over from the attributes of the `MagicObj` around
  // it.
  DataLanx& area = *magic->magicData->data;
  EXPECT_EQ(area.atkFreq, 70);
  EXPECT_EQ(area.effectiveCounts, -1);
  EXPECT_EQ(area.durationTime, 600);
  EXPECT_EQ(area.atkMagic_final(), 80);
  EXPECT_EQ(area.atkPhys_final(), 0);
  EXPECT_TRUE(area.atkBuffs.at(0).isDebuff);
  // Neither this buff nor the unit's buff above names a probability. Magic then gets 10000, while
  // a unit gets 0.
  EXPECT_EQ(area.atkBuffs[0].probability, 10000);

  // Level 2 is listed twice. The later element replaces the earlier one, which leaves two levels
  // and a price of 7 instead of 6.
  define(
      "TechXml/techLine_3",
      "<T maxLevel='2' type='3'><l level='0' gold_required='5'/><l level='2' gold_required='6'/>"
      "<l level='2' gold_required='7'><SoldierStrengthenList><s soldierType='1' value='2000'/><s "
      "isRatio='false'/></SoldierStrengthenList>"
      "<OpenSoldierList><o type='8'/></OpenSoldierList></l></T>");
  auto line = get(DataTechLine::instance(), 3);
  ASSERT_TRUE(line) << log;
  EXPECT_EQ(line->infos.size(), 2u);
  const TechInfoDetail& level = line->infos.at(2);
  EXPECT_EQ(level.gold_required, 7);
  EXPECT_TRUE(level.soldierStrengthenInfos.at(0).isRatio);
  EXPECT_FALSE(level.soldierStrengthenInfos.at(1).isRatio);
  EXPECT_EQ(level.soldierStrengthenInfos[1].id, 1);
  EXPECT_EQ(level.open_soldiers, std::vector{8});
  constexpr int kNone = -1;  // level 1 is missing, and level 2 is beyond the highest one
  // `priceAfter(n)` asks for the price of level n + 1, so -1 gives the 5 of level 0.
  EXPECT_EQ(
      (std::vector{line->priceAfter(-1), line->priceAfter(0), line->priceAfter(1)}), (std::vector{5, kNone, kNone}));
}
