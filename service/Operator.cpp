#include "service/Operator.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include <stdexcept>

#include "base/Log.h"
#include "rules/online/Wire.h"
#include "rules/profile/Player.h"
#include "rules/profile/PlayerInitData.h"
#include "service/Database.h"
#include "service/Secrets.h"

namespace service {

namespace fs = std::filesystem;
using profile::Player;

static fs::path beside(const fs::path& file, const std::string& ending) { return file.string() + ending; }

// What a database had not yet taken in when its program was killed lies in others beside it. They would ruin any file
// that takes its name.
constexpr const char* kParts[] = {"", "-wal", "-shm", "-journal"};

static void removeData(const fs::path& file) {
  for (const char* part : kParts) fs::remove(beside(file, part));
}

// A file that an administrator makes in the service's folder must belong to the service's user, too.
static void handOver(const fs::path& file) {
  struct stat folder;
  bool isKnown = stat(fs::absolute(file).parent_path().c_str(), &folder) == 0;
  if (isKnown && geteuid() == 0 && chown(file.c_str(), folder.st_uid, folder.st_gid) != 0)
    throw std::runtime_error(file.string() + " can't be handed over to the service");
}

Held::Held(const fs::path& data) {
  if (data.has_parent_path()) fs::create_directories(data.parent_path());
  fs::path file = beside(data, ".lock");  // a file of its own: closing the data file would end SQLite's locks on it
  lock_ = open(file.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600);
  if (lock_ < 0) throw std::runtime_error(file.string() + " can't be written");
  handOver(file);
  if (flock(lock_, LOCK_EX | LOCK_NB) == 0) {
    fs::resize_file(file, 0);
    return;
  }
  char port[8];
  ssize_t length = read(lock_, port, sizeof port);
  close(lock_);
  throw std::runtime_error(
      "a service runs with " + data.string() +
      (length > 0 ? ", on port " + std::string(port, std::size_t(length)) : ""));
}
Held::~Held() { close(lock_); }

void Held::hearsOn(std::uint16_t port) {
  std::string number = std::to_string(port);
  if (write(lock_, number.data(), number.size()) < 0) base::log("the port can't be written beside the data");
}

static void makeSafe(const fs::path& file) {
  int opened = open(file.c_str(), O_RDONLY | O_CLOEXEC);
  bool isSafe = opened >= 0 && fsync(opened) == 0;
  close(opened);
  if (!isSafe) throw std::runtime_error(file.string() + " can't be written");
}

static void requireFile(const fs::path& file) {
  if (!fs::is_regular_file(file)) throw std::runtime_error("there is no file " + file.string());
}

// The copy gets its name only when it is complete.
void copyData(const fs::path& data, const fs::path& copy) {
  requireFile(data);
  if (fs::exists(copy)) throw std::runtime_error(copy.string() + " exists already");
  fs::path part = beside(copy, ".part");
  removeData(part);
  try {
    Database(data, Database::Visited).run("vacuum into ?", {part.string()});
    makeSafe(part);
  } catch (...) {  // the disk may be full now, and the service needs it
    removeData(part);
    throw;
  }
  fs::rename(part, copy);
}

void restoreData(const fs::path& copy, const fs::path& data) {
  Held held(data);
  requireFile(copy);
  fs::path next = beside(data, ".next"), before = beside(data, ".before");
  for (int number = 2; fs::exists(before); ++number) before = beside(data, ".before" + std::to_string(number));
  removeData(next);
  copyData(copy, next);
  try {
    Database restored(next, Database::Visited);
    bool isWhole = restored.row("pragma quick_check").at(0).text() == "ok" &&
                   restored.row("select count(*) from sqlite_master where name = 'account'").at(0).integer() == 1;
    if (!isWhole) throw std::runtime_error(copy.string() + " is no whole copy of a service's data");
    // A player who went on would upload only what changes: today's purse, say, beside what he had then.
    restored.run("update account set token = ''");
  } catch (...) {
    removeData(next);
    throw;
  }
  removeData(before);
  for (const char* part : kParts)
    if (fs::exists(beside(data, part))) fs::rename(beside(data, part), beside(before, part));
  handOver(next);
  fs::rename(next, data);
}

// Nicknames aren't unique, so the scores tell who of them it is that stands in the ranks.
static std::string playersIn(Database& data, const std::string& name) {
  std::string found;
  data.each(
      "select a.name || ', seen as ' || nickname || ': account ' || a.id || ', since ' || date(made, 'unixepoch')"
      " || ifnull(', last here ' || date(nullif(last_day, 0) * 86400, 'unixepoch'), '')"
      " || ', CP ' || ifnull(cast(baby.value as integer), 0) || ' in Baby Mode, '"
      " || ifnull(cast(mustache.value as integer), 0) || ' in Mustache Mode'"
      " || ', elixir ' || ifnull(cast(elixir.value as integer), ?4)"
      " || ifnull(', points in versus ' || (select group_concat(first, ' ') from (select distinct first from score"
      " where account = a.id and board in (?5, ?5 + 1) order by first desc)), '')"
      " || ifnull(', in Clean Sweep ' || (select group_concat(first, ' ') from (select distinct first from score"
      " where account = a.id and board not in (?5, ?5 + 1) order by first desc)), '')"
      " || iif(struck, ', off the ranks', '')"
      " || ifnull((select group_concat(char(10) || '  paid for ' || product || ' on ' || date(time, 'unixepoch')"
      " || ', order ' || id, '') from purchase where account = a.id), '')"
      " from (select * from account where name = ?1 or substr(nickname, 1, length(?1)) = ?1 collate nocase"
      " order by name = ?1 desc, nickname = ?1 desc, length(nickname), id limit 20) a"
      " left join record baby on baby.account = a.id and baby.key = ?2"
      " left join record mustache on mustache.account = a.id and mustache.key = ?2 + 100"
      " left join record elixir on elixir.account = a.id and elixir.key = ?3"
      " order by name = ?1 desc, nickname = ?1 desc, length(nickname), a.id",
      {name, int(Player::STORAGE_KEY_TYPE_GOLD), int(Player::STORAGE_KEY_TYPE_DIAMOND),
       profile::PlayerInitData::initDefaultDiamond(true),  // games upload what has changed
       int(Player::STORAGE_KEY_PVP_RANK_TOTAL_SCORE)},
      [&](const base::Value& row) { found += row.at(0).text() + "\n"; });
  return found;
}

// A file from before an update lacks some of what is asked for. It stays as it is, since a service may have it open; a
// copy of it is brought up to date.
static std::string playersInOlder(const fs::path& data, const std::string& name) {
  fs::path today = beside(data, ".today");
  removeData(today);
  copyData(data, today);
  std::string found;
  {
    Database copy(today);
    found = playersIn(copy, name);
  }
  removeData(today);
  return found;
}

std::string playersNamed(const fs::path& data, const std::string& name) {
  requireFile(data);
  Database file(data, Database::Visited);
  std::string found = file.isOfToday() ? playersIn(file, name) : playersInOlder(data, name);
  if (found.empty()) throw std::runtime_error("nobody has the name " + name);
  return found;
}

// Names with a "_" are those of devices and networks. No player types one, and a device would no longer get in.
std::string newPassword(const fs::path& data, const std::string& name) {
  constexpr std::size_t kLetters = 10;
  requireFile(data);
  std::string password = online::uniqueNumber().substr(0, kLetters);
  Database file(data, Database::Visited);
  file.run(
      "update account set password = ?, token = '' where name = ? and password != '' and name not glob '*_*'",
      {passwordDigest(password), name});
  if (!file.changed()) throw std::runtime_error("nobody signs in with a password as " + name);
  return password;
}

void strike(const fs::path& data, const std::string& name, bool isStruck) {
  requireFile(data);
  Database file(data, Database::Visited);
  file.run("update account set struck = ? where name = ?", {int(isStruck), name});
  if (!file.changed()) throw std::runtime_error("nobody has the name " + name);
}

}  // namespace service
