#include "service/Operator.h"

#include <dirent.h>
#include <fcntl.h>
#include <fmt/chrono.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cctype>
#include <ctime>
#include <fstream>
#include <map>
#include <memory>
#include <regex>
#include <stdexcept>
#include <vector>

#include "base/Log.h"
#include "engine/core/GameKey.h"
#include "platform/time/Clock.h"
#include "rules/online/Wire.h"
#include "rules/profile/Player.h"
#include "rules/profile/PlayerInitData.h"
#include "service/Database.h"
#include "service/Secrets.h"

namespace service {

namespace fs = std::filesystem;
using profile::Player;

static fs::path withSuffix(const fs::path& file, const std::string& ending) { return file.string() + ending; }

// SQLite keeps the latest changes in additional files. After a crash, some changes may be only there. These files must
// be moved and deleted together with the database: they would damage another one that gets the same name.
constexpr const char* kSuffixes[] = {"", "-wal", "-shm", "-journal"};

static void removeData(const fs::path& file) {
  for (const char* suffix : kSuffixes) fs::remove(withSuffix(file, suffix));
}

// The service runs as a user of its own, and must be able to write to files that an administrator creates in its
// folder. So they get the same owner as the folder.
static void giveToFolderOwner(const fs::path& file) {
  struct stat folder;
  bool isKnown = stat(fs::absolute(file).parent_path().c_str(), &folder) == 0;
  if (isKnown && geteuid() == 0 && chown(file.c_str(), folder.st_uid, folder.st_gid) != 0)
    throw std::runtime_error(file.string() + " can't be given to the service's user");
}

DataLock::DataLock(const fs::path& data) {
  if (data.has_parent_path()) fs::create_directories(data.parent_path());
  // Don't lock the data file itself: closing it would also end SQLite's locks on it.
  fs::path file = withSuffix(data, ".lock");
  lock_ = open(file.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
  if (lock_ < 0) throw std::runtime_error(file.string() + " can't be written");
  giveToFolderOwner(file);
  if (flock(lock_, LOCK_EX | LOCK_NB) == 0) {
    fs::resize_file(file, 0);
    return;
  }
  char port[8];
  ssize_t length = read(lock_, port, sizeof port);
  close(lock_);
  throw std::runtime_error(
      "a service is already running with " + data.string() +
      (length > 0 ? ", on port " + std::string(port, std::size_t(length)) : ""));
}
DataLock::~DataLock() { close(lock_); }

void DataLock::writePort(std::uint16_t port) {
  std::string number = std::to_string(port);
  if (write(lock_, number.data(), number.size()) < 0) base::log("the port can't be written to the lock file");
}

static void syncToDisk(const fs::path& file) {
  int opened = open(file.c_str(), O_RDONLY | O_CLOEXEC);
  bool isSafe = opened >= 0 && fsync(opened) == 0;
  close(opened);
  if (!isSafe) throw std::runtime_error(file.string() + " can't be written");
}

static void requireFile(const fs::path& file) {
  if (!fs::is_regular_file(file)) throw std::runtime_error("there is no file " + file.string());
}

// Until the copy is complete, its name ends with ".part".
void copyData(const fs::path& data, const fs::path& copy) {
  requireFile(data);
  if (fs::exists(copy)) throw std::runtime_error(copy.string() + " already exists");
  fs::path incomplete = withSuffix(copy, ".part");
  removeData(incomplete);
  try {
    Database from(data, Database::Shared);
    from.rejectNewerVersion();  // an older service can't run with a copy
    from.run("vacuum into ?", {incomplete.string()});
    syncToDisk(incomplete);
  } catch (...) {  // the disk may be full, and the service needs the space
    removeData(incomplete);
    throw;
  }
  fs::rename(incomplete, copy);
}

// Everything in the folder, also behind links: the operator may have linked the packs from another disk.
static fs::recursive_directory_iterator contents(const fs::path& folder) {
  return fs::recursive_directory_iterator(folder, fs::directory_options::follow_directory_symlink);
}

static void copyFolder(const fs::path& from, const fs::path& to) {
  fs::create_directory(to);
  for (const auto& entry : contents(from)) {
    if (entry.path().extension() == ".dpkg-new") continue;  // during an update, the settings of the next version
    const fs::path copy = to / entry.path().lexically_relative(from);
    if (entry.is_directory()) {
      fs::create_directory(copy);
      fs::permissions(copy, entry.status().permissions());  // the service must be able to read a restored folder
    } else if (entry.is_regular_file()) {  // some editors mark open files with a link that leads nowhere
      fs::copy_file(entry, copy, fs::copy_options::overwrite_existing);
      syncToDisk(copy);
    }
  }
}

// Deletes the oldest backups, so that those of 13 days remain, apart from those of `today`. This happens before the new
// backup is made. Afterwards, it would delete the new one itself if the clock had been set back.
static void makeRoom(const fs::path& backups, const std::string& today) {
  constexpr std::size_t kKeptDays = 14;
  static const std::regex kName(R"((\d{4}-\d\d-\d\d)(\.\d+)?)");  // a backup with another name was renamed to keep it
  std::map<std::string, std::vector<fs::path>> days;
  for (const auto& entry : fs::directory_iterator(backups)) {
    const std::string name = entry.path().filename();
    if (std::smatch parts; std::regex_match(name, parts, kName)) days[parts[1]].push_back(entry.path());
  }
  days.erase(today);
  for (; days.size() >= kKeptDays; days.erase(days.begin()))
    for (const fs::path& backup : days.begin()->second) fs::remove_all(backup);
}

void backUp(const fs::path& data, const fs::path& settings, const fs::path& backups) {
  requireFile(data);
  fs::create_directories(backups);
  // Waits if another backup is being made, for example by an update.
  const std::unique_ptr<DIR, int (*)(DIR*)> lock(opendir(backups.c_str()), closedir);
  if (!lock || flock(dirfd(lock.get()), LOCK_EX) != 0) throw std::runtime_error(backups.string() + " can't be locked");
  std::time_t time = platform::Clock::wall() / 1000;
  auto name = [&] { return fmt::format("{:%F.%H%M%S}", fmt::gmtime(time)); };
  makeRoom(backups, name().substr(0, name().find('.')));
  const fs::path unfinished = backups / "unfinished";
  fs::remove_all(unfinished);
  std::uintmax_t size = fs::file_size(data);
  for (const auto& entry : contents(settings))
    if (entry.is_regular_file()) size += entry.file_size();
  if (fs::space(backups).available / 2 < size)  // the service needs the rest to save changes
    throw std::runtime_error("no backup was made: it would take more than half of the free space on the disk");
  try {
    fs::create_directory(unfinished);
    copyData(data, unfinished / "service.db");
    copyFolder(settings, unfinished / "settings");
    if (!(std::ofstream(unfinished / "key") << core::GameKey << std::endl))
      throw std::runtime_error("the key can't be written");
    syncToDisk(unfinished / "key");
  } catch (...) {
    fs::remove_all(unfinished);
    throw;
  }
  while (fs::exists(backups / name())) ++time;
  fs::rename(unfinished, backups / name());
}

// Continues with higher login numbers than any that were given since the copy was made. If numbers were given again, a
// device with old changes could seem to know the newest progress, and overwrite it. The numbers continue with the time
// in ms. It grows faster than the number of logins, so this works for any number of copies, in any order.
static void skipLoginNumbers(Database& data) {
  const std::int64_t now = platform::Clock::wall();
  // Copies from older versions of the service lack this table, and must stay readable for them.
  if (data.row("select 1 from sqlite_master where name = 'own_device'"))
    data.run(
        "update own_device set last = last + max(? - a.sign_ins, 0) from account a where a.id = own_device.account",
        {now});
  data.run("update account set sign_ins = max(sign_ins, ?)", {now});
}

void restoreData(const fs::path& copy, const fs::path& data) {
  DataLock lock(data);
  fs::path next = withSuffix(data, ".next"), before = withSuffix(data, ".before");
  for (int number = 2; fs::exists(before); ++number) before = withSuffix(data, ".before" + std::to_string(number));
  removeData(next);
  copyData(copy, next);
  try {
    Database restored(next, Database::Shared);
    bool isWhole = restored.row("pragma quick_check").at(0).text() == "ok" &&
                   restored.row("select count(*) from sqlite_master where name = 'account'").at(0).integer() == 1;
    if (!isWhole) throw std::runtime_error(copy.string() + " isn't a complete copy of a service's data");
    // End all sessions. A game that went on would only upload the records that change. The profile would then be a
    // mixture of old and new records, for example with the money of today, but the items of the copy.
    restored.run("update account set token = ''");
    skipLoginNumbers(restored);
  } catch (...) {
    removeData(next);
    throw;
  }
  removeData(before);
  for (const char* suffix : kSuffixes)
    if (fs::exists(withSuffix(data, suffix))) fs::rename(withSuffix(data, suffix), withSuffix(before, suffix));
  giveToFolderOwner(next);
  fs::rename(next, data);
}

void createData(const fs::path& data, const fs::path& settings, const fs::path& backups) {
  if (fs::exists(data)) return;
  // The newest may have been copied here only in part. Without a complete one, `restoreData` throws an exception.
  std::pair<bool, fs::path> best;
  if (fs::exists(backups))
    for (const fs::path& backup : fs::directory_iterator(backups))
      if (std::isdigit(backup.filename().string()[0]))
        best = std::max(best, {fs::exists(backup / "service.db"), backup});
  const fs::path& newest = best.second;
  if (newest.empty()) {
    Database{data};
    giveToFolderOwner(data);
    return;
  }
  base::log("restoring the backup {}", newest.string());
  // The data comes last. If something fails before, the next call tries again.
  copyFolder(newest / "settings", settings);
  restoreData(newest / "service.db", data);
}

// Returns a description of each player with this name. Several players may have the same nickname; their scores show
// which of them is the one in the rankings.
static std::string playersIn(Database& data, const std::string& name) {
  std::string found;
  data.each(
      "select a.name || ', nickname ' || nickname || ': account ' || a.id || ', registered ' || date(made, 'unixepoch')"
      " || ifnull(', last online ' || date(nullif(last_day, 0) * 86400, 'unixepoch'), '')"
      " || ', CP ' || ifnull(cast(baby.value as integer), 0) || ' in Baby Mode, '"
      " || ifnull(cast(mustache.value as integer), 0) || ' in Mustache Mode'"
      " || ', elixir ' || ifnull(cast(elixir.value as integer), ?4)"
      " || ifnull(', versus points ' || (select group_concat(first, ' ') from (select distinct first from score"
      " where account = a.id and board in (?5, ?5 + 1) order by first desc)), '')"
      " || ifnull(', Clean Sweep points ' || (select group_concat(first, ' ') from (select distinct first from score"
      " where account = a.id and board not in (?5, ?5 + 1) order by first desc)), '')"
      " || iif(struck, ', excluded from the rankings', '')"
      " || ifnull((select group_concat(char(10) || '  paid for ' || product || ' on ' || date(time, 'unixepoch')"
      " || ', order ' || id, '') from purchase where account = a.id), '')"
      " from (select * from account where name = ?1 or substr(nickname, 1, length(?1)) = ?1 collate nocase"
      " order by name = ?1 desc, nickname = ?1 desc, length(nickname), id limit 20) a"
      " left join record baby on baby.account = a.id and baby.key = ?2"
      " left join record mustache on mustache.account = a.id and mustache.key = ?2 + 100"
      " left join record elixir on elixir.account = a.id and elixir.key = ?3"
      " order by name = ?1 desc, nickname = ?1 desc, length(nickname), a.id",
      {name, int(Player::STORAGE_KEY_TYPE_GOLD), int(Player::STORAGE_KEY_TYPE_DIAMOND),
       // The elixir of new players, whose games haven't uploaded this record yet.
       profile::PlayerInitData::initDefaultDiamond(true), int(Player::STORAGE_KEY_PVP_RANK_TOTAL_SCORE)},
      [&](const base::Value& row) { found += row.at(0).text() + "\n"; });
  return found;
}

// Does the same for a file of an older version of the service, which lacks some of the columns. That service may still
// be running, so this makes a temporary copy and updates its tables, not those of the file.
static std::string playersInOlder(const fs::path& data, const std::string& name) {
  fs::path updatedCopy = withSuffix(data, ".today");
  removeData(updatedCopy);
  copyData(data, updatedCopy);
  std::string found;
  {
    Database copy(updatedCopy);
    found = playersIn(copy, name);
  }
  removeData(updatedCopy);
  return found;
}

std::string describePlayers(const fs::path& data, const std::string& name) {
  Database file(data, Database::Shared);
  std::string found = file.isCurrentVersion() ? playersIn(file, name) : playersInOlder(data, name);
  if (found.empty()) throw std::runtime_error("there is no player with the name " + name);
  return found;
}

// Names with "_" belong to devices and to users of social networks. They are excluded: nobody types their passwords,
// and a device couldn't log in with a new one.
std::string resetPassword(const fs::path& data, const std::string& name) {
  constexpr std::size_t kLength = 10;
  std::string password = online::randomId().substr(0, kLength), hash = passwordHash(password);
  // An account with an empty hash would count as one without a password, and nobody could log in any more.
  if (hash.empty()) throw std::runtime_error("the password can't be hashed; is there enough memory?");
  Database file(data, Database::Shared);
  file.run(
      "update account set password = ?, token = '' where name = ? and password != '' and name not glob '*_*'",
      {hash, name});
  if (!file.changedRows()) throw std::runtime_error("there is no account with a password and the name " + name);
  return password;
}

void strike(const fs::path& data, const std::string& name, bool isStruck) {
  Database file(data, Database::Shared);
  file.run("update account set struck = ? where name = ?", {int(isStruck), name});
  if (!file.changedRows()) throw std::runtime_error("there is no player with the name " + name);
}

}  // namespace service
