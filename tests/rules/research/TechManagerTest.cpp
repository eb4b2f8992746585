/*
 * Checks how research levels from XML files turn into bonuses for a unit and for the player's
 * base. The test writes the lines and stores the player's levels before it loads the research,
 * then hands the result to a battle through its options and reads the final values of unit 1. The
 * scene's research is added and taken away again in the same battle.
 */
#include "rules/research/TechManager.h"

#include "Profile.h"
#include "engine/config/Config.h"
#include "platform/files/Request.h"
#include "rules/arena/Arena.h"
#include "rules/tables/DataTechLine.h"

using research::TechManager;
using tables::DataLanx;

namespace {

struct ResearchInBattle : ProfileTest {
  void SetUp() override {
    ProfileTest::SetUp();
    config::Config::RES_ROOT = "./";
    Player::open();
  }
  void TearDown() override {
    tables::DataTechLine::instance().dispose();
    ProfileTest::TearDown();
  }

  // Writes a research line with the levels 0 and 1. Level 1 strengthens soldiers and adds `hp` to the player's base.
  void writeResearchLine(int tech, const std::string& strengthens, const char* hp = "0") {
    std::string number = std::to_string(tech);
    put("xml/xmlfile/TechXml/techLine_" + number + ".xml",
        "<T type='" + number + "' maxLevel='2'><l level='0'/><l level='1' playerHpMaxStrengthen='" + hp +
            "'><SoldierStrengthenList>" + strengthens + "</SoldierStrengthenList></l></T>");
  }
  base::Ref<TechManager> load() {
    base::Ref<TechManager> loaded;
    TechManager::load(base::Scope::program(), [&](auto techs) { loaded = techs; });
    // Each round finishes background work and delivers its results. If the callback hasn't come
    // after four rounds, the result is null, which the caller has to check.
    for (int i = 0; i < 4; ++i) {
      platform::Request::finishBackgroundWork();
      platform::Request::deliver();
    }
    return loaded;
  }
};

}  // namespace

TEST_F(ResearchInBattle, AddsUpForEachKindOfUnit) {
  writeResearchLine(
      0, "<s soldierType='1' propType='0' value='2000'/><s soldierType='1' propType='1' isRatio='false' value='7'/>");
  writeResearchLine(
      1, "<s soldierType='1' propType='0' value='500'/><s soldierType='1' propType='5' value='9000'/>", "250");
  writeResearchLine(2, "<s soldierType='1' propType='0' value='5000'/>");
  writeResearchLine(20001, "<s soldierType='1' propType='0' value='1000'/>");
  // A line that can't be parsed must not spoil the others.
  put("xml/xmlfile/TechXml/techLine_3.xml", "<broken");
  put("xml/xmlfile/LanxUnitXml/Unit_1.xml", "<FightUnitObj ID='0' name='n' ImageType='1'/>");
  for (int tech : {0, 1, 3}) Progress::setTechLevel(tech, 1);
  Progress::setTechLevel(2, 7);  // a level that the line doesn't have

  auto techs = load();
  ASSERT_TRUE(techs);
  arena::Arena::Options options;
  options.techs = techs;
  auto battle = base::make<arena::Arena>(options);
  tables::XmlLanxUnitData* unit = battle->kind(1);
  ASSERT_TRUE(unit);
  unit->dataLanx->maxHp = 100;
  EXPECT_DOUBLE_EQ(unit->dataLanx->maxHp_final(), 125);
  EXPECT_EQ(unit->dataLanx->atkPhys_final(), 7);
  EXPECT_EQ(techs->playerMaxHpStrengthen(), 250);

  battle->techs->sceneAddEnemyTech({{20001, 1}, {0, 1}});  // line 0 counts twice, as the player has it as well
  battle->applyResearch();
  // 2500 + 1000 + 2000 = 5500, hence 155.
  EXPECT_DOUBLE_EQ(unit->dataLanx->maxHp_final(), 155);
  // An empty list replaces the scene's earlier research.
  battle->techs->sceneAddEnemyTech({});
  battle->applyResearch();
  EXPECT_DOUBLE_EQ(unit->dataLanx->maxHp_final(), 125);

  options.mode = arena::Mode::Online;
  // Online battles ignore the research, although the options still hold it.
  EXPECT_EQ(base::make<arena::Arena>(options)->kind(1)->dataLanx->atkPhys_final(), 0);
}
