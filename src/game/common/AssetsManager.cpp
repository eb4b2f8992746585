/*
 * Loads and frees art in step with the game's phases: the menu, a battle and the separate icon
 * screens. Each preload gathers its parts in a LoadGroup, which reports through `done` when the
 * parts have ended, and the loaded art stays in the shared resource tables. The dispose functions
 * empty the tables that the next phase doesn't need. As both phases free the patients' animations
 * on entry, those for the new phase have to be loaded after that call.
 */
#include "game/common/AssetsManager.h"

#include <algorithm>

#include "base/Join.h"
#include "base/Log.h"
#include "engine/config/Config.h"
#include "engine/media/SoundManager.h"
#include "engine/resources/AssetTables.h"
#include "engine/resources/ScreenAtlases.h"
#include "game/scenes/Services.h"
#include "rules/profile/Progress.h"

namespace common::AssetsManager {
namespace {

using namespace resources;
using base::Life;
using Keys = std::vector<std::uint32_t>;

// A group of parts that are loaded together. In debugging mode, the log reports when each part has ended.
class LoadGroup {
 public:
  LoadGroup(const Life& life, const char* name, Done done) : life_(life), join_(life, name, std::move(done)) {}
  // Leaving the scope tells the join that no more parts will follow, so every part has to be added
  // before that. For a temporary group, this is the end of the statement.
  ~LoadGroup() { join_.go(); }

  // Adds a part to the group. The part has to call the returned function when it has ended.
  Done part(const char* logLine) {
    // `logLine` is kept as a pointer until the part ends, so pass a string literal or something
    // that lives as long. The group learns only that the part has ended, not whether it succeeded.
    return [ended = join_.part(logLine), logLine] {
      ended(true);
      if (config::Config::IS_DEBUGGING) base::log("{}", logLine);
    };
  }

  template <class Payload>
  void load(const char* logLine, Table<Payload>& table, const Keys& keys) {
    // The inner join turns many keys into one part of the group: the 12 effects of kCancels
    // produce a single log line after the last of them.
    base::Join all(life_, logLine, part(logLine));
    for (std::uint32_t key : keys)
      table.getSingleData(
          life_, key, [ended = all.part(std::to_string(key))](const Payload* payload) { ended(payload); });
    // Closes the join after the loop, so that a key that answers at once can't complete it while
    // others are still to be added.
    all.go();
  }
  template <class Payload>
  void load(const char* logLine, Table<Payload>& table) {
    load(logLine, table, table.keys());
  }

  void load(const char* logLine, ScreenAtlas& atlas) { atlas.initResource(life_, part(logLine)); }

 private:
  const Life life_;
  base::Join join_;
};

// The lines say in Chinese that a kind of art has loaded: cells, cell clearing, gem clearing
// effects, battle units and battle effects. They appear as the parts end, so their numbers need
// not come in order.
constexpr const char* kCells = "所有细胞动画资源加载完毕-3";
constexpr const char* kCancels = "所有细胞消除动画资源加载完毕-4";
constexpr const char* kBoardEffects = "所有宝石消除特效资源加载完毕-5";
constexpr const char* kUnits = "所有战斗怪物单位资源加载完毕-7";
constexpr const char* kLaneEffects = "所有战斗使用特效资源加载完毕-6";

void loadBoardArt(LoadGroup& group) {
  group.load(kCells, DataGemCellBitmapMovieResource);
  group.load(
      kCancels, DataGameEffectResource, {1, 2, 10001, 10002, 20001, 20002, 30001, 30002, 40001, 40002, 50001, 50002});
  group.load(kBoardEffects, DataGameEffectResource, {Dust, Sparkle, RingBlast, Bolt, Fog, Laugh, Hint, Demon});
}

// Loads what a battle shows besides the board and the units. The patients are loaded later, because the menu also uses
// them, and frees them when it closes.
void loadLevelPictures(LoadGroup& group, int stageIndex) {
  group.load("战斗UI界面加载完毕-1", UIBattleResourceManager);
  // The scene's key is the stage index itself, unlike the patients' keys, which
  // preloadStageSpineAnimationTexture() derives.
  group.load("战斗背景图加载完毕-2", DataLanxSceneResource, {std::uint32_t(stageIndex)});
  group.load(
      kLaneEffects, DataGameEffectResource, {Antibiotic, Glucose, Stench, Clock, Punch, Swat, Sneeze, BigBomb, Buff});
  group.load("所有粒子效果资源加载完毕-8", DataParticleEffectResource);
  group.load("战斗图标资源加载完毕-11", DataIconBattleResource);
  group.load("战斗特殊图标资源加载完毕-12", DataIconSpecialResource, {0, 1, 2, 3});
  group.load("form stage start", FormStageStartResourceManager);
}

// Not loaded in advance: the two largest enemies and the question mark, which only a few levels or screens show, and
// the image of the player's base, which none shows.
const Keys kRareUnits = {10014, 10017, 50001, 99999};

Keys commonUnits() {
  // A copy, so that leaving out the rare units doesn't touch the table's own list.
  Keys keys = DataLanxModelResource.keys();
  std::erase_if(keys, [](std::uint32_t key) { return std::ranges::count(kRareUnits, key); });
  return keys;
}

}  // namespace

void preloadGameEssentialAssets(const Life& life, Done done) {
  LoadGroup group(life, "preload game essential assets", std::move(done));
  group.load("preload hud menu main resource ok..", HudMenuMainResourceManager);
  preloadHudMenuSpineAnimationTexture(life, group.part("preload hud menu spine animation texture ok.."));
  group.load("preload icon statis texture ok..", DataIconStatisResource);
}

// Loads what doesn't depend on the stage: the board and the common units. The pictures of a stage
// come from preloadLevelPictures().
void preloadBattleAssets(const Life& life, Done done) {
  LoadGroup group(life, "preload login assets", std::move(done));
  loadBoardArt(group);
  group.load(kUnits, DataLanxModelResource, commonUnits());
}

void preloadLevelPictures(int stageIndex) {
  // Tied to the whole program instead of a screen, so closing a screen doesn't end the loading.
  // Nobody is told when it is done.
  LoadGroup group(Life(base::Scope::program()), "level pictures", [] {});
  loadLevelPictures(group, stageIndex);
}

void preloadStageBattleAssets(const Life& life, int stageIndex, int levelIndex, Done done) {
  LoadGroup group(life, "preload stage battle assets", std::move(done));
  loadLevelPictures(group, stageIndex);
  loadBoardArt(group);
  group.load(kUnits, DataLanxModelResource, commonUnits());
  group.load(
      "战斗界面使用的spine动画资源加载完毕-9", DataPatientMovieResource,
      {101, LOADING_MICRO_SPINE_RESOURCE_ID, 10010, KNOCK_HAMMER_SPINE_MOVIE_RES_ID});
  // The patients are a part of this group too, so `done` waits for them as well.
  preloadStageSpineAnimationTexture(
      life, stageIndex, levelIndex, group.part("针对大关卡小关卡需要用到的患者动画资源加载完毕-10"));
}

void preloadHudMenuSpineAnimationTexture(const Life& life, Done done) {
  LoadGroup(life, "hud menu spine animation", std::move(done))
      .load(
          "hud menu spine animation texture", DataPatientMovieResource, {100, LOADING_MICRO_SPINE_RESOURCE_ID, 10006});
}

void preloadStageSpineAnimationTexture(const Life& life, int stageIndex, int levelIndex, Done done) {
  // Each stage has three patients in a row: stage 2 has 6, 7 and 8. A negative level index loads
  // all three, otherwise only the patient of that level is loaded.
  std::uint32_t first = std::uint32_t(stageIndex) * 3;
  Keys patients{first, first + 1, first + 2};
  if (levelIndex >= 0) patients = {std::uint32_t(profile::Progress::getStageLevelPatientIndex(stageIndex, levelIndex))};
  LoadGroup(life, "stage patients", std::move(done)).load("stage patients", DataPatientMovieResource, patients);
}

void preloadFormBattleInfo(const Life& life, Done done) {
  FormBattleInfoResourceManager.initResource(life, std::move(done));
}

void preloadHudSpecialRes(const Life& life, Done done) {
  Keys effects;
  // Without a rise the list stays empty but still goes through the group, so the caller hears of
  // the end in the same way.
  if (scenes::services().isSelfPVPLevelUp()) effects = {LevelUpBelow, LevelUpAbove};
  LoadGroup(life, "versus rise", std::move(done)).load(kLaneEffects, DataGameEffectResource, effects);
}

static void release(std::initializer_list<loading::Cache*> tables) {
  for (loading::Cache* table : tables) table->recycle();
  // Sound pools are emptied along with the tables, on entering the menu as well as a battle.
  media::SoundManager::getInstance().clearBgsPools();
}

void disposeUnnecessaryResWhenEnterHud() {
  release({&DataPatientMovieResource, &DataLanxSceneResource, &DataIconSpecialResource, &DataDialogMovieResource});
}
void disposeUnnecessaryResWhenEnterBattle() {
  // The menu's main atlas goes as well, so preloadGameEssentialAssets() has to load it again for
  // the next menu.
  HudMenuMainResourceManager.clear();
  release(
      {&DataPatientMovieResource, &DataIconTechResource, &DataIconTechTextureResource, &DataIconShopResource,
       &DataIconShopTextureResource, &DataIconVSResource, &DataIconVSTextureResource, &DataIconAchievementResource,
       &DataIconAchievementTextureResource});
  // Only the rare units are freed; the common ones, loaded by preloadBattleAssets(), stay for the
  // battle.
  DataLanxModelResource.disposeWithAtlas(kRareUnits);
}

void disposeShows() {
  // Recycles the tables directly, because release() would also empty the sound pools.
  for (loading::Cache* table : std::initializer_list<loading::Cache*>{
           &DataPVPCharacterShowMovieResource, &DataPVPFlowerShowMovieResource, &DataPVPSceneShowResource})
    table->recycle();
}

// Entering a battle recycles this table and those of the shop, challenge and achievement icons.
// Each has its own preload, so a screen can bring back just the icons it shows.
void preloadIconTechTexture(const Life& life, Done done) {
  LoadGroup(life, "tech icons", std::move(done)).load("tech icons", DataIconTechResource);
}
void preloadIconShopTexture(const Life& life, Done done) {
  LoadGroup(life, "shop icons", std::move(done)).load("shop icons", DataIconShopResource);
}
void preloadIconVSTexture(const Life& life, Done done) {
  LoadGroup(life, "challenge icons", std::move(done)).load("challenge icons", DataIconVSResource);
}
void preloadIconAchievementTexture(const Life& life, Done done) {
  LoadGroup(life, "achievement icons", std::move(done)).load("achievement icons", DataIconAchievementResource);
}

}  // namespace common::AssetsManager
