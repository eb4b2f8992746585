#include "service/Database.h"

#include <thread>

#include "FullDisk.h"
#include "Sandbox.h"

using service::Database;
using DatabaseTest = Sandbox;

// A database made by the first version of the service has no version number, and lacks the columns added since.
TEST_F(DatabaseTest, OlderDatabasesAreUpgraded) {
  std::filesystem::path file = folder / "old.db";
  std::ofstream(file) << "";
  Database(file, Database::Shared)
      .run(
          "create table purchase (id text primary key, account integer not null, product text not null,"
          " time integer not null) without rowid");
  Database(file, Database::Shared).run("insert into purchase values ('o1', 7, 'money001', 1)");
  for (int start = 0; start < 2; ++start) {
    base::Value row = Database(file).row("select account, device from purchase");
    EXPECT_EQ(row.at(0).integer(), 7);
    EXPECT_EQ(row.at(1).text(), "");
  }
  Database(file).run("pragma user_version = 999");
  EXPECT_THROW(Database{file}, std::runtime_error);
}

TEST_F(DatabaseTest, FailedQueryAffectsNoOther) {
  Database data(":memory:");
  constexpr const char* kQuery = "select value from json_each(?)";
  auto fail = [](const base::Value&) { throw std::runtime_error("failed"); };
  EXPECT_THROW(data.each(kQuery, {"[1,2]"}, fail), std::runtime_error);
  EXPECT_EQ(data.row(kQuery, {"[3]"}).at(0).integer(), 3);
  for (const Database::Values& wrong : {Database::Values{}, {"[3]", 4}})
    EXPECT_THROW(data.row(kQuery, wrong), std::invalid_argument);
  EXPECT_THROW(data.run("delete from score; delete from account"), std::invalid_argument);
}

// If the disk becomes full during a change, SQLite also undoes the earlier ones. They must not be confirmed.
TEST_F(DatabaseTest, ChangesAreSavedTogetherOrNotAtAll) {
  Database data(folder / "data.db");
  data.run("pragma cache_size = 1");  // so that SQLite writes before the commit
  auto save = [&](const std::string& id, std::size_t size) {
    data.atomically([&] {
      data.run("insert into purchase (id, account, product, time) values (?, 1, ?, 0)", {id, std::string(size, 'x')});
    });
  };
  save("small", 1);
  withFullDisk(100'000, [&] { EXPECT_THROW(save("large", 1'000'000), std::runtime_error); });
  EXPECT_THROW(save("next", 1), std::runtime_error);
  EXPECT_FALSE(data.commit());
  save("next", 1);
  EXPECT_TRUE(data.commit());
  EXPECT_EQ(data.row("select group_concat(id) from purchase").at(0).text(), "next");
}

// For example, the operator's command `--strike` may write to the database while the service saves.
TEST_F(DatabaseTest, WriteWaitsForAnotherProcess) {
  Database own(folder / "data.db"), other(folder / "data.db", Database::Shared);
  other.run("begin immediate");
  std::thread writing([&] {
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    other.run("commit");
  });
  EXPECT_NO_THROW(own.atomically([&] {
    own.row("select id from account");
    own.run("insert into purchase (id, account, product, time) values ('1', 1, '', 0)");
  }));
  EXPECT_TRUE(own.commit());
  writing.join();
}
