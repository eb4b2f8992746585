// Changes the language of the running game, and downloads language packs from a server.
#include "Archives.h"
#include "Server.h"
#include "engine/config/ConfigDynamic.h"
#include "engine/forms/FormConfirm.h"
#include "engine/texts/Text.h"
#include "game/RunningGame.h"
#include "game/shell/Game.h"
#include "game/shell/LanguageSwitch.h"
#include "rules/profile/Player.h"
#include "rules/tables/PromotionDataManager.h"

namespace fs = std::filesystem;
using config::ConfigDynamic, texts::LanguageManager, texts::Text;

namespace {

struct LanguageSwitch : RunningGame {
  bool start() {
    bool isReady = RunningGame::start();
    // Starting the game loads settings into ConfigDynamic, so the address of the test server is
    // set afterwards.
    ConfigDynamic::LANGUAGE_PACK_URL = server.url + "/";
    return isReady;
  }
  // Returns whether the title screen appeared in the new language. Tests that expect a failure, or
  // that look at the time in between, call shell::changeLanguage themselves.
  bool changeTo(const std::string& code) {
    shell::changeLanguage(code);
    return waitForTitle(code);
  }

  // Publishes a packaged language as a zip, with a marker that tells the game whether its
  // installed pack is current. The marker is any text and isn't computed from the zip.
  void serve(const std::string& code, const std::string& marker) {
    std::string name = "language_" + code + "_desktop";
    std::vector<std::pair<std::string, std::string>> files;
    for (auto& entry : fs::recursive_directory_iterator(fs::path(VELBROOK_ROOT "/package") / name))
      if (entry.is_regular_file()) {
        std::ifstream in(entry.path(), std::ios::binary);
        // Paths in the zip start with the folder of the language, as in
        // language_kr_desktop/xml/excelfile/languge.xml.
        files.emplace_back(
            entry.path().lexically_relative(VELBROOK_ROOT "/package").string(),
            std::string((std::istreambuf_iterator<char>(in)), {}));
      }
    server.put("/" + name + ".zip", base::asText(zipOf(files)));
    server.put("/" + name + ".zip.md5", marker);
  }

  Server server;
};

}  // namespace

TEST_F(LanguageSwitch, DownloadsPacksOnceAndRejectsDamagedOnes) {
  install("language_kr_desktop");
  fs::remove(folder / "package/language_kr_desktop.zip.md5");  // so the pack counts as missing
  ASSERT_TRUE(start());
  std::string english = Text::TEXT_ARE_YOU_SURE_TO_EXIT;
  serve("kr", "first");
  ASSERT_TRUE(changeTo("kr"));
  std::string korean = Text::TEXT_ARE_YOU_SURE_TO_EXIT;
  EXPECT_NE(korean, english);

  // A new marker makes the installed pack look outdated, but the offered file is no zip. The
  // second round proves that the marker of a failed download isn't kept: otherwise the game would
  // not ask for the zip again.
  server.put("/language_en_desktop.zip.md5", "changed");
  server.put("/language_en_desktop.zip", "damaged");
  for (int times : {1, 2}) {
    SCOPED_TRACE(times);
    // Drops the requests of earlier switches, so that the expectations below see one switch at a
    // time.
    server.takeRequests();
    ASSERT_TRUE(changeTo("en"));  // uses the pack that is installed
    EXPECT_EQ(Text::TEXT_ARE_YOU_SURE_TO_EXIT, english);
    EXPECT_EQ(server.takeRequests().back(), "GET /language_en_desktop.zip|");
    ASSERT_TRUE(changeTo("kr"));
    EXPECT_EQ(server.takeRequests(), std::vector<std::string>{"GET /language_kr_desktop.zip.md5|"});  // no download
  }
}

TEST_F(LanguageSwitch, ReturnsToTheOldLanguageIfThePackIsDamaged) {
  install("language_kr_desktop/xml/excelfile/languge.xml");
  put("language_kr_desktop/xml/excelfile/languge.xml", "damaged");
  ASSERT_TRUE(start());
  ConfigDynamic::LANGUAGE_PACK_URL.clear();
  std::string english = Text::TEXT_ARE_YOU_SURE_TO_EXIT;
  shell::changeLanguage("kr");
  EXPECT_FALSE(waitForTitle("kr"));
  EXPECT_TRUE(waitForTitle("en"));
  EXPECT_EQ(Text::TEXT_ARE_YOU_SURE_TO_EXIT, english);
  EXPECT_EQ(forms::FormConfirm::curConfirmNum(), 1);  // the error message
  EXPECT_EQ(profile::Player::localLanguageInfo(), "en");
}

TEST_F(LanguageSwitch, InstalledLanguageNeedsNoServer) {
  install();
  ASSERT_TRUE(start());
  ConfigDynamic::LANGUAGE_PACK_URL = server.url + "/silent/";
  shell::changeLanguage("kr");
  runFrames();
  EXPECT_FALSE(platform::Stage::current()->input());
  // A copy, because the switch fills the table again. Afterwards it must have as many offers as
  // before, but with names in the other language.
  const auto offers = tables::PromotionDataManager::PROMOTION_DATA_DICT;
  EXPECT_TRUE(waitForTitle("kr"));
  EXPECT_TRUE(platform::Stage::current()->input());
  runFrames(50);
  ASSERT_EQ(tables::PromotionDataManager::PROMOTION_DATA_DICT.size(), offers.size());
  EXPECT_NE(tables::PromotionDataManager::PROMOTION_DATA_DICT.begin()->second.name, offers.begin()->second.name);
  shell::changeLanguage("en");
  // Comes right after the request, before a frame has run, so the change of language is still
  // pending when the player starts.
  shell::Game::initPlayer({.mode = 1});
  EXPECT_FALSE(waitForTitle("en")) << "the language must not change once the player has started a game";
  EXPECT_TRUE(profile::Player::exists());
}

TEST_F(LanguageSwitch, KeepsBuiltInTextsIfTablesAreDamaged) {
  install("language_en_desktop/xml/excelfile");
  for (auto& table : fs::directory_iterator(VELBROOK_ROOT "/package/language_en_desktop/xml/excelfile"))
    put("language_en_desktop/xml/excelfile/" + table.path().filename().string(), "damaged");
  // Read before the start, which would replace it with the text from the table if that were
  // readable.
  std::string builtIn = Text::TEXT_ARE_YOU_SURE_TO_EXIT;
  ASSERT_TRUE(start());
  EXPECT_EQ(Text::TEXT_ARE_YOU_SURE_TO_EXIT, builtIn);
}
