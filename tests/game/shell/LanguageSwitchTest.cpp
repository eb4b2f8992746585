// The running game changes its language, with the packs on a server.
#include "Archives.h"
#include "Sandbox.h"
#include "Server.h"
#include "engine/texts/LanguageManager.h"
#include "engine/texts/Text.h"
#include "game/accounts/FormLogin.h"
#include "game/shell/LanguageSwitch.h"
#include "game/shell/Start.h"
#include "platform/app/App.h"
#include "platform/display/DisplayObject.h"

namespace fs = std::filesystem;
using texts::LanguageManager, texts::Text;

namespace {

struct LanguageSwitch : Sandbox {
  // The whole content, but the Korean pack is not installed.
  void SetUp() override {
    Sandbox::SetUp();
    for (auto& entry : fs::directory_iterator(VELBROOK_ROOT "/package"))
      if (entry.path().filename().string().find("_kr_") == std::string::npos)
        fs::create_symlink(entry.path(), folder / "package" / entry.path().filename());
    ASSERT_TRUE(platform::App::open({.width = 240, .height = 160, .visible = false}));
    LanguageManager::LANGUAGE_PACK_URL = server.url + "/";
  }
  void TearDown() override {
    platform::App::close();
    LanguageManager::LANGUAGE_PACK_URL.clear();
    Sandbox::TearDown();
  }

  // Turns the loop until the title screen stands in that language and takes input.
  bool titleIn(const std::string& code) {
    for (int i = 0; i < 1500; ++i) {
      platform::Clock::step(20);
      platform::App::turn();
      auto* title = accounts::FormLogin::getExistInstance();
      if (LanguageManager::CURRENT_LANGUAGE_TYPE == code && title && title->stage() &&
          platform::Stage::current()->input())
        return true;
    }
    return false;
  }
  bool start() {
    shell::start();
    return titleIn("en");
  }
  bool changeTo(const std::string& code) {
    shell::changeLanguage(code);
    return titleIn(code);
  }

  void serve(const std::string& code, const std::string& marker) {
    std::string name = "language_" + code + "_desktop";
    std::vector<std::pair<std::string, std::string>> files;
    for (auto& entry : fs::recursive_directory_iterator(fs::path(VELBROOK_ROOT "/package") / name))
      if (entry.is_regular_file()) {
        std::ifstream in(entry.path(), std::ios::binary);
        files.emplace_back(entry.path().lexically_relative(VELBROOK_ROOT "/package").string(),
                           std::string((std::istreambuf_iterator<char>(in)), {}));
      }
    server.put("/" + name + ".zip", base::asText(zipOf(files)));
    server.put("/" + name + ".zip.md5", marker);
  }

  Server server;
};

}  // namespace

TEST_F(LanguageSwitch, PacksComeFromTheServerOnceAndOnlyWhole) {
  ASSERT_TRUE(start());
  std::string english = Text::TEXT_ARE_YOU_SURE_TO_EXIT;
  serve("kr", "first");
  ASSERT_TRUE(changeTo("kr"));
  std::string korean = Text::TEXT_ARE_YOU_SURE_TO_EXIT;
  EXPECT_NE(korean, english);

  // Installed and current: only the marker is asked for.
  server.put("/language_en_desktop.zip.md5", "changed");
  server.put("/language_en_desktop.zip", "damaged");
  shell::changeLanguage("en");
  EXPECT_FALSE(titleIn("en"));
  EXPECT_TRUE(titleIn("kr"));
  EXPECT_EQ(Text::TEXT_ARE_YOU_SURE_TO_EXIT, korean);
}

TEST_F(LanguageSwitch, DamagedTablesLeaveTheBuiltInTexts) {
  fs::path english = folder / "package/language_en_desktop";
  fs::path packed = fs::read_symlink(english);
  fs::remove(english);
  fs::copy(packed, english, fs::copy_options::recursive);
  for (auto& table : fs::directory_iterator(english / "xml/excelfile")) fs::resize_file(table.path(), 100);
  std::string builtIn = Text::TEXT_ARE_YOU_SURE_TO_EXIT;
  ASSERT_TRUE(start());
  EXPECT_EQ(Text::TEXT_ARE_YOU_SURE_TO_EXIT, builtIn);
}
