/*
 * Brings spreadsheets to the table classes along two paths that meet in `loadTable`. `load` starts
 * the tables that come with the game and reports each one to the caller's join. The offers and the
 * sign-in awards go through `loadPacked`, which checks a pack, installs it if it is stale, and
 * then reads the table from the pack's folder. Each table's own reader stores the rows, so the
 * code here only chooses files, addresses and encryption.
 */
#include "rules/tables/ExcelFileDataManager.h"

#include "engine/config/ConfigDynamic.h"
#include "engine/loading/FileLoader.h"
#include "engine/loading/Pack.h"
#include "engine/loading/ResourcePaths.h"
#include "engine/texts/LanguageManager.h"
#include "rules/tables/AchievementDataManager.h"
#include "rules/tables/ChallengeLevelDataManager.h"
#include "rules/tables/DailyAwardsDataManager.h"
#include "rules/tables/ItemPropertyManager.h"
#include "rules/tables/PVPLevelDataManager.h"
#include "rules/tables/PromotionDataManager.h"
#include "rules/tables/ShopDataManager.h"
#include "rules/tables/SignInAwardDataManager.h"
#include "rules/tables/StageDataManager.h"
#include "rules/tables/TechExcelDataManager.h"

namespace tables {
namespace {

using config::ConfigDynamic;
using TableReader = void (*)(const Rows&);

constexpr std::string_view kShopFile = "shop.xml";  // the setting `SHOP_DATA_FILE` can name another one
constexpr GameTable kTables[] = {
    {kShopFile, ShopDataManager::columns, ShopDataManager::readShopData},
    {"acheivement.xml", AchievementDataManager::columns, AchievementDataManager::transformExcelInfosToUsableDatas},
    {"pvpstagelevel.xml", PVPLevelDataManager::columns, PVPLevelDataManager::readLevelData},
    {"itemandshow.xml", ItemPropertyManager::columns, ItemPropertyManager::readItemAndShowData},
    {"DailyAwards.xml", DailyAwardsDataManager::columns, DailyAwardsDataManager::readDailyAwardsData},
    {"stagedata.xml", StageDataManager::columns, StageDataManager::readStageData},
    {"techdata.xml", TechExcelDataManager::columns, TechExcelDataManager::readTechData},
    {"challengelevel.xml", ChallengeLevelDataManager::columns, ChallengeLevelDataManager::readLevelData},
};

// Calls `ended` once the rows have been stored, so the callback can already use the new table. If
// the file can't be read, `read` isn't called and `ended` gets false.
void loadTable(
    const base::Life& life, const std::string& path, bool isEncrypted, TableReader read,
    std::function<void(bool good)> ended) {
  loading::load(
      life, path, isEncrypted ? loading::Kind::EncryptedTable : loading::Kind::Table,
      [read, ended = std::move(ended)](const loading::Content& content) {
        // The test for empty rows protects `begin() + 1`. A file with only the titles still
        // reaches `read`, with no rows, and a file without any rows counts as good too.
        if (content.good && !content.rows.empty())
          read({content.rows.begin() + 1, content.rows.end()});  // without the column titles
        ended(content.good);
      });
}

struct PackTable {
  loading::Pack pack;   // if it has no address, it is never updated
  std::string file;     // the table's file within the pack
  std::string webFile;  // the file that is used instead in a browser
  bool isEncrypted;
  TableReader read;
};

// The name is appended directly, so a nonempty `address` must end with its separator. For example,
// the folder `signInAwards/` and the name `signInAwards` give `signInAwards/signInAwards.zip.md5`.
// An empty address must stay empty: with the name added, it would no longer mean that the pack is
// never updated.
loading::Pack packOf(
    const std::string& address, const std::string& folder, const std::string& name, const std::string& entries) {
  return {address.empty() ? "" : address + name + ".zip", folder + name + ".zip.md5", entries};
}

// Each table has its own `scope`. A new call cancels the previous one for the same table.
void loadPacked(base::Scope& scope, const PackTable& table, std::function<void()> done) {
  // The life is taken after the restart, so that it belongs to the new call and not to the one
  // that was just cancelled.
  scope.restart();
  base::Life life = scope;
  // The result is dropped: `done` also runs if the table couldn't be read, and callers can't tell
  // the difference. It can be empty, which is the default in the header, hence the test.
  auto ended = [done = std::move(done)](bool) {
    if (done) done();
  };
  // A browser never checks or installs a pack; it reads `webFile` directly.
  if (ConfigDynamic::LANGUAGE_TYPE_PLATFORM_SUFFIX == "web")
    return loadTable(life, loading::getRootFile(table.webFile), table.isEncrypted, table.read, ended);
  // If the server can't be reached, the table is read from the last installed pack, or from the copy that came with the
  // game.
  auto refreshed = [=](bool) { loadTable(life, table.pack.folder + table.file, table.isEncrypted, table.read, ended); };
  // Both lambdas capture by copy, which matters because `table` refers to a temporary of the
  // caller that can be gone when the answer comes. `refreshed` ignores its argument, so the table
  // is read whether or not the installation succeeded.
  loading::checkPack(life, table.pack, [=](loading::PackState state) {
    if (state == loading::PackState::Stale) return loading::installPack(life, table.pack, refreshed);
    refreshed(true);
  });
}

}  // namespace

std::span<const GameTable> ExcelFileDataManager::tables() { return kTables; }

// The row of the shop is recognized by its default name, and the configured name then serves both
// as the file and as the name of the part in `join`. These files are all read as encrypted tables.
void ExcelFileDataManager::load(base::Join& join) {
  for (const GameTable& table : kTables) {
    std::string file(table.file == kShopFile ? ConfigDynamic::SHOP_DATA_FILE : table.file);
    loadTable(base::Scope::program(), loading::getExcelFile(file), true, table.read, join.part(file));
  }
}

void ExcelFileDataManager::loadExcelPromotionData(std::function<void()> done) {
  // Static, so that the next call can cancel a load that is still running.
  static base::Scope scope;
  // `readPromotionData` only adds or replaces offers. Without this step, offers that are absent
  // from the new file would remain.
  PromotionDataManager::recycle();
  const std::string& language = texts::LanguageManager::CURRENT_LANGUAGE_TYPE;
  const std::string& platform = ConfigDynamic::PROMOTION_PLATFORM_TYPE;
  // With the language `en`, the suffix `a` and the platform `b`, the name is `promotion_en_a_b`.
  // Without a platform it is `promotion_en_a`.
  std::string name = "promotion_" + language + "_" + ConfigDynamic::LANGUAGE_TYPE_PLATFORM_SUFFIX;
  if (!platform.empty()) name += "_" + platform;
  // `IS_PROMOTION_ACTIVITY_DATA_NEW` matters only if encryption is on. The same encryption setting
  // is passed on below, so the way of reading matches the chosen address.
  std::string address = !ConfigDynamic::IS_PROMOTION_ENCRYPT ? ConfigDynamic::PROMOTION_RESOURCE_PACK_URL
                        : ConfigDynamic::IS_PROMOTION_ACTIVITY_DATA_NEW
                            ? ConfigDynamic::PROMOTION_ACTIVITY_ENCRYPT_RESOURCE_PACK_URL
                            : ConfigDynamic::PROMOTION_ENCRYPT_RESOURCE_PACK_URL;
  loadPacked(
      scope,
      {packOf(address, "shop_promotion/", name, "shop_promotion/" + name + "/"), "promotion.xml",
       "promotion_" + language + "_web/promotion.xml", ConfigDynamic::IS_PROMOTION_ENCRYPT,
       PromotionDataManager::readPromotionData},
      std::move(done));
}

// Unlike the offers, these awards have one pack name for all languages and platforms.
// `isEncrypted` selects both the address and the way of reading, so the two have to change
// together.
void ExcelFileDataManager::loadExcelSignInAwardsData(std::function<void()> done) {
  static base::Scope scope;
  SignInAwardDataManager::recycle();
  bool isEncrypted = ConfigDynamic::IS_SIGN_IN_ENCRYPT;
  std::string address =
      isEncrypted ? ConfigDynamic::SIGN_IN_ENCRYPT_RESOURCE_PACK_URL : ConfigDynamic::SIGN_IN_RESOURCE_PACK_URL;
  loadPacked(
      scope,
      {packOf(address, "signInAwards/", "signInAwards", "signInAwards/"), "signInAwards.xml",
       "xml/excelfile/signInAwards.xml", isEncrypted, SignInAwardDataManager::readSignInAwardsData},
      std::move(done));
}

}  // namespace tables
