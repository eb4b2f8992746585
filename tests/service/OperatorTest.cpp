/*
 * Checks the tools that work on the service's files from outside it: copying, restoring, backing
 * up, describing players and resetting passwords, as well as the parser for letters. Clients
 * change the data through a live service, then the tools open the same "service.db" in `folder`,
 * and the results are read back with SQL, with the tools or with further requests. Time is stepped
 * by hand, so dates such as 2031-02-28 are exact, and the order of steps decides what each copy
 * contains. Failures are provoked with cut-off files, leftovers of killed commands, a full disk
 * and a memory limit, and the checks afterwards look for lost data and stray files.
 */
#include "service/Operator.h"

#include <sys/resource.h>
#include <sys/stat.h>
#include <unistd.h>

#include <thread>

#include "FullDisk.h"
#include "engine/core/GameKey.h"
#include "rules/online/LetterTable.h"
#include "service/Online.h"

using namespace online;
using OperatorTest = Online;

TEST_F(OperatorTest, CopyOfTheDataIsCompleteAndCanBeRestored) {
  std::filesystem::path data = folder / "service.db", copy = folder / "copy.db";
  auto anna = player(), tablet = player();
  anna->initClient(0, 0, "phone");
  tablet->initClient(0, 0, "tablet");
  awaitAnswer([&](auto answer) { anna->registerAccount("anna", "secret", "", "", "", answer); });
  // The first copy is taken with this value and the database goes on to a longer one. Each later
  // check can tell by "old" or by 100,000 characters which state it has in front of it.
  ask(anna, kSaveData, {998, "old"});
  // The leftover must not stop the next copy, which has to succeed here.
  std::ofstream(copy.string() + ".part") << "a copy that was killed";
  service::copyData(data, copy);
  // An existing copy is not overwritten.
  EXPECT_THROW(service::copyData(data, copy), std::runtime_error);
  ask(anna, kSaveData, {998, std::string(100'000, 'x')});
  {
    // Holding the lock stands for a service that is using the data, so restoring must refuse. The
    // lock is released at the end of this block.
    service::DataLock running(data);
    EXPECT_THROW(service::restoreData(copy, data), std::runtime_error);
  }
  // A killed service leaves its last changes in a "-wal" file. They must not be applied to the restored copy.
  for (const char* ending : {"", "-wal"})
    std::filesystem::copy_file(data.string() + ending, (folder / "killed.db").string() + ending);
  // Three files that must not be restored: one cut in half, one with a schema number above what
  // the service knows, and one that is a proper database but lacks a table.
  service::copyData(data, folder / "half.db");
  std::filesystem::resize_file(folder / "half.db", std::filesystem::file_size(folder / "half.db") / 2);
  service::copyData(data, folder / "newer.db");
  service::Database(folder / "newer.db", service::Database::Shared).run("pragma user_version = 999");
  service::Database(folder / "another's.db").run("drop table account");
  for (const char* wrong : {"half.db", "newer.db", "another's.db"}) {
    EXPECT_THROW(service::restoreData(folder / wrong, folder / "killed.db"), std::runtime_error) << wrong;
    // The refusal must come before anything is replaced, so neither the old data has been moved
    // aside nor a prepared file left over.
    EXPECT_FALSE(std::filesystem::exists(folder / "killed.db.before")) << wrong;
    EXPECT_FALSE(std::filesystem::exists(folder / "killed.db.next")) << wrong;  // could be as large as the database
  }
  {  // leaves a journal behind, as if another restore had been killed while it wrote
    service::copyData(data, folder / "other.db");
    service::Database other(folder / "other.db", service::Database::Shared);
    // With so small a cache, SQLite has to write changed pages to the file before the transaction
    // ends. That puts a filled journal on the disk, which is copied inside the transaction because
    // it is gone after the commit. Under the name of the file that a restore prepares, SQLite
    // would take it for that file's own journal and roll its pages back into it.
    other.run("pragma cache_size = 1");
    other.atomically([&] {
      other.run("update record set value = replace(value, 'x', 'y')");
      std::filesystem::copy_file(folder / "other.db-journal", folder / "killed.db.next-journal");
    });
  }
  // The second restore below picks the name "killed.db.before2". If this stale file stayed beside
  // it, SQLite could take it for that database's own log.
  std::ofstream(folder / "killed.db.before2-wal") << "from an earlier restore, whose old data the operator has deleted";
  // Restores twice, as an operator does who picked the wrong copy first. Both replaced databases are kept.
  for (int times = 0; times < 2; ++times) service::restoreData(copy, folder / "killed.db");
  EXPECT_TRUE(std::filesystem::exists(folder / "killed.db.before2"));
  EXPECT_FALSE(std::filesystem::exists(folder / "killed.db.before2-wal"));
  // The first restore set aside the original data, so the value saved last must still be in it.
  // The second one set aside the result of the first.
  EXPECT_EQ(
      service::Database(folder / "killed.db.before").row("select length(value) from record where key = 998").at(0),
      100'000);
  {
    service::Database restored(folder / "killed.db");
    EXPECT_EQ(restored.row("select value from record where key = 998").at(0).text(), "old");
    EXPECT_EQ(restored.row("pragma integrity_check").at(0).text(), "ok");
  }
  // Restoring ends all sessions. Otherwise a running game would upload its newer records one by one into the restored
  // profile, and the player could own things from both.
  service = nullptr;
  // The order matters: the old service is gone before its file is replaced, and `restart` then
  // reads the restored data, with nothing kept in memory from before.
  service::restoreData(copy, data);
  restart();
  EXPECT_EQ(ask(anna, kSaveData, {0, "201"}).code, Client::REQUEST_RESULT_TOKEN_ERROR);
  // The service continues with much higher login numbers, but still knows her phone.
  ask(tablet, kLogin, {"anna", "secret", 2});
  // One row is the phone, which came back with the copy, and the other is the tablet, which has
  // just logged in. If the login had taken over the phone's row, there would be 1.
  EXPECT_EQ(service::Database(data).row("select count(*) from own_device").at(0).integer(), 2);
}

// Gives each test a database with one player, a folder of settings and a place for backups. The
// backup folder isn't created here, so the first backup has to do that, and `names` throws until
// then.
struct BackupTest : Online {
  void back() const { service::backUp(data, settings, backups); }
  // The set is sorted, and the names start with the date, so the first dated name is the oldest
  // backup and the last one is the newest.
  std::set<std::string> names() const {
    std::set<std::string> names;
    for (const auto& entry : std::filesystem::directory_iterator(backups)) names.insert(entry.path().filename());
    return names;
  }
  void SetUp() override {
    Online::SetUp();
    // The paths build on `folder`, so they are set after the base class has done its part.
    data = folder / "service.db", settings = folder / "settings", backups = folder / "backups";
    std::filesystem::create_directories(settings);
    registerPlayer("anna");
  }
  std::filesystem::path data, settings, backups;
};

TEST_F(BackupTest, KeepsTheLastDays) {
  constexpr double kDay = 86'400'000;
  back();  // on February 28
  // Both backups fall on 10:00:00. The second can't have the same name, so it takes the next
  // second, 100001.
  back();
  EXPECT_EQ(names(), (std::set<std::string>{"2031-02-28.100000", "2031-02-28.100001"}));
  // A name that isn't just date and time marks a backup that the operator wants to keep, so
  // cleaning up must pass it over.
  std::filesystem::rename(backups / "2031-02-28.100001", backups / "2031-02-28 before the party");
  for (int days = 0; days < 14; ++days) {
    platform::Clock::step(kDay);
    back();
  }
  back();  // the second on this day
  auto kept = names();
  // March 1 to 14 gives 14 backups, the second one on the last day makes 15, and the renamed one
  // 16. The other one of February 28 has been deleted.
  EXPECT_EQ(kept.size(), 16u);
  EXPECT_EQ(*kept.begin(), "2031-02-28 before the party");
  EXPECT_EQ(*std::next(kept.begin()), "2031-03-01.100000");
  EXPECT_EQ(*kept.rbegin(), "2031-03-14.100001");

  platform::Clock::setWall(1000);  // the server has started, and doesn't know the time yet
  // A backup that fails, here for want of a database, must not cost an older one its place.
  EXPECT_THROW(service::backUp(folder / "lost.db", settings, backups), std::runtime_error);
  EXPECT_EQ(names(), kept);
  back();
  // The new backup is named after the wrong clock, one second into 1970, and sorts before all
  // others. Deleting simply the lowest name would remove the backup just made. Instead, the one of
  // March 1 has to go.
  kept.erase("2031-03-01.100000");
  kept.insert("1970-01-01.000001");
  EXPECT_EQ(names(), kept);
}

TEST_F(BackupTest, NeedsFreeSpace) {
  back();
  const auto kept = names();
  withFullDisk(10'000, [&] { EXPECT_THROW(back(), std::runtime_error); });
  EXPECT_EQ(names(), kept);
  std::ofstream(settings / "pack.zip") << "";
  // The file claims all the free space, but resizing writes no data, so on common Linux file
  // systems it takes up next to nothing.
  std::filesystem::resize_file(settings / "pack.zip", std::filesystem::space(folder).available);
  std::string error;
  withFullDisk(10'000, [&] {  // otherwise, a faulty backup would fill the disk
    try {
      back();
    } catch (const std::exception& thrown) {
      error = thrown.what();
    }
  });
  // The text is compared because running into the full disk would throw as well. The test must see
  // that the backup was refused for its size beforehand.
  EXPECT_NE(error.find("more than half of the free space"), error.npos) << error;
  EXPECT_EQ(names(), kept);
}

TEST_F(BackupTest, TwoAtOnceAreBothComplete) {
  std::vector<std::thread> running;
  // Both threads start within the same second and so compete for one name.
  for (int i = 0; i < 2; ++i) running.emplace_back([&] { EXPECT_NO_THROW(back()); });
  for (std::thread& one : running) one.join();
  EXPECT_EQ(names().size(), 2u);
  // Describing a player throws if she isn't found, so this shows that each database can be read
  // and has its content.
  for (const std::string& name : names())
    EXPECT_NO_THROW(service::describePlayers(backups / name / "service.db", "anna"));
}

TEST_F(BackupTest, NewServerBeginsWithTheNewest) {
  // The packs are reached through a link to another disk. A new server doesn't have that disk, so
  // the backup needs the files themselves.
  std::filesystem::create_directories(folder / "another disk");
  std::ofstream(folder / "another disk/dynamic.xml") << "<DYNAMIC/>";
  std::filesystem::create_symlink(folder / "another disk", settings / "packs");
  // This link leads nowhere, and must not make the backup fail.
  std::filesystem::create_symlink("root@server.123", settings / ".#letters.tsv");  // an editor's mark
  std::filesystem::create_directories(backups / "unfinished/settings");            // from a backup that was killed
  std::ofstream(backups / "unfinished/service.db") << "half";
  std::ofstream(settings / "options") << "old";
  std::ofstream(settings / "options.dpkg-new") << "from the next version";
  // The two backups differ in the options and in Bert, who is only in the second. Finding him and
  // "new" on the new server proves that the newest one was used.
  back();
  std::ofstream(settings / "options") << "new";
  registerPlayer("bert");
  back();
  // Relies on `backUp` having removed "unfinished", which would otherwise be the last name, since
  // letters sort after digits.
  const std::filesystem::path newest = backups / *names().rbegin(), server = folder / "new server";
  EXPECT_EQ(std::filesystem::file_size(newest / "key"), core::GameKey.size() + 1);
  EXPECT_FALSE(std::filesystem::exists(newest / "settings/options.dpkg-new"));

  std::filesystem::create_directories(server / "settings");
  std::ofstream(server / "settings/options") << "from the package";
  // Root installs the service, which runs as another user. That user owns the folder.
  EXPECT_EQ(chown(server.c_str(), 1, 1), geteuid() ? -1 : 0);
  auto create = [&](const auto& from) { service::createData(server / "service.db", server / "settings", from); };
  // Only a part of this backup was copied to the server. If there is no other, players must not meet an empty service.
  std::filesystem::create_directories(folder / "copied/2031-03-01.043000/settings");
  EXPECT_THROW(create(folder / "copied"), std::runtime_error);
  EXPECT_FALSE(std::filesystem::exists(server / "service.db"));
  // The incomplete backup has the latest date of all, and "unfinished" now has every file but a
  // database cut to 10,000 bytes. Both must be passed over for the newest complete one.
  std::filesystem::copy(folder / "copied", backups, std::filesystem::copy_options::recursive);
  std::filesystem::copy(newest, backups / "unfinished", std::filesystem::copy_options::recursive);
  std::filesystem::resize_file(backups / "unfinished/service.db", 10'000);
  const mode_t mask = umask(077);  // as in the program
  create(backups);
  umask(mask);
  // Without any backup, the service starts with an empty database, as the count at the end
  // confirms.
  service::createData(server / "first.db", settings, folder / "no backups");
  for (const char* name : {"service.db", "service.db.lock", "first.db"}) {
    struct stat file;
    EXPECT_EQ(stat((server / name).c_str(), &file), 0);
    // Files made by root must be handed to the owner of the folder, including the lock, or the
    // service couldn't open them.
    EXPECT_EQ(file.st_uid, geteuid() ? geteuid() : 1) << name;
  }
  service::strike(server / "service.db", "bert", true);
  const std::string players = service::describePlayers(server / "service.db", "bert");
  EXPECT_TRUE(std::filesystem::exists(server / "settings/packs/dynamic.xml"));
  auto permissionsOf = [](const auto& file) { return std::filesystem::status(file).permissions(); };
  // The strict mask above would close the new folder to others, so the permissions have to be set
  // from the backup explicitly.
  EXPECT_EQ(permissionsOf(server / "settings/packs"), permissionsOf(settings / "packs"));
  std::string options;
  std::ifstream(server / "settings/options") >> options;
  EXPECT_EQ(options, "new");

  create(backups);  // by an update: the data stays
  EXPECT_EQ(service::describePlayers(server / "service.db", "bert"), players);
  EXPECT_EQ(service::Database(server / "first.db").row("select count(*) from account").at(0).integer(), 0);
}

TEST_F(OperatorTest, FindsPlayersByTheirNickname) {
  auto anna = registerPlayer("anna");
  EXPECT_TRUE(service::describePlayers(folder / "service.db", "anna")
                  .ends_with("CP 0 in Baby Mode, 0 in Mustache Mode, elixir 20\n"));
  ask(anna, kSaveAccountInfo, {"", "Dr. Frost"});
  // Record 0 is shown as the CP in Baby Mode, record 100 as those in Mustache Mode and record 1 as
  // the elixir.
  ask(anna, kSaveDataList, {R"({"0":"120","100":"70","1":"30"})"});
  ask(anna, kSaveNumeric, {20000, "120,9"});
  // Board 30002 is saved before 30001, yet the output has 4500 before 300: it follows the numbers
  // of the boards.
  ask(anna, kSaveNumeric, {30002, "300,0"});
  ask(anna, kSaveNumeric, {30001, "4500,0"});
  // The beginning of a nickname is enough.
  const std::string shown = service::describePlayers(folder / "service.db", "Dr. Fr");
  EXPECT_EQ(
      shown,
      "anna, nickname Dr. Frost: account 1, registered 2031-02-28, CP 120 in Baby Mode, 70 in Mustache Mode, elixir 30"
      ", versus points 120, Clean Sweep points 4500 300\n");
  EXPECT_EQ(service::describePlayers(folder / "service.db", "ANNA"), shown);
  // A player can't add a forged line to the output.
  ask(anna, kSaveData, {1, "30\n  paid for elixir_600 on 2031-02-28, order 1"});
  EXPECT_EQ(service::describePlayers(folder / "service.db", "anna"), shown);

  std::filesystem::path copy = folder / "copy.db";
  service::copyData(folder / "service.db", copy);
  {
    // Turns a current copy back into one of schema 18, to show that copies made by an older
    // service can still be read and restored.
    service::Database older(copy, service::Database::Shared);
    for (const char* step :
         {"alter table account drop column last_day", "drop table own_device", "drop table word",
          "create table word (account integer primary key, older text not null, newer text not null)",
          "create table device (account integer primary key, name text not null, since integer not null)",
          "pragma user_version = 18"})
      older.run(step);
  }
  std::ofstream(copy.string() + ".today") << "from a command that was killed";
  EXPECT_EQ(service::describePlayers(copy, "anna"), shown);
  EXPECT_FALSE(std::filesystem::exists(copy.string() + ".today"));  // it is as large as the database
  EXPECT_NO_THROW(service::restoreData(copy, folder / "restored.db"));

  EXPECT_THROW(service::describePlayers(copy, "nobody"), std::runtime_error);
  EXPECT_THROW(service::strike(folder / "service.db", "nobody", true), std::runtime_error);
  ask(registerPlayer("aaron"), kSaveAccountInfo, {"", "DR. FROSTY"});
  const std::string both = service::describePlayers(folder / "service.db", "dr. frost");
  // Both nicknames match regardless of case. Anna comes first although "aaron" sorts before her
  // name, so the output isn't in order of names.
  EXPECT_TRUE(both.starts_with(shown) && both.find("aaron") != both.npos) << both;
}

TEST_F(OperatorTest, ReplacesAForgottenPassword) {
  auto anna = registerPlayer("anna"), tablet = player("10.0.0.1"), copy = player("10.0.0.2");
  // `copy` is another device with a copy of the tablet's data, which includes the old password.
  for (auto& one : {tablet, copy}) one->initClient(0, 0, "hers");
  EXPECT_EQ(ask(tablet, kLogin, {"anna", "secret", 2}).code, 1);
  // Wrong guesses from her own device must not keep her from logging in with the new password.
  for (int i = 0; i < 10; ++i) ask(tablet, kLogin, {"anna", "guess", 2});
  std::string password = service::resetPassword(folder / "service.db", "Anna");
  // The old password fails from now on, and these attempts from elsewhere must not lock out the
  // tablet either.
  for (int i = 0; i < 20; ++i) EXPECT_LT(ask(copy, kLogin, {"anna", "secret", 2}).code, 0);
  EXPECT_EQ(ask(tablet, kLogin, {"anna", password, 2}).code, 1);
  ask(tablet, kAutologin, {"77_device", "", "", "its own", 10, 2, ""});
  for (const char* name : {"bert", "77_device"})
    EXPECT_THROW(service::resetPassword(folder / "service.db", name), std::runtime_error) << name;
}

TEST_F(OperatorTest, KeepsThePasswordIfMemoryIsShort) {
  auto anna = registerPlayer("anna");
  std::ifstream statistics("/proc/self/statm");
  rlim_t pages = 0;
  // The first number in this file is the size of the address space in pages, which the limit below
  // builds on.
  statistics >> pages;
  rlimit size, full;
  getrlimit(RLIMIT_AS, &size);
  constexpr rlim_t kFree = 4 << 20;  // enough for the database, but not for hashing a password
  // Only the soft limit is lowered. The hard one stays, since a process without privileges
  // couldn't raise it again afterwards.
  full = {pages * rlim_t(sysconf(_SC_PAGESIZE)) + kFree, size.rlim_max};
  setrlimit(RLIMIT_AS, &full);
  EXPECT_THROW(service::resetPassword(folder / "service.db", "anna"), std::runtime_error);
  setrlimit(RLIMIT_AS, &size);
  // The reset failed before it stored anything, so the old password is still valid. Logging in
  // needs memory for hashing too, hence the limit is lifted first.
  EXPECT_EQ(ask(player(), kLogin, {"anna", "secret", 2}).code, 1);
}

TEST(LetterTable, ReportsEachErrorAndKeepsTheOtherLetters) {
  LetterTable table(
      "id\tkind\tto\tattachment\ttopic en\tmessage en\n"
      "1\tnews\tall\t-\tOpen\tWelcome\t\t\n"
      "2\tnewss\tall\t-\tOpen\tWelcome\n"
      "3\tmail\tall\t{\"cp\":300\tHello\tA gift\n"
      "1\tnews\tall\t-\tAgain\tWelcome\n"
      "x\tnews\tall\t-\tOpen\tWelcome\n"
      "\t\t\r\n"
      "8\tnews\tall\t\tOpen\tWelcome\n"
      "10\tmail\tanna\t{\"elixer\":20}\tHello\tA gift\n"
      "11\tmail\tanna\t{\"items\":{\"hammer\":2}}\tHello\tA gift\n"
      "12\tmail\tanna\t{\"cp\":\"300 gold\"}\tHello\tA gift\n"
      "9\tmail\tanna\t{\"cp\":300,\"items\":{\"0\":2}}\tHello\tA gift\n"
      "13\tmail\tanna\t{\"items\":{\"13\":2}}\tHello\tA gift\n"
      "14\tnotice\tall\t-\tNew\tShow\n"
      "15\tnotice\tall\t{\"resUrl\":\"example.com/new.zip\"}\tNew\tShow\n"
      "16\tnotice\tall\t{\"resUrl\":\"https://example.com/new.zip\",\"cp\":300}\tNew\tShow\n"
      "7\tnotice\tall\t{\"resUrl\":\"https://example.com/new.zip\"}\tNew\tShow\n"
      "17\tnews\tweek two\t-\tOpen\tWelcome\n"
      "18\tnews\tWeek 2\t-\tOpen\tWelcome\n",
      {"en"}, LetterTable::itemNumbers("id\tname\n0\tcell generator\n1\thammer\n"));
  std::string lines;
  for (auto& error : table.errors) lines += std::to_string(error.line) + " ";
  EXPECT_EQ(lines, "3 4 5 6 8 9 10 11 13 14 15 16 18 19 ");
  ASSERT_EQ(table.letters.size(), 3u);
  EXPECT_EQ(table.letters[0].attachment, R"({"cp":300,"items":{"0":2}})");
}

TEST_F(OperatorTest, ServiceIsHealthyAgainOnceItCanSave) {
  // No answer within one turn of the loop, or an empty one, counts as unhealthy.
  auto isHealthy = [&] {
    std::optional<std::string> reply;
    service->ask("/health/", {}, [&](auto body) { reply = body; });
    platform::Loop::runOnce(1);
    return reply.has_value();
  };
  auto anna = registerPlayer("anna");
  EXPECT_TRUE(isHealthy());
  // Leaves room for 1,000 more bytes in the log, far too few for the 100,000 of the next save.
  withFullDisk(std::filesystem::file_size(folder / "service.db-wal") + 1000, [&] {
    ask(anna, kSaveData, {998, std::string(100'000, 'x')});
    EXPECT_FALSE(isHealthy());
  });
  withFullDisk(
      10'000, [&] { EXPECT_THROW(service::copyData(folder / "service.db", folder / "copy.db"), std::runtime_error); });
  EXPECT_FALSE(std::filesystem::exists(folder / "copy.db.part"));  // a leftover would keep the disk full
  // Nothing was restarted or saved in between, so the service has to notice by itself that the
  // disk has space again.
  EXPECT_TRUE(isHealthy());
}
