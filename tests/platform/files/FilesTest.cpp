/*
 * Checks how files, stores and requests behave when things go wrong: damaged or forbidden files, a
 * full disk, a killed process, a silent server. Tests work in a sandbox folder, and many put a
 * folder or file where the program wants to write, which makes that write fail. Open stores are
 * shared within the process, so a test calls `Store::closeAll` before it opens a store again to
 * see what the disk holds. Answers to requests arrive through `Request::deliver`, so tests call it
 * themselves or wait with `waitUntil`.
 */
#include <sys/wait.h>

#include <cmath>
#include <csignal>

#include "FullDisk.h"
#include "Sandbox.h"
#include "Server.h"
#include "base/Log.h"
#include "platform/files/Request.h"
#include "platform/files/Store.h"

using namespace platform;
using base::Value;

namespace {

using FilesTest = Sandbox;

}  // namespace

TEST_F(FilesTest, WrittenFilesReplaceInstalledOnes) {
  put("language/a.xml", "packed");
  auto place = Files::Place::Installation;
  EXPECT_EQ(base::asText(*Files::read(place, "./language/a.xml")), "packed");
  EXPECT_TRUE(Files::write(place, "language/a.xml", base::asBytes("fresh")));
  EXPECT_EQ(base::asText(*Files::read(place, "language/a.xml")), "fresh");
  // Each round leaves a fresh file for the next one. The first "1.0" removes it because no version
  // was known before, the second "1.0" keeps it, and "1.1" removes it again.
  for (auto [version, read] :
       {std::pair("1.0", "packed"), std::pair("1.0", "fresh"), std::pair("1.1", "packed")}) {  // 1.1: an update
    Files::removeOutdatedFiles(version);
    EXPECT_EQ(base::asText(*Files::read(place, "language/a.xml")), read);
    EXPECT_TRUE(Files::write(place, "language/a.xml", base::asBytes("fresh")));
  }
  // Only the written copy goes away, so the installed file shows up again.
  EXPECT_TRUE(Files::remove(place, "language/a.xml"));
  EXPECT_EQ(base::asText(*Files::read(place, "language/a.xml")), "packed");
  // The last path enters one folder but goes up two, so it ends outside as well.
  for (const char* bad : {"../x", "/etc/passwd", "a/../../x"}) {
    EXPECT_FALSE(Files::path(place, bad)) << bad;
    EXPECT_FALSE(Files::write(Files::Place::Storage, bad, {})) << bad;
  }
  // If a slash became %2F while a percent sign stayed as it is, both names would lead to the same
  // file.
  EXPECT_NE(Files::safeName("a/b"), Files::safeName("a%2Fb"));
}

TEST_F(FilesTest, StoresCanHaveLongNames) {
  // Common file systems allow 255 bytes for a name. The two names differ only in their last
  // letter, so simply cutting them off would merge the stores.
  const std::string longName(300, 'x');
  Store::open(longName)->set("count", 1);
  Store::open(longName + "y")->set("count", 2);
  EXPECT_TRUE(Store::canSave());
  Store::closeAll();
  EXPECT_EQ(Store::open(longName)->get("count").integer(), 1);
}

TEST_F(FilesTest, StoresKeepTypesAndShareTheirData) {
  // Zero, false and "0" are easily confused when they are saved as text, and so are a date and a
  // number. The list also has an empty value in its middle, which must keep its place.
  Value values = Value::record(
      {{"zero", 0}, {"no", false}, {"text", "0"}, {"when", base::Date{12}}, {"list", Value::list({1, Value(), 2.5})}});
  auto store = Store::open("it's mine/../x"), same = Store::open("it's mine/../x");
  EXPECT_EQ(store->storedSize(), 0u);
  store->set("all", values);
  EXPECT_TRUE(same->get("all") == values);
  // `set` returns the value that it replaces. Setting an empty value here must also hold after the
  // store has been read from the disk again.
  EXPECT_EQ(same->set("all", Value()), values);
  same->set("rest", values);
  Store::closeAll();
  store = Store::open("it's mine/../x");
  EXPECT_TRUE(store->get("all").isNone());
  EXPECT_TRUE(store->get("rest") == values);
  EXPECT_EQ(store->get("rest")["no"].type(), Value::Type::Boolean);
  EXPECT_GT(store->storedSize(), 0u);
}

TEST_F(FilesTest, DamagedStoreIsKeptAsideAndStartsEmpty) {
  // The damaged file of the first round is still there in the second, so the next one gets a
  // longer name instead of overwriting it.
  for (const char* aside : {"stores/s.json.damaged", "stores/s.json.damaged.damaged"}) {
    Files::write(Files::Place::Storage, "stores/s.json", base::asBytes("{\"a\":"));
    EXPECT_EQ(Store::open("s")->all().size(), 0u);
    EXPECT_TRUE(Files::exists(Files::Place::Storage, aside));
    Store::closeAll();
  }
  std::filesystem::create_directories(folder / "storage/stores/t.json");  // a folder, which can't be read as a file
  Store::open("t")->set("count", 1);
  Store::closeAll();
  EXPECT_EQ(Store::open("t")->get("count").integer(), 1);
}

TEST_F(FilesTest, StoreOfAnotherUserIsReported) {
  Store::open("s")->set("count", 1);
  EXPECT_FALSE(Store::findForbiddenSave());
  const auto file = folder / "storage/stores/s.json";
  std::filesystem::permissions(file, std::filesystem::perms::none);
  const bool isRoot = geteuid() == 0;  // root can open all files, so the test becomes another user
  // The other user gets the folders, or it couldn't look into them, but not the file. Only the
  // effective user changes, which is why the process can become root again at the end.
  if (isRoot) {
    constexpr uid_t kNobody = 65534;
    for (const auto& mine : {folder / "storage", folder / "storage/stores"})
      EXPECT_EQ(chown(mine.c_str(), kNobody, 0), 0);
    EXPECT_EQ(seteuid(kNobody), 0);
  }
  EXPECT_EQ(Store::findForbiddenSave(), file);
  if (isRoot) EXPECT_EQ(seteuid(0), 0);
}

TEST_F(FilesTest, ProgramFindsItsPackageFromAnyFolder) {
  put("config/config.xml", "<config/>");
  // The second program lies two folders deeper, so the search has to go up through its parent
  // folders.
  for (const char* program : {"velbrook", "build/release/velbrook"})
    EXPECT_EQ(Files::findPackage(folder / program), folder / "package");
  EXPECT_EQ(Files::findPackage("/velbrook"), "package");
}

TEST_F(FilesTest, FailedWriteIsRepeatedLater) {
  std::filesystem::create_directories(folder / "storage");
  // A file named `stores` makes it impossible to create the folder, so the first write must fail.
  std::ofstream(folder / "storage/stores") << "in the way of the folder";
  auto store = Store::open("s");
  store->set("count", 1);
  EXPECT_EQ(base::recentLog().back(), "cannot write stores/s.json");
  EXPECT_FALSE(Store::canSave());
  std::filesystem::remove(folder / "storage/stores");
  {
    // The end of an empty batch doesn't repeat the failed write. The file appears only after
    // `writePending`.
    Store::BatchWrite batch;
  }
  EXPECT_FALSE(Files::exists(Files::Place::Storage, "stores/s.json"));
  Store::writePending();
  EXPECT_TRUE(Files::exists(Files::Place::Storage, "stores/s.json"));
  EXPECT_TRUE(Store::canSave());
  withFullDisk(10, [&] { store->set("count", std::string(100, 'x')); });
  EXPECT_FALSE(Store::canSave());
  EXPECT_FALSE(Files::exists(Files::Place::Storage, "stores/s.json.new"));  // it would take up the rest of the disk
}

TEST_F(FilesTest, BadValueDoesntDamageTheStore) {
  auto store = Store::open("s");
  // JSON has no form for NaN, so it comes back as an empty value.
  store->set("share", Value::record({{"none", std::nan("")}}));
  // The byte C3 starts a UTF-8 letter of two bytes whose second byte is missing. It is replaced by
  // U+FFFD, since invalid text could make the whole file unreadable.
  store->set("name", "cut in a lett\xC3");
  store->set("count", 1);
  Store::closeAll();
  store = Store::open("s");
  EXPECT_EQ(store->get("count").integer(), 1);
  EXPECT_EQ(store->get("name").text(), "cut in a lett\uFFFD");
  EXPECT_TRUE(store->get("share")["none"].isNone());
}

// The second change is made while the first is being written.
TEST_F(FilesTest, EndOfTheProgramWaitsForAllWrites) {
  Clock::runByItself();
  // If `closeAll` waited only for the write that is already running, the store would come back
  // with 1.
  for (int i : {1, 2}) Store::open("s")->set("count", i);
  Store::closeAll();
  EXPECT_EQ(Store::open("s")->get("count").integer(), 2);
}

// After a kill at any moment, all stores must be as they were after the same iteration. No iteration that was reported
// as written may be missing.
TEST_F(FilesTest, KillLeavesAllStoresComplete) {
  for (int round = 0; round < 20; ++round) {
    int pipe[2];
    ASSERT_EQ(::pipe(pipe), 0);
    pid_t child = fork();
    if (child == 0) {
      Clock::runByItself();
      auto store = Store::open("killed"), beside = Store::open("beside");
      for (int i = 0;; ++i) {
        {
          // The batch joins the changes of both stores, so a kill must never leave one store an
          // iteration ahead of the other.
          Store::BatchWrite batch;
          store->set("count", i);
          beside->set("count", i);
          store->set("filler", std::string(5000, 'x'));
        }
        // Only every fifth iteration waits for the disk and reports its number. The others go on
        // at once, so changes also arrive while earlier ones are being written.
        if (i % 5) continue;
        while (!Store::isWriteOver()) Store::BatchWrite quiet;
        // The number is sent only after the write is over, which makes it a promise that the
        // parent can check. `_exit` keeps the child from running the parent's cleanup.
        if (::write(pipe[1], &i, sizeof i) != sizeof i) _exit(1);
      }
    }
    int saved = -1;
    // The first five reports are 0, 5, 10, 15 and 20. Waiting for them ensures that the files of
    // the previous round have been replaced before the kill.
    for (int i = 0; i < 5; ++i) EXPECT_EQ(::read(pipe[0], &saved, sizeof saved), ssize_t(sizeof saved));
    // The pause grows from 0 to 19 ms, so the kill hits a different moment in each round.
    std::this_thread::sleep_for(std::chrono::milliseconds(round));
    ::kill(child, SIGKILL);
    ::waitpid(child, nullptr, 0);
    ::close(pipe[1]);
    // Reads the reports that were sent before the kill. The parent must have closed its own
    // writing end by now, or the last read would wait forever instead of finding the end of the
    // pipe.
    for (int i = 0; ::read(pipe[0], &i, sizeof i) == sizeof i;) saved = i;
    ::close(pipe[0]);
    auto store = Store::open("killed");
    // Later iterations may have reached the disk without being reported, so the number can be
    // higher than the last report.
    EXPECT_GE(store->get("count").integer(), saved);
    EXPECT_EQ(store->get("filler").text().size(), 5000u);
    EXPECT_EQ(store->get("count"), Store::open("beside")->get("count"));
    Store::closeAll();
  }
}

// The last run has left a file with unfinished writes, and there is still no room for them. Neither these nor later
// changes may be lost.
TEST_F(FilesTest, FullDiskLosesNoUnfinishedWrites) {
  // The file maps the path of each store to its full contents. It stands for a batch that was
  // recorded but not yet carried over into the stores.
  Files::write(
      Files::Place::Storage, "unfinished.json",
      base::asBytes(R"({"stores/a.json":"{\"n\":1}","stores/b.json":"{\"n\":1}"})"));
  // A folder with the name of the temporary file keeps `b` from being written, while `a` can still
  // be saved.
  auto inTheWay = folder / "storage/stores/b.json.new";
  std::filesystem::create_directories(inTheWay);
  auto expectNumbers = [&](int a, int b) {
    EXPECT_EQ(Store::open("a")->get("n").integer(), a);
    EXPECT_EQ(Store::open("b")->get("n").integer(), b);
  };
  auto kill = [&] {  // simulates a kill: undoes what `closeAll` writes
    // The copy must be made before `closeAll`, because closing writes pending changes that a
    // killed program would not have written.
    auto copy = folder / "kept";
    std::filesystem::copy(folder / "storage", copy, std::filesystem::copy_options::recursive);
    Store::closeAll();
    std::filesystem::remove_all(folder / "storage");
    std::filesystem::rename(copy, folder / "storage");
  };
  expectNumbers(1, 1);
  kill();
  expectNumbers(1, 1);
  Store::open("a")->set("n", 2);
  kill();
  expectNumbers(2, 1);
  std::filesystem::remove(inTheWay);
  Store::closeAll();
  expectNumbers(2, 1);
  EXPECT_FALSE(Files::exists(Files::Place::Storage, "unfinished.json"));

  // There is room for that file and one store, then only for the store.
  std::filesystem::create_directories(inTheWay);
  {
    Store::BatchWrite batch;
    for (const char* name : {"a", "b"}) Store::open(name)->set("n", 3);
  }
  // Blocks new versions of `unfinished.json` in the same way as `inTheWay` blocks those of `b`.
  std::filesystem::create_directories(folder / "storage/unfinished.json.new");
  Store::open("a")->set("n", 4);
  kill();
  expectNumbers(4, 1);
}

TEST_F(FilesTest, RequestsAnswerOnceAndInOrder) {
  put("a.txt", "A");
  put("c.txt", "C");
  std::string log;
  base::Scope scope, endedScope;
  auto note = [&](const Response& answer) { log += answer.good ? std::string(base::asText(answer.body)) : "-"; };
  // The missing file and the path that leaves the folder each add a "-", and the ended scope and
  // the closed request add nothing. This gives "A-C-", in the order of the starts.
  for (const char* name : {"a.txt", "b.txt", "c.txt", "../a.txt"}) Request::start(scope, name, note);
  Request::start(endedScope, "a.txt", note);
  Request::start(scope, "a.txt", note)->close();
  endedScope.end();
  EXPECT_EQ(log, "");
  Request::finishBackgroundWork();
  Request::deliver();
  EXPECT_EQ(log, "A-C-");
  // An address without any target is an error of the caller, so it throws at once instead of
  // giving a bad answer.
  EXPECT_THROW(Request::start(scope, "", note), std::exception);
  EXPECT_THROW(Request::start(scope, "http://", note), std::exception);
}

TEST_F(FilesTest, EndOfTheProgramDropsRunningRequests) {
  Server server;
  // Deleting the callbacks in `forgetAll` thus starts new requests while the old ones are being
  // dropped. These must be dropped too, or their callbacks would fail the test.
  struct RequestStarter {  // starts another request when its callback is deleted
    ~RequestStarter() {
      Request::start(base::Scope::program(), "a.txt", [](auto&) { FAIL(); });
    }
  };
  for (const std::string& address : {std::string("a.txt"), server.url + "/silent"})
    Request::start(base::Scope::program(), address, [starter = std::make_shared<RequestStarter>()](auto&) { FAIL(); });
  Request::forgetAll();
  Request::finishBackgroundWork();
  Request::deliver();
  int answers = 0;
  Request::start(base::Scope::program(), "a.txt", [&](auto&) { ++answers; });
  Request::finishBackgroundWork();
  Request::deliver();
  EXPECT_EQ(answers, 1);
}

TEST(Request, KnowsSecureAddresses) {
  // Plain http passes only for the own machine. "127.0.0.1.example" merely begins like its
  // address, and in "localhost:x@example" the part before the @ is a user name and password, so
  // the host is "example".
  const std::pair<const char*, bool> cases[] = {
      {"https://game.example", true},
      {"http://127.0.0.1:8765", true},
      {"http://localhost/x", true},
      {"http://[::1]:80", true},
      {"http://game.example", false},
      {"http://127.0.0.1.example", false},
      {"http://localhost:x@example", false},
      {"", false},
      {"./file", false}};
  for (auto [address, expected] : cases) EXPECT_EQ(isSecure(address), expected) << address;
}

TEST_F(FilesTest, ExchangesDataWithAServer) {
  Server server;
  base::Scope scope;
  std::vector<Response> answers;
  auto note = [&](const Response& answer) { answers.push_back(answer); };
  // The address already has a query, so the fields are added with "&" and not with a second "?".
  Request::start(scope, server.url + "/x?a=1", note, {.fields = {{"b", "c d"}, {"e", ""}}});
  waitUntil([&] { return answers.size() == 1; });
  Request::start(scope, server.url + "/x", note, {.fields = {{"b", "ü&"}, {"e", ""}}, .post = true});
  waitUntil([&] { return answers.size() == 2; });
  Request::start(scope, server.url + "/missing?token=1", note);
  waitUntil([&] { return answers.size() == 3; });
  EXPECT_EQ(base::asText(answers[0].body), "GET /x?a=1&b=c+d&e=|");
  EXPECT_EQ(base::asText(answers[1].body), "POST /x|b=%C3%BC%26&e=");
  EXPECT_FALSE(answers[2].good);
  // The error gives only the status, so the token in the address doesn't get into messages.
  EXPECT_EQ(answers[2].error, "status 404");
  EXPECT_FALSE(answers[2].body.empty());
  Request::start(scope, server.url + "/long", note, {.maxBodySize = 5});
  waitUntil([&] { return answers.size() == 4; });
  EXPECT_FALSE(answers[3].good);

  // Without a response, a request gives up after its timeout. On a slow connection, a long body needs more time.
  for (auto [bodySize, timeout] : {std::pair(100, 5000), std::pair(20000, 20000)}) {
    answers.clear();
    Request::Options options{.fields = {{"a", std::string(std::size_t(bodySize), 'x')}}, .post = true};
    // The small body fails between 4990 and 5090 ms. The one with 20000 letters must still be
    // waiting at 19990 ms, although its idle timeout is also 5000, and fails by 20090 ms.
    options.idleTimeout = 5000;
    Request::start(scope, server.url + "/silent", note, options);
    for (int i = 0; i < 20; ++i) Request::deliver();
    Clock::step(timeout - 10);
    Request::deliver();
    EXPECT_EQ(answers.size(), 0u);
    Clock::step(100);
    Request::deliver();
    ASSERT_EQ(answers.size(), 1u);
    EXPECT_FALSE(answers[0].good);
  }
}

// After a change of network, all kept connections are dead. Only the first request may hang on one of them until its
// timeout. The next request must open a new connection.
TEST_F(FilesTest, OnlyOneRequestHangsOnADeadConnection) {
  Clock::step(60000);  // the timeouts of earlier tests no longer matter
  Server server;
  base::Scope scope;
  std::vector<bool> answers;
  auto ask = [&](const char* path) {
    Request::start(
        scope, server.url + path, [&](const Response& answer) { answers.push_back(answer.good); },
        {.idleTimeout = 5000});
  };
  // The three requests run at the same time, so several connections are kept. With a single one,
  // the last request would have no dead connection left to avoid.
  for (int i = 0; i < 3; ++i) ask("/kept");
  waitUntil([&] { return answers.size() == 3; });
  // Connections that are younger than two seconds could still be used.
  std::this_thread::sleep_for(std::chrono::milliseconds(2100));
  ask("/x");
  for (int i = 0; i < 20; ++i) Request::deliver();
  Clock::step(5001);
  Request::deliver();
  ask("/x");
  waitUntil([&] { return answers.size() == 5; });
  EXPECT_EQ(answers, (std::vector{true, true, true, false, true}));
}
