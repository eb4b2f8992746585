// Starts the game with missing files, without its server and in the background. Also tests the device account.
#include <SDL2/SDL.h>

#include <regex>

#include "Recording.h"
#include "Server.h"
#include "base/Log.h"
#include "engine/config/ConfigDynamic.h"
#include "engine/core/TickManager.h"
#include "game/RunningGame.h"
#include "game/online/DeviceAccount.h"
#include "game/shell/Game.h"
#include "game/shell/OpeningMovie2.h"
#include "platform/app/Device.h"
#include "platform/app/DisplayPlatform.h"
#include "platform/data/Text.h"
#include "platform/display/Renderer.h"
#include "platform/files/Store.h"
#include "rules/profile/Player.h"

struct Start : RunningGame {};

struct StartWithoutFile : RunningGame, testing::WithParamInterface<const char*> {};
TEST_P(StartWithoutFile, ReachesTheTitleScreen) {
  std::string logText;
  auto before = base::listenToLog([&](const std::string& line) { logText += line + "\n"; });
  install(GetParam());
  EXPECT_TRUE(start());
  std::string file = GetParam();
  EXPECT_NE(logText.find(file.substr(file.rfind('/') + 1)), std::string::npos) << logText;  // the log names the file
  base::listenToLog(before);
}
INSTANTIATE_TEST_SUITE_P(
    Files, StartWithoutFile,
    testing::Values(
        "config/dynamic.xml", "config/version.xml", "language_en_desktop/xml/excelfile/languge.xml",
        "language_en_desktop/xml/excelfile/shop.xml", "assets/bitmapfont/StageTxtFnt.fnt",
        "assets/gemui_vexel/logo/gameLogo.jpg", "assets/gemui_vexel/hudmenu/HudMenuMain.atf",
        "assets/gemui_vexel/formlogin/FormLogin.atf", "assets/icons/IconSNS.xml",
        "assets/patientmovie/YuYanXuanZe.json", "loading001.movie"));

// The operator's server doesn't answer, a hotel's network returns its own login page instead of the settings, or the
// connection isn't secure. Only this machine counts as secure without https, and 0.0.0.0 is another name for it.
struct StartWithoutSettings : RunningGame, testing::WithParamInterface<std::pair<const char*, const char*>> {};
TEST_P(StartWithoutSettings, UsesThePackagedSettings) {
  auto [host, file] = GetParam();
  Server server;
  server.put("/hotel.xml", "<html><body>Your room number?</body></html>");
  server.put(
      "/insecure.xml", "<config><CLIENT_REQUEST_ERROR_COUNT_LIMIT>7</CLIENT_REQUEST_ERROR_COUNT_LIMIT></config>");
  std::string address = std::regex_replace(server.url, std::regex("127.0.0.1"), host) + file;
  install("config/config.xml");
  std::ifstream in(VELBROOK_ROOT "/package/config/config.xml");
  std::string settings((std::istreambuf_iterator<char>(in)), {}), usualAddress = "./config/dynamic.xml";
  settings.replace(settings.find(usualAddress), usualAddress.size(), address);
  put("config/config.xml", settings);
  config::ConfigDynamic::CLIENT_REQUEST_ERROR_COUNT_LIMIT = 5;  // the packaged settings have another value
  std::string logText;
  auto before = base::listenToLog([&](const std::string& line) { logText += line + "\n"; });
  EXPECT_TRUE(start());
  base::listenToLog(before);
  EXPECT_NE(logText.find(file), std::string::npos) << logText;
  EXPECT_EQ(config::ConfigDynamic::CLIENT_REQUEST_ERROR_COUNT_LIMIT, 1'000'000'000u);
}
INSTANTIATE_TEST_SUITE_P(
    Answers, StartWithoutSettings,
    testing::Values(
        std::pair("127.0.0.1", "/silent.xml"), std::pair("127.0.0.1", "/hotel.xml"),
        std::pair("0.0.0.0", "/insecure.xml")));

// The game clock is also paused while the game loads its textures again after a lost graphics context.
TEST_F(Start, TimeInTheBackgroundDoesntCount) {
  install();
  platform::Device::overrideMemory(400000);  // too little for copies of textures
  ASSERT_TRUE(start());
  int countedMs = 0;
  base::Scope scope;
  core::TickManager::instance().addEventListener(
      {scope, [&](const core::TickEvent& tick) { countedMs += tick.interval; }});
  runFrames(5);
  platform::App::minimize();
  runFrames(500);
  platform::App::restore();
  runFrames(5);
  EXPECT_EQ(countedMs, (5 + 5) * 20);
  platform::Renderer::recreateContext();
  EXPECT_TRUE(core::TickManager::instance().paused());
  waitUntil([&] {
    runFrames();
    return !core::TickManager::instance().paused();
  });
  platform::Device::overrideMemory(0);
}

// While the game is minimized, it neither starts nor plays sounds. It continues when it is restored.
TEST_F(Start, NothingRunsInTheBackground) {
  install();
  const double frameRate = platform::App::frameRate();
  platform::Mixer::record((folder / "sound.wav").string());
  platform::App::minimize();
  shell::Entry::start();
  runFrames(600);
  EXPECT_FALSE(platform::DisplayPlatform::running());
  platform::App::restore();
  EXPECT_TRUE(waitForTitle("en"));
  runFrames(100);
  platform::App::minimize();
  platform::Mixer::record((folder / "silence.wav").string());
  runFrames(100);
  EXPECT_TRUE(SDL_IsScreenSaverEnabled());
  platform::App::restore();
  EXPECT_FALSE(SDL_IsScreenSaverEnabled()) << "the device must stay awake while the player thinks";
  EXPECT_EQ(platform::App::frameRate(), frameRate) << "only the logo has a lower one";
  platform::Mixer::record("");
  auto onsets = Recording(folder / "sound.wav").onsets();
  ASSERT_FALSE(onsets.empty());
  EXPECT_GE(onsets[0], 600 * 20);
  EXPECT_EQ(Recording(folder / "silence.wav").onsets(), std::vector<int>());
}

TEST_F(Start, SilencedGameStartsSilently) {
  install();
  profile::Player::initCommonSystemInfo(false);  // saves that the player has turned music and effects off
  platform::Mixer::record((folder / "silence.wav").string());
  EXPECT_TRUE(start());
  runFrames(100);
  platform::Mixer::record("");
  EXPECT_EQ(Recording(folder / "silence.wav").onsets(), std::vector<int>());
}

TEST_F(Start, InterruptedOpeningMovieIsRepeated) {
  install();
  for (bool first : {true, false}) {
    SCOPED_TRACE(first);
    ASSERT_TRUE(start());
    config::ConfigDynamic::IS_OPENING_MOVIE_OPEN = true;
    shell::Game::initPlayer({.mode = 1});
    for (int i = 0; i < 500 && !shell::OpeningMovie2::isShown(); ++i) runFrames();
    EXPECT_TRUE(shell::OpeningMovie2::isShown());
    if (!first) break;
    platform::App::close();
    ASSERT_TRUE(platform::App::open({.width = 240, .height = 160, .visible = false}));
  }
}

// The device keeps its account if the player's folder is renamed or moved to another system. Another player on the same
// machine gets a different account.
TEST_F(Start, DeviceKeepsItsAccount) {
  using online::DeviceAccount, platform::Device, platform::Store;
  auto startIn = [&](const char* home) {
    Store::closeAll();
    platform::Files::setFolders(folder / "package", folder / home);
  };
  auto rename = [&](const char* home, const char* name) {
    startIn(name);
    std::filesystem::rename(folder / home, folder / name);
  };
  std::string name = DeviceAccount::name(), password = DeviceAccount::password();
  EXPECT_NE(name.substr(0, 32), password);
  rename("storage", "renamed");
  EXPECT_EQ(DeviceAccount::name(), name);
  EXPECT_EQ(DeviceAccount::password(), password);

  // Earlier versions derived the account from facts about the device, or from a stored number on devices without an ID.
  // Other users of the machine could guess it. So only existing accounts are still derived that way.
  startIn("another player's");
  std::string secret = Device::info(0);
  if (secret.empty())
    Store::open("default_system_cache_name")->set("deviceID", secret = "7.7.7.7.");
  else
    for (int fact : {8, 10}) secret += Device::info(fact).empty() ? "" : "," + Device::info(fact);
  for (const std::string& known : {name, platform::md5(secret) + "_device"}) EXPECT_NE(DeviceAccount::name(), known);
  Store::open(platform::md5(secret) + "_device")->set("sign-ins", 1);
  for (bool moves : {false, true}) {
    if (moves) rename("another player's", "moved");
    EXPECT_EQ(DeviceAccount::name(), platform::md5(secret) + "_device");
    EXPECT_EQ(DeviceAccount::password(), platform::md5("password of " + secret));
  }
}
