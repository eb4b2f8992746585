/*
 * Checks where texts and the files of a language come from. Built-in texts are there from the
 * start; tables overwrite them, and rows that don't fit leave them alone. Other tests choose a
 * language from the saved one, that of the device and the installed files, and list the files that
 * a form needs in it.
 */
#include "Sandbox.h"
#include "engine/config/Config.h"
#include "engine/config/ConfigDynamic.h"
#include "engine/core/GameKey.h"
#include "engine/core/XXTEA.h"
#include "engine/loading/ResourcePaths.h"
#include "engine/texts/FormLayoutArg.h"
#include "engine/texts/LanguageManager.h"
#include "engine/texts/Text.h"
#include "platform/data/Archive.h"
#include "platform/files/Request.h"

using namespace texts;
using config::ConfigDynamic;

namespace {

struct Texts : Sandbox {
  void SetUp() override {
    Sandbox::SetUp();
    config::Config::RES_ROOT = "./";
    ConfigDynamic::LANGUAGE_TYPE_PLATFORM_SUFFIX = "desktop";
    LanguageManager::CURRENT_LANGUAGE_TYPE = "en";
  }
  // Builds the table as a spreadsheet in XML, compresses it and then encrypts it, so the loader
  // has to decrypt before it can unpack.
  void putTable(const std::string& name, const std::vector<std::vector<std::string>>& rows) {
    std::string xml = "<Workbook xmlns='urn:s'><Table>";
    for (auto& row : rows) {
      xml += "<Row>";
      for (auto& cell : row) xml += "<Cell><Data>" + cell + "</Data></Cell>";
      xml += "</Row>";
    }
    auto secret =
        core::XXTEA::encrypt(platform::deflateZlib(base::asBytes(xml + "</Table></Workbook>")), core::GameKey);
    put("language_en_desktop/xml/excelfile/" + name, base::asText(secret));
  }
};

}  // namespace

TEST_F(Texts, TablesReplaceOnlyTheirOwnTexts) {
  std::string tip2 = Text::Scene_TransForm_TIPS[2], gift = Text::TEXT_GIFT_NAME, elixir = Text::TEXT_ELIXIR_NAME;
  // An empty text doesn't replace the built-in one, and the row for TEXT_CP_NAME is passed over.
  putTable(
      "languge.xml",
      {{"key", "text"}, {"TEXT_ELIXIR_NAME", "Potion"}, {"TEXT_CP_NAME", "Gold"}, {"TEXT_GIFT_NAME", ""}});
  // Entries of an array are read from 0 up to the first missing number, so 2 isn't reached without
  // 1. The last two rows have too few cells and a number past the end; loading has to succeed in
  // spite of them.
  putTable(
      "langugeArr.xml", {{"Scene_TransForm_TIPS_0", "first"},
                         {"Scene_TransForm_TIPS_2", "after a gap"},
                         {"STAGE_PATIENT_NAME_INFOS", "too", "few"},
                         {"ITEM_TIPS_DESCRIPTION_6", "beyond", "the end"}});
  put("language_en_desktop/xml/excelfile/layoutArg.xml", "damaged");
  int answers = 0;
  Text::loadLanguageXML([&](bool good) { answers += good; });
  platform::Request::finishBackgroundWork();
  platform::Request::deliver();
  EXPECT_EQ(answers, 1);
  EXPECT_TRUE(Text::isLanguageLoaded);
  // The texts are global, so the old one is put back for other tests.
  EXPECT_EQ(std::exchange(Text::TEXT_ELIXIR_NAME, elixir), "Potion");
  EXPECT_EQ(Text::TEXT_CP_NAME, "CP");
  EXPECT_EQ(Text::TEXT_GIFT_NAME, gift);
  EXPECT_EQ(Text::Scene_TransForm_TIPS[0], "first");
  EXPECT_NE(tip2, "") << "there is no English text";
  EXPECT_EQ(Text::Scene_TransForm_TIPS[2], tip2);
  EXPECT_EQ(FormLayoutArg::number("UI_COMBOS_TXT_LOC_X", -210), -210);
}

TEST_F(Texts, AreBuiltInWithoutATable) {
  std::string wrong;
  auto check = [&](const char* name, const std::string& text, const std::string& expected) {
    if (text != expected) wrong += std::string(name) + " ";
  };
// BuiltIn.inc is a list of TEXT(name, text) entries. With this definition each becomes a check,
// and the names of wrong texts are collected so that one run shows them all.
#define TEXT(name, text) check(#name, Text::name, text);
#include "engine/texts/BuiltIn.inc"
#undef TEXT
  EXPECT_EQ(wrong, "");
  EXPECT_EQ(Text::TEXT_ONLINE_USER_GOLD_SAVE_FAILED, "save gold error");
  EXPECT_EQ(Text::TEXT_FACEBOOK_CONNECTING, "connecting facebook...");
  EXPECT_NE(Text::VS_MODE_INFO_DETAILS[1].description, "") << "there is no English text";
}

TEST_F(Texts, DescribeTheGoalOfALevel) {
  EXPECT_EQ(Text::getWinDescription(1, 60), ". Survive in 60 Second");
  EXPECT_EQ(Text::getWinDescription(4, 5), "");
  EXPECT_EQ(Text::getWinDescription(0, 0, 90, 0), ". " + Text::VS_MODE_INFO_DETAILS[0].name);
  EXPECT_EQ(Text::getWinDescription(0, 0, 95, 0), "");
  // A repeated placeholder is replaced just at its first place.
  EXPECT_EQ(fill("[%name%]: [%count%] of [%count%]", {{"[%name%]", "A"}, {"[%count%]", 3}}), "A: 3 of [%count%]");
}

TEST_F(Texts, AreInAnInstalledLanguage) {
  // The saved language comes first if it is installed, then that of the device, then English. In
  // the third row `cn` has a marker but no texts, so `kr` is chosen. `jp` isn't accepted even when
  // it is installed.
  struct Case {
    const char *saved, *device, *installed, *chosen;
  } cases[] = {
      {"", "ko", "kr", "kr"},
      {"", "ko", "cn", "en"},
      {"cn", "ko", "kr", "kr"},
      {"cn", "ko", "cn", "cn"},
      {"jp", "ja", "jp", "en"}};
  for (auto& c : cases) {
    // Each case needs an empty folder, or the second would find `kr` from the first. The list is
    // reset too, because initLanguageType() removes entries from it.
    SetUp();
    ConfigDynamic::LANGUAGE_TYPES = {"en", "cn", "jp", "kr"};
    put(std::string("language_") + c.installed + "_desktop.zip.md5", "1");
    put(std::string("language_") + c.installed + "_desktop/xml/excelfile/languge.xml", "texts");
    put("language_cn_desktop.zip.md5", "1");  // a marker without texts doesn't count
    LanguageManager::initLanguageType(c.saved, c.device);
    EXPECT_EQ(LanguageManager::CURRENT_LANGUAGE_TYPE, c.chosen);
  }
  EXPECT_EQ(ConfigDynamic::LANGUAGE_TYPES, (std::vector<std::string>{"en", "cn", "kr"}));
}

TEST_F(Texts, FormsLoadFilesOfTheirLanguage) {
  LanguageManager::CURRENT_LANGUAGE_TYPE = "kr";
  using Files = std::vector<std::string>;
  // The order counts as well: the common atlas, then that of the language, then the layout.
  EXPECT_EQ(
      loading::getSpriteSeriesFilesForForm("a/B.atf", {.isFormBase = true}),
      (Files{
          "./assets/a/B.atf", "./assets/a/B.xml", "./language_kr_desktop/assets/a/BLanguge.atf",
          "./language_kr_desktop/assets/a/BLanguge.xml", "./assets/a/B_LayoutInfo.xml"}));
  EXPECT_EQ(loading::getSpriteSeriesFiles("x.atf", false, false, true), (Files{"x.atf", "x.fnt"}));
  EXPECT_TRUE(loading::getSpriteSeriesFiles("x.jpg").empty());
}
