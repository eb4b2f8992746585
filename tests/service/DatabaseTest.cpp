#include "service/Database.h"

#include "Sandbox.h"

using service::Database;

// A file of the first services has no number, and lacks what came later.
TEST_F(Sandbox, FilesOfOlderServicesGrow) {
  std::filesystem::path file = folder / "old.db";
  {
    Database old(file);
    old.run("insert into purchase (id, account, product, time) values ('o1', 7, 'money001', 1)");
    for (const char* change :
         {"drop index struck", "alter table account drop column struck", "pragma user_version = 0"})
      old.run(change);
  }
  for (int start = 0; start < 2; ++start) {
    Database grown(file);
    EXPECT_EQ(grown.row("select count(struck) from account").at(0).integer(), 0);
    EXPECT_EQ(grown.row("select account from purchase").at(0).integer(), 7);
  }
  Database(file).run("pragma user_version = 999");
  EXPECT_THROW(Database{file}, std::runtime_error);
}
