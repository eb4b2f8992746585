/*
 * Checks how files, downloaded packs and cached table entries are loaded, using files on disk and
 * a test server. Answers come through callbacks, so a test either finishes and delivers the
 * pending work itself or waits until the callback has run. The table replaces real loading with a
 * list of pending loads, which lets a test act between a request and its answer.
 */
#include "Archives.h"
#include "Sandbox.h"
#include "Server.h"
#include "engine/config/Config.h"
#include "engine/config/ConfigDynamic.h"
#include "engine/loading/DataMainBase.h"
#include "engine/loading/FileLoader.h"
#include "engine/loading/Pack.h"
#include "engine/loading/ZipPackageManager.h"
#include "engine/texts/LanguageManager.h"
#include "platform/files/Request.h"

using namespace loading;

namespace {

struct Loading : Sandbox {
  void deliverFiles() {
    // The background work must be finished first, or its results wouldn't be there yet to deliver.
    platform::Request::finishBackgroundWork();
    platform::Request::deliver();
  }
  bool installs(const Pack& pack) {
    std::optional<bool> good;
    installPack(scope, pack, [&](bool answer) { good = answer; });
    waitUntil([&] { return good.has_value(); });
    return *good;
  }
  static std::string installed(const std::string& name) {
    auto bytes = platform::Files::read(Pack::kPlace, name);
    return bytes ? std::string(base::asText(*bytes)) : "-";
  }
  base::Scope scope;
};

struct Table : DataMainBase<int> {
  using DataMainBase::DataMainBase;
  void loadSingleData(std::uint32_t key, Done done) override {
    ++loads;
    if (key == 0) return done({});  // a failed load
    // The value is fixed when the load starts, not when it ends: key 5 gives 50 in edition 0 and
    // 51 in edition 1, even if the edition changes before run().
    running.push_back([value = int(key) * 10 + edition, done] { done(value); });
  }
  bool isAlwaysNeeded(std::uint32_t key) const override { return key == 6; }
  void run() {
    // The list is emptied first, so a load requested by a callback waits for the next run()
    // instead of changing the list being walked.
    for (auto& load : std::exchange(running, {})) load();
  }
  std::vector<std::function<void()>> running;
  int loads = 0, edition = 0;
};

}  // namespace

TEST_F(Loading, SeriesKeepsItsOrderAndMarksFailures) {
  put("a.xml", "<a>1</a>");
  put("broken.xml", "<a>");
  put("b.json", "{}");
  put("c.txt", "words");
  int answers = 0;
  loadSeries(
      scope, {"a.xml", "gone.atf", "b.json", "broken.xml", "c.txt", "http://no address/"},
      [&](std::vector<Content>& all) {
        ++answers;
        EXPECT_EQ(all[0].xml.text(), "1");
        EXPECT_FALSE(all[1].good);
        EXPECT_EQ(all[2].bytes.size(), 2u);
        EXPECT_FALSE(all[3].good);
        EXPECT_EQ(all[4].text, "words");
        EXPECT_FALSE(all[5].good);
      });
  // Not even the failures are reported before delivery, so the callback doesn't run inside
  // loadSeries here.
  EXPECT_EQ(answers, 0);
  deliverFiles();
  EXPECT_EQ(answers, 1);
}

TEST_F(Loading, SeriesFromAllSourcesKeepsItsOrder) {
  Server server;
  server.put("/d.txt", "server");
  put("a.txt", "disk");
  platform::Files::write(Pack::kPlace, "b.txt", base::asBytes("fetched"));
  ZipPackageManager::registerPackage("box", platform::Zip::open(zipOf({{"in/c.txt", "package"}})));
  std::string texts;
  int answers = 0;
  // The texts must follow the order of this list, whichever source answers first, and the missing
  // file keeps its place as a dash.
  loadSeries(
      scope, {"zip:{box}//in/c.txt", "b.txt", "gone.txt", "a.txt", server.url + "/d.txt"},
      [&](std::vector<Content>& all) {
        ++answers;
        for (Content& one : all) texts += (one.good ? one.text : "-") + " ";
      });
  waitUntil([&] { return answers == 1; });
  EXPECT_EQ(texts, "package fetched - disk server ");
  ZipPackageManager::unregister("box");
}

TEST_F(Loading, PacksAreDownloadedWhenTheirMarkerChanges) {
  Server server;
  Pack pack{server.url + "/p.zip", "packs/p.zip.md5", "packs/p/"};
  // The marker lies beside the archive, at the same address plus ".md5". The words served here are
  // no checksums: what counts is whether the marker differs from that of the installed pack.
  auto serve = [&](const char* marker, const base::Bytes& archive) {
    server.put("/p.zip.md5", marker);
    server.put("/p.zip", base::asText(archive));
  };
  auto check = [&] {
    std::optional<PackState> state;
    checkPack(scope, pack, [&](PackState answer) { state = answer; });
    waitUntil([&] { return state.has_value(); });
    return *state;
  };
  auto content = [&](const char* name) { return installed(pack.folder + name); };

  serve("first\n", zipOf({{"a.txt", "1"}, {"sub/b.txt", "1"}}));
  EXPECT_EQ(check(), PackState::Stale);
  EXPECT_TRUE(installs(pack));
  EXPECT_EQ(check(), PackState::Current);
  EXPECT_EQ(content("sub/b.txt"), "1");

  // Malicious and damaged archives are rejected, and the old pack stays complete.
  for (const base::Bytes& bad : {zipOf({{"a.txt", "2"}, {"../a.txt", "2"}}), base::asBytes("no archive")}) {
    serve("second", bad);
    EXPECT_EQ(check(), PackState::Stale);
    EXPECT_FALSE(installs(pack));
    // A failed install must not store the new marker, or the pack would count as current and the
    // download wouldn't be tried again.
    EXPECT_EQ(check(), PackState::Stale);
    EXPECT_EQ(content("a.txt") + content("sub/b.txt") + content("../a.txt"), "11-");
  }
  serve("third", zipOf({{"a.txt", "3"}}));
  EXPECT_TRUE(installs(pack));
  EXPECT_EQ(content("a.txt"), "3");
  // A web page in place of the marker says nothing about the pack, so the state is unknown and not
  // stale.
  serve("<html>", zipOf({{"a.txt", "4"}}));
  EXPECT_EQ(check(), PackState::Unknown);
  serve("fourth", zipOf({{"a.txt", "4"}}));
  EXPECT_EQ(check(), PackState::Stale);
  std::string host = server.url.substr(std::string("http://").size());
  // The second address begins with a user name. It is refused, since a user name can disguise the real host.
  for (const std::string& address : {server.url + "/missing", "http://who@" + host + "/p.zip"}) {
    pack.archive = address;
    EXPECT_EQ(check(), PackState::Unknown) << address;
  }
}

TEST_F(Loading, LanguagePackReplacesOnlyTheFilesOfItsLanguage) {
  Server server;
  config::Config::RES_ROOT = "./";
  config::ConfigDynamic::LANGUAGE_PACK_URL = server.url + "/";
  const Pack pack = texts::LanguageManager::pack("kr");
  const std::string own = "language_kr_desktop/a.txt", archive = "/language_kr_desktop.zip";
  put("config/dynamic.xml", "game");
  server.put(archive + ".md5", "first");
  // The second path starts inside the language folder but leads out of it, so comparing only the
  // start would let it in.
  for (const char* other : {"config/dynamic.xml", "language_kr_desktop/../config/dynamic.xml"}) {
    server.put(archive, base::asText(zipOf({{own.c_str(), "new"}, {other, "changed"}})));
    EXPECT_FALSE(installs(pack)) << other;
    // The valid file in the same archive isn't installed either: a pack is taken whole or not at
    // all.
    EXPECT_EQ(installed(own) + installed("config/dynamic.xml"), "-game") << other;
  }
  server.put(archive, base::asText(zipOf({{own.c_str(), "new"}})));
  EXPECT_TRUE(installs(pack));
  EXPECT_EQ(installed(own), "new");
  config::ConfigDynamic::LANGUAGE_PACK_URL = "";
}

TEST(KindOf, FindsTheFirstKnownExtensionInThePath) {
  EXPECT_EQ(kindOf("a.xml.md5"), Kind::Xml);
  EXPECT_EQ(kindOf("a.zip.md5"), Kind::Text);
  EXPECT_EQ(kindOf("a.as.txt"), Kind::Text);
  EXPECT_EQ(kindOf("a.png"), Kind::Display);
}

TEST_F(Loading, CachesShareLoadsAndDropTheLeastRecentlyUsedEntry) {
  Table table(2);
  std::string log;
  auto ask = [&](std::uint32_t key) {
    table.getSingleData(scope, key, [&](const int* data) { log += data ? std::to_string(*data) + " " : "- "; });
  };
  ask(1);
  ask(1);
  EXPECT_EQ(log, "");
  table.run();
  ask(1);  // answered from the cache
  EXPECT_EQ(log, "10 10 10 ");
  ask(0);
  EXPECT_EQ(log, "10 10 10 - ");
  ask(2);
  table.run();
  // Asking for key 1 again makes key 2 the oldest, so key 3 pushes out 2. The four loads counted
  // below are for keys 1, 0, 2 and 3.
  ask(1);
  ask(3);
  table.run();
  EXPECT_TRUE(table.hasKey(1));
  EXPECT_FALSE(table.hasKey(2));  // the least recently used entry
  EXPECT_EQ(table.loads, 4);
  table.recycle();
  EXPECT_FALSE(table.hasKey(1));

  log = "";
  ask(5);
  // The table is emptied while it loads. The first request still gets the old value, later ones get the new value.
  table.recycle();
  table.edition = 1;
  // This must start a second load for key 5, since joining the one already running would hand out
  // the old value.
  ask(5);
  table.run();
  ask(5);
  EXPECT_EQ(log, "50 51 51 ");

  ask(6);  // always needed
  ask(7);
  ask(8);
  // Key 6 is older than 7, but entries that are always needed are passed over, so with room for
  // two it is 7 that goes.
  table.run();
  EXPECT_TRUE(table.hasKey(6));
  EXPECT_FALSE(table.hasKey(7));

  Table uncached(-1);  // the configuration may contain an invalid size
  uncached.getSingleData(scope, 4, [&](const int* data) { log = data ? std::to_string(*data) : "-"; });
  uncached.run();
  EXPECT_EQ(log, "40");
  EXPECT_FALSE(uncached.hasKey(4));
}
