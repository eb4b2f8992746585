/*
 * Checks the way from an asset's number to its picture: a table turns the number into a file and a
 * picture name, getSingleData loads the file, and the callback receives the result or null. Files
 * are written into the sandbox and don't arrive before deliverFiles(), so a test can change the
 * language or the cache in between. Later tests cover how long textures live, screens that combine
 * common and language atlases, and the reload after a lost graphics context.
 */
#include <SDL2/SDL.h>

#include "Sandbox.h"
#include "base/Log.h"
#include "engine/config/Config.h"
#include "engine/config/ConfigDynamic.h"
#include "engine/resources/AssetTables.h"
#include "engine/resources/ScreenAtlas.h"
#include "engine/resources/TextureMaker.h"
#include "engine/texts/LanguageManager.h"
#include "platform/app/Device.h"
#include "platform/data/Picture.h"
#include "platform/display/Renderer.h"
#include "platform/files/Request.h"

using namespace resources;

namespace {

struct Assets : Sandbox {
  void SetUp() override {
    Sandbox::SetUp();
    config::Config::RES_ROOT = "";
    config::ConfigDynamic::LANGUAGE_TYPE_PLATFORM_SUFFIX = "desktop";
    base::listenToLog([this](const std::string& line) { log += line + "\n"; });
  }
  // The cache, the language and the log listener outlive a test. The listener also points to this
  // object, so it has to be removed before the object is gone.
  void TearDown() override {
    loading::Cache::disposeAll();
    texts::LanguageManager::CURRENT_LANGUAGE_TYPE = "en";
    base::listenToLog({});
    Sandbox::TearDown();
  }
  void deliverFiles() {  // until all files are loaded
    for (int i = 0; i < 4; ++i) {
      platform::Request::finishBackgroundWork();
      platform::Request::deliver();
    }
  }
  // Writes a white picture of 4 by 4 and, if there are names, an XML file next to it that gives
  // each name the same single pixel. For animations one more element goes around the TextureAtlas.
  void writeAtlas(const std::string& file, std::initializer_list<const char*> names = {}, bool animation = false) {
    put(file, base::asText(platform::packPicture(platform::Picture(4, 4, 0xFFFFFFFF))));
    std::string xml = "<TextureAtlas>";
    for (const char* name : names)
      xml += std::string("<SubTexture name=\"") + name + "\" x=\"0\" y=\"0\" width=\"1\" height=\"1\"/>";
    xml += "</TextureAtlas>";
    if (names.size()) put(file.substr(0, file.rfind('.')) + ".xml", animation ? "<Atlas>" + xml + "</Atlas>" : xml);
  }
  base::Scope scope;
  std::string log;
};

}  // namespace

TEST_F(Assets, AreFoundByTheirNumbers) {
  // Each row is a key, the file without `assets/` and the picture name. The key need not be the
  // number in the name: scene 4 shows StageBackground_2, and effect 50002 plays Action_22. Empty
  // strings mean that there is nothing for the key.
  const std::pair<const AssetTable&, std::vector<std::array<std::string, 3>>> cases[] = {
      {DataGemCellBitmapMovieResource,
       {{"20001", "gemcellbitmapmovie/GemCellFullTexture.atf", "Action_23_"},
        {"50003", "gemcellbitmapmovie/GemCellFullTexture.atf", "Action_59_"},
        {"999999", "gemcellbitmapmovie/GemCellFullTexture.atf", "Action_65_"},
        {"4", "gemcellbitmapmovie/GemCellFullTexture.atf", "Action_00_"}}},
      {DataGameEffectResource,
       {{"2", "effect_lanx_sp_vexel/EffectResource.atf", "Action_02_"},
        {"50002", "effect_lanx_sp_vexel/EffectResource.atf", "Action_22_"},
        {"80", "effect_lanx_sp_vexel/effect_pvp_matching.atf", "Action_80_"},
        {"74", "effect_lanx_sp_vexel/effect_atk_deathhand.atf", "Action_00_"},
        {"999", "", ""}}},
      {DataLanxModelResource,
       {{"10", "lanx/modelsbitmapmovie/lanx_battle_unit_movie.atf", "Action_27_"},
        {"10016", "lanx/modelsbitmapmovie/lanx_battle_germ_movie_2.atf", "Action_99_"},
        {"24", "lanx/modelsbitmapmovie/BaoSaEr.atf", "Action_00_"},
        {"100003", "lanx/modelsbitmapmovie/lanx_battle_unit_movie.atf", "Action_1003_"},
        {"11", "", ""}}},
      {DataLanxSceneResource,
       {{"0", "gemstagebackground/StageBackground_0.jpg", ""}, {"4", "gemstagebackground/StageBackground_2.jpg", ""}}},
      {DataIconShopResource, {{"5", "icons/IconShop.atf", "IconShop_5"}}},
      {DataPatientMovieResource, {{"100", "patientmovie/VelbrookShadow.atf", ""}, {"15", "", ""}}}};
  for (auto& [table, rows] : cases)
    for (auto& [key, file, picture] : rows) {
      auto source = table.source(std::uint32_t(std::stoul(key)));
      EXPECT_EQ(source.file, file.empty() ? "" : "assets/" + file) << key;
      EXPECT_EQ(source.picture, picture) << key;
    }
  texts::LanguageManager::CURRENT_LANGUAGE_TYPE = "kr";
  // The path is worked out at each call, so a change of language takes effect on tables that
  // already exist.
  EXPECT_EQ(
      DataIconVSNameResource.source(20001).file, "language_kr_desktop/assets/icons/iconVSName/PVPLastWeekRank.atf");
  EXPECT_EQ(DataIconHelpResource.source(0).file, "help/help_desktop_kr/Match-3.atf");
  EXPECT_TRUE(DataIconHelpResource.source(21).file.empty());
}

// Each request is answered, even if the files are missing. The next request tries to load them again.
TEST_F(Assets, RequestsAreAnsweredEvenIfFilesAreMissing) {
  writeAtlas("assets/icons/IconShop.atf", {"IconShop_5"});
  std::string answers;
  auto ask = [&](auto& table, std::uint32_t key) {
    // The key is copied because the callback may run after ask() has returned, while `answers`
    // lives as long as the test.
    table.getSingleData(
        scope, key, [&answers, key](auto* found) { answers += std::to_string(key) + (found ? "+ " : "- "); });
  };
  ask(DataIconShopResource, 5);
  ask(DataIconShopResource, 6);      // not in the atlas
  ask(DataIconTechResource, 1);      // no atlas
  ask(DataPatientMovieResource, 0);  // no files
  ask(DataLanxModelResource, 11);    // no such unit
  ask(DataParticleEffectResource, 2);
  // A key without a file is answered at once, before any delivery; the others have to wait.
  EXPECT_EQ(answers, "11- ");
  deliverFiles();
  // The files may arrive in any order, so just the length is compared.
  EXPECT_EQ(answers.size(), std::string("11- 5+ 6- 1- 0- 2- ").size()) << answers;
  EXPECT_NE(answers.find("5+"), answers.npos);
  EXPECT_NE(log.find("assets/icons/IconShop.atf has no picture IconShop_6"), log.npos) << log;
  writeAtlas("assets/icons/IconTech.atf", {"IconTech_1"});
  answers.clear();
  // This key failed above. It is found now because a failure isn't kept in the cache.
  ask(DataIconTechResource, 1);
  deliverFiles();
  ask(DataIconTechResource, 1);  // answered from the cache
  EXPECT_EQ(answers, "1+ 1+ ");
}

TEST_F(Assets, CanBeInSharedFiles) {
  writeAtlas("assets/lanx/modelsbitmapmovie/lanx_battle_unit_movie.atf", {"Action_54_00", "Action_99_00"});
  writeAtlas("assets/icons/PVP_WIN.atf", {"Action_00_00"});
  int found = 0;
  // Key 10016 belongs to lanx_battle_germ_movie_2.atf, which doesn't exist here. Its action 99 has
  // to be found in the file of the units instead.
  for (std::uint32_t germ : {10001, 10016})
    DataLanxModelResource.getSingleData(
        scope, germ, [&](auto* actions) { found += actions && !(**actions)[0]->frames.empty(); });
  DataIconSpecialResource.getSingleData(scope, 5, [&](auto* banner) { found += banner != nullptr; });
  deliverFiles();
  EXPECT_EQ(found, 3) << log;
}

TEST_F(Assets, StayLoadedWhileTheyAreShown) {
  writeAtlas("assets/icons/IconShop.atf", {"IconShop_5"});
  std::size_t before = platform::TextureRoot::memory();
  base::Ref<media::BitmapData> shown;
  DataIconShopResource.getSingleData(scope, 5, [&](const base::Ref<media::BitmapData>* icon) { shown = *icon; });
  deliverFiles();
  ASSERT_TRUE(shown);
  // Clearing the cache removes its entry, but `shown` still holds the picture and thereby the
  // texture. The memory is freed with the last reference.
  loading::Cache::disposeAll();
  EXPECT_FALSE(shown->root()->disposed());
  EXPECT_FALSE(DataIconShopResource.hasKey(5));
  shown = nullptr;
  EXPECT_EQ(platform::TextureRoot::memory(), before);
}

TEST_F(Assets, ScreensUseImagesOfTheCurrentLanguage) {
  ScreenAtlas screen{"box", "more"};
  writeAtlas("assets/box.atf", {"bg", "word"});
  writeAtlas("assets/more.atf", {"extra"});
  // `word` is in both atlases and the one of the language wins, which the comparison of the roots
  // below proves.
  writeAtlas("language_kr_desktop/assets/boxLanguge.atf", {"word", "word2"});
  int ready = 0;
  screen.initResource(scope, [&] { ++ready; });
  screen.initResource(scope, [&] { ++ready; });
  // The language changes while the atlas is loading. Both callers get the images of the new language.
  screen.clear();
  texts::LanguageManager::CURRENT_LANGUAGE_TYPE = "kr";
  EXPECT_FALSE(screen.picture("bg"));
  deliverFiles();
  EXPECT_EQ(ready, 2);
  ASSERT_TRUE(screen.isLoaded());
  for (const char* name : {"bg", "word", "word2", "extra"}) EXPECT_TRUE(screen.picture(name)) << name;
  EXPECT_NE(screen.picture("word")->root(), screen.picture("bg")->root());
  EXPECT_FALSE(screen.picture("gone"));
  // The screen still opens if the images of a language are missing.
  screen.clear();
  texts::LanguageManager::CURRENT_LANGUAGE_TYPE = "cn";
  screen.initResource(scope, [&] { ++ready; });
  deliverFiles();
  EXPECT_EQ(ready, 3);
  EXPECT_TRUE(screen.picture("bg"));
  EXPECT_FALSE(screen.picture("word2"));
  // Nothing is kept for a screen that was closed during the load.
  screen.clear();
  // The temporary scope ends with this statement, so nobody waits for the load any more.
  screen.initResource(base::Scope(), [] {});
  deliverFiles();
  EXPECT_FALSE(screen.isLoaded());
  // The list would otherwise keep a pointer to this local screen.
  std::erase(ScreenAtlas::all(), &screen);
}

TEST_F(Assets, AreRestoredAfterALostContext) {
  SDL_setenv("SDL_VIDEODRIVER", "offscreen", 1);
  ASSERT_EQ(SDL_Init(SDL_INIT_VIDEO), 0);
  SDL_Window* window = SDL_CreateWindow("", 0, 0, 40, 30, 0);
  ASSERT_TRUE(platform::Renderer::open(window));
  // 512 * 1024 still counts as low memory, one more doesn't.
  platform::Device::overrideMemory(524288);
  EXPECT_TRUE(hasLowMemory());
  std::string steps;
  // The first callback runs when the context is lost, the second once the pictures have been
  // loaded again.
  setRestoreCallbacks([&] { steps += "cover "; }, [&] { steps += "free "; });

  writeAtlas("assets/icons/flyicon/flyIcon_1.atf");
  writeAtlas("assets/icons/flyicon/flyIcon_2.atf");
  for (std::uint32_t key : {1, 2}) DataIconItemSmallResource.getSingleData(scope, key, {});
  deliverFiles();
  std::size_t memory = platform::TextureRoot::memory();
  // Without its file the second picture can't be restored. Restoring still ends, and the memory
  // shrinks by that picture: 4 * 4 pixels of 4 bytes.
  std::filesystem::remove(folder / "package/assets/icons/flyicon/flyIcon_2.atf");
  platform::Renderer::recreateContext();
  EXPECT_EQ(steps, "cover ");
  deliverFiles();
  EXPECT_EQ(steps, "cover free ");
  EXPECT_EQ(platform::TextureRoot::memory(), memory - 4 * 4 * 4);

  platform::Device::overrideMemory(524289);
  EXPECT_FALSE(hasLowMemory());
  platform::Device::overrideMemory(0);
  setRestoreCallbacks({}, {});
  // The textures are released while the renderer is still open.
  loading::Cache::disposeAll();
  platform::Renderer::close();
  SDL_DestroyWindow(window);
  SDL_Quit();
}
