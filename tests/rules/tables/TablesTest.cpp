/*
 * Feeds small tables to the managers for shop, stages, items, ranks, achievements, daily tasks,
 * promotions and mail, and checks what their queries return. Some tests hand rows directly to a
 * manager's read function, while others write sheets to files and load them through
 * `ExcelFileDataManager`, which also covers decoding and delivery. The managers keep their rows in
 * static state, so a test has to read its rows before it queries them, and the fixture recycles
 * the managers afterwards.
 */
#include "Sandbox.h"
#include "engine/config/Config.h"
#include "engine/config/ConfigDynamic.h"
#include "engine/core/GameKey.h"
#include "engine/core/TimeUtil.h"
#include "engine/core/XXTEA.h"
#include "engine/texts/LanguageManager.h"
#include "platform/data/Archive.h"
#include "platform/files/Request.h"
#include "rules/tables/AchievementDataManager.h"
#include "rules/tables/ChallengeLevelDataManager.h"
#include "rules/tables/DailyAwardsDataManager.h"
#include "rules/tables/ExcelFileDataManager.h"
#include "rules/tables/ItemPropertyManager.h"
#include "rules/tables/MailAdjunctDataManager.h"
#include "rules/tables/PVPLevelDataManager.h"
#include "rules/tables/PromotionDataManager.h"
#include "rules/tables/ShopDataManager.h"
#include "rules/tables/SignInAwardDataManager.h"
#include "rules/tables/StageDataManager.h"
#include "rules/tables/TechExcelDataManager.h"

using namespace tables;

namespace {

// Builds a spreadsheet with a title row in front. Readers don't count that row, so the first
// element of `rows` becomes row 0. Cell text isn't escaped, so it must not contain characters such
// as `<` or `&`.
std::string sheet(const Rows& rows) {
  std::string xml = "<Workbook xmlns='urn:s'><Table><Row><Cell><Data>title</Data></Cell></Row>";
  for (auto& row : rows) {
    xml += "<Row>";
    for (auto& cell : row) xml += "<Cell><Data>" + cell + "</Data></Cell>";
    xml += "</Row>";
  }
  return xml + "</Table></Workbook>";
}

// Turns the items into standard pairs, which can be compared with a literal list and printed when
// a check fails.
std::vector<std::pair<int, int>> pairs(const std::vector<ItemPair>& items) {
  std::vector<std::pair<int, int>> list;
  for (auto& item : items) list.emplace_back(item.ID, item.count);
  return list;
}

struct Tables : Sandbox {
  void SetUp() override {
    Sandbox::SetUp();
    config::Config::RES_ROOT = "./";
    // Language and suffix together form the folder `language_en_desktop`, into which
    // `putEncrypted` writes. If one changes, the other has to follow.
    config::ConfigDynamic::LANGUAGE_TYPE_PLATFORM_SUFFIX = "desktop";
    texts::LanguageManager::CURRENT_LANGUAGE_TYPE = "en";
  }
  void TearDown() override {
    ShopDataManager::recycle();
    ItemPropertyManager::recycle();
    StageDataManager::recycle();
    PVPLevelDataManager::recycle();
    ChallengeLevelDataManager::recycle();
    TechExcelDataManager::recycle();
    DailyAwardsDataManager::recycle();
    AchievementDataManager::recycle();
    SignInAwardDataManager::recycle();
    PromotionDataManager::recycle();
    Sandbox::TearDown();
  }
  void putEncrypted(const std::string& name, const Rows& rows) {
    // The sheet is compressed first and encrypted second, so the loader has to undo the steps in
    // the opposite order.
    auto encrypted = core::XXTEA::encrypt(platform::deflateZlib(base::asBytes(sheet(rows))), core::GameKey);
    put("language_en_desktop/xml/excelfile/" + name, base::asText(encrypted));
  }
  // Loads are answered here and not while they are started. Checks on loaded rows have to come
  // after this call.
  void deliverFiles() {
    platform::Request::finishBackgroundWork();
    platform::Request::deliver();
  }
};

}  // namespace

TEST_F(Tables, DamagedTableKeepsItsOldRows) {
  // This row goes directly into the manager, so it is in place before the damaged file is read.
  StageDataManager::readStageData({{"1", "old", "d", "1"}});
  putEncrypted("shop.xml", {{"-1", "3_4", "0", "0", "2", "0.99", "pack", "d", "60", "money001", "2"}, {"12", "5"}});
  putEncrypted("techdata.xml", {});
  // This text is neither encrypted nor compressed, so it can't be decoded and must not clear the
  // stage above.
  put("language_en_desktop/xml/excelfile/stagedata.xml", "damaged");
  int starts = 0;
  // The game waits for this callback before it starts. It must run exactly once, even though one
  // of the tables can't be read.
  base::Join join(base::Scope::program(), "start", [&] { ++starts; });
  ExcelFileDataManager::load(join);
  join.go();
  deliverFiles();
  EXPECT_EQ(starts, 1);
  EXPECT_EQ(StageDataManager::getStageLevelData(0, 0)->name, "old");
  EXPECT_EQ(ShopDataManager::getShopDataByShopId("money001")->price, "0.99");
  EXPECT_EQ(ShopDataManager::getShopDataByShopId("money001")->logType, -1);
  EXPECT_EQ(ShopDataManager::getGoodsIDByItemId(12), 1);  // a row with missing columns still counts in the numbering
  // An unknown item is answered with -1 as the number and with null as the row, so callers have to
  // check for both.
  EXPECT_EQ(ShopDataManager::getGoodsIDByItemId(13), -1);
  EXPECT_EQ(ShopDataManager::getShopDataByItemId(13), nullptr);
}

TEST_F(Tables, SignInAwardsAreLoadedFromTheirPack) {
  // This sheet is written as plain XML, without the compression and encryption of `putEncrypted`.
  put("signInAwards/signInAwards.xml", sheet(
                                           {{"1", "0", "5", "1", "0", "0", "0", "3,2,7"},
                                            {"2", "1", "7", "1", "0", "0", "0", "0"},
                                            {"3", "2", "7", "1", "0", "0", "0", "0"},
                                            {"4"}}));
  // Tables aren't downloaded over an unencrypted connection. The installed one is read instead.
  auto server = std::exchange(config::ConfigDynamic::SIGN_IN_RESOURCE_PACK_URL, "http://packs.example/");
  int answers = 0;
  ExcelFileDataManager::loadExcelSignInAwardsData([&] { ++answers; });
  // The previous address is restored before anything is delivered, so later tests don't see the
  // example one.
  config::ConfigDynamic::SIGN_IN_RESOURCE_PACK_URL = server;
  ExcelFileDataManager::loadExcelPromotionData([&] { ++answers; });  // this file doesn't exist
  EXPECT_FALSE(SignInAwardDataManager::isLoaded);
  deliverFiles();
  // The missing promotion file counts as answered too. Otherwise a caller would wait forever.
  EXPECT_EQ(answers, 2);
  EXPECT_TRUE(SignInAwardDataManager::isLoaded);
  // The award text "3,2,7" is read in pairs of ID and count. The 7 has no count and is dropped.
  EXPECT_EQ(
      pairs(SignInAwardDataManager::SIGN_IN_EVERY_DAY_AWARD_DICT.at(5).awardsItems),
      (std::vector<std::pair<int, int>>{{3, 2}}));
  EXPECT_EQ(SignInAwardDataManager::SIGN_IN_GET_AWARD_DICT.size(), 1u);
  EXPECT_EQ(PromotionDataManager::getActivityNavigationTopicData(), nullptr);
}

TEST_F(Tables, ItemsAreRead) {
  ItemPropertyManager::readItemAndShowData(
      {{"11000", "1", "girl", "d", "10", "1", "0", "2"},
       {"9", "2", "bottle", "d", "0", "0"},
       {"10", "2", "short", "d", "0"},
       {"9", "3", "flask", "d", "0", "0"}});
  // Item 9 is listed twice and the later row wins, so its icon is 3 and not 2.
  EXPECT_EQ(ItemPropertyManager::getSpecifiedIDItemIcon(9), 3);
  // The row of item 10 has one column less than the others and is skipped, hence no icon.
  EXPECT_EQ(ItemPropertyManager::getSpecifiedIDItemIcon(10), -1);
  // The arguments are compared with the last four columns of the first row, which are 10, 1, 0 and
  // 2. The -1 accepts any value, here the 0.
  EXPECT_EQ(ItemPropertyManager::getSpecifiedTypeItems(10, 1, -1, 2).size(), 1u);
  auto own = base::Value::record({{"11000", 0}, {"9", 4}, {"77", 1}});
  auto packs = ItemPropertyManager::getPlayerSpecifiedTypeItems(own, -1, -1);
  // Item 77 isn't in the table and is left out, while item 11000 stays although the player has 0
  // of it. The packs are in numeric order of their IDs, so 9 comes before 11000.
  ASSERT_EQ(packs.size(), 2u);
  EXPECT_EQ(packs[0].count, 4);
  EXPECT_EQ(packs[1].itemData.name, "girl");
  EXPECT_TRUE(ItemPropertyManager::getPlayerSpecifiedTypeItems({}, -1, -1).empty());
}

TEST_F(Tables, RankUpGivesTheAwardsOfAllRanksBetween) {
  // Only the level, the score needed for it and the gold differ. The column after the gold gives
  // one diamond for each rank.
  auto rank = [](const char* level, const char* need, const char* gold) {
    return Row{level, "0", "n", "d", need, "a", gold, "1", "0"};
  };
  PVPLevelDataManager::readLevelData(
      {rank("1", "0", "10"), rank("2", "100", "20"), rank("3", "300", "2147483640"), rank("4", "200", "5")});
  struct Case {
    int held, score, level, gold, diamonds;
  };
  // From 0 with a score of 299, ranks 1 and 2 are reached: 10 + 20 = 30 gold and 2 diamonds. Rank
  // 4 needs only 200, but rank 3 needs 300 and stops the climb. A held rank is never lost, as the
  // row with 3 and 100 shows. In the last row, 20 + 2147483640 + 5 would overflow an int, so the
  // gold stops at 2147483647.
  const Case cases[] = {
      {1, 99, 1, 0, 0}, {1, 100, 2, 20, 1}, {0, 299, 2, 30, 2}, {3, 100, 3, 0, 0}, {1, 300, 4, 2147483647, 3}};
  for (const Case& c : cases) {
    LevelUp result = PVPLevelDataManager::calculatePlayerPVPLevel(c.held, c.score);
    EXPECT_EQ(result.level, c.level) << c.score;
    EXPECT_EQ(result.risen, c.level > c.held);
    EXPECT_EQ(result.awards.awardsCP, c.gold);
    EXPECT_EQ(result.awards.awardsElixir, c.diamonds);
  }
  // Without a table, the level stays.
  EXPECT_EQ(ChallengeLevelDataManager::calculatePlayerChallengeLevel(2, 1000).level, 2);
}

TEST_F(Tables, AchievementsAreRead) {
  auto row = [](const char* level, const char* name, const char* condition) {
    return Row{"0", "10", level, "0", name, "d", "1", condition};
  };
  AchievementDataManager::transformExcelInfosToUsableDatas(
      {row("3", "c", "1"), row("1", "a", "1"), row("2", "b", "1"), row("1", "again", "8")});
  const AchievementDataSet medals = AchievementDataManager::getAchievementDataByCategory(0).at(0);
  std::string names;
  for (const AchievementData& medal : medals.achievementDatas) names += medal.name;
  // The medals are sorted by level, and the second row for level 1 doesn't replace "a".
  EXPECT_EQ(names, "abc");
  // The condition does come from the last row, even though its medal was dropped.
  EXPECT_EQ(medals.achieveConditionType, 8);
}

TEST_F(Tables, DailyTasksAreRead) {
  // A complete row has 17 columns. The one with 16 is skipped, which leaves two tasks.
  Row task(17, "1");
  Row other = task, tooShort(16, "5");
  other[0] = "2";
  other[1] = "0";
  DailyAwardsDataManager::readDailyAwardsData({task, other, tooShort});
  EXPECT_EQ(DailyAwardsDataManager::getSpecifiedCategoryDailyAwardsData().size(), 2u);
  EXPECT_EQ(DailyAwardsDataManager::getSpecifiedCategoryDailyAwardsData({{0}}).at(0).ID, 2);
  // An empty list of categories matches nothing, whereas leaving the argument out returns all
  // tasks.
  EXPECT_TRUE(DailyAwardsDataManager::getSpecifiedCategoryDailyAwardsData(std::vector<int>()).empty());
}

TEST_F(Tables, PromotionsLastUntilTheLastSecond) {
  auto row = [](const char* id, const char* type) {
    return Row{id, type, "0", "n", "d", "0", "0", "0", "0", "0", "0", "0", "2030,1,31,0,0,0,0", "2030,2,28,23,59,59,0"};
  };
  Row tooShort = row("1", "0");
  // This removes the end date, so the row is incomplete and must be skipped.
  tooShort.pop_back();
  PromotionDataManager::readPromotionData({tooShort, row("5", "3"), row("6", "1"), row("7", "999")});
  // The time is converted from milliseconds to seconds, the unit in which the queries below take
  // it.
  std::int64_t end = core::TimeUtil::fromLocal({2030, 2, 28, 23, 59, 59}) / 1000;
  // Only promotion 5 is in the general list. Promotions 6 and 7 have types of their own and are
  // found by separate queries. The last second still belongs to the promotion, and one second
  // later it is gone.
  EXPECT_EQ(PromotionDataManager::getPromotionActivityDatas(end).size(), 1u);
  EXPECT_EQ(PromotionDataManager::getPromotionActivityDatas(end + 1).size(), 0u);
  EXPECT_EQ(PromotionDataManager::getSpecifiedIDActivityData(5, end)->mutualExclusionType, -1);
  EXPECT_EQ(PromotionDataManager::getSpecifiedIDActivityData(6, end), nullptr);
  EXPECT_EQ(PromotionDataManager::getFirstRechargeActivityData(end)->ID, 6);
  EXPECT_EQ(PromotionDataManager::getFirstRechargeActivityData(end + 1), nullptr);
  EXPECT_EQ(PromotionDataManager::getActivityNavigationTopicData()->ID, 7);
}

TEST_F(Tables, MailAttachmentsAreRead) {
  auto read = MailAdjunctDataManager::transformJsonObjToAdjunctData;
  // Broken JSON, values that aren't objects and an object without fields all give no attachment.
  // One unknown field is enough to get an attachment, with its amounts at 0.
  for (const char* nothing : {"", "{", "{}", "null", "3", "\"cp\"", "[1]"}) EXPECT_FALSE(read(nothing)) << nothing;
  EXPECT_EQ(read(R"({"other":1})")->awardsCP, 0);
  auto data = read(R"({"items":{"7":1,"3":"2"},"cp":"250.9","elixir":null,"resUrl":"u"})");
  // Numbers may arrive as text: "250.9" is cut to 250, and null becomes 0.
  EXPECT_EQ(data->awardsCP, 250);
  EXPECT_EQ(data->awardsElixir, 0);
  EXPECT_EQ(data->pushResUrl, "u");
  // The items are ordered by ID and not as they were written, and the count "2" is accepted as
  // text.
  EXPECT_EQ(pairs(data->awardsItems), (std::vector<std::pair<int, int>>{{3, 2}, {7, 1}}));
}
