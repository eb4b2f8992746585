#include "Archives.h"
#include "Forms.h"
#include "Server.h"
#include "engine/config/Config.h"
#include "engine/core/FuncOrderManager.h"
#include "engine/core/GameEnds.h"
#include "engine/forms/FormConfirm.h"
#include "engine/loading/ZipPackageManager.h"
#include "game/OnlineGame.h"
#include "game/mail/FormAnnouncement.h"
#include "game/mail/FormPushNotification.h"
#include "game/mail/Unread.h"
#include "platform/input/Keys.h"

using mail::FormAnnouncement, mail::FormPushNotification, mail::Letter, mail::Letters;

constexpr const char* kNotice = "gemui_vexel/formpushnotification/FormPushNotification";

struct MailForms : Forms {
  base::Bytes packNotice() const {
    std::vector<std::pair<std::string, std::string>> files;
    for (const char* end : {".atf", ".xml", "_LayoutInfo.xml"}) {
      std::string name = "assets/" + std::string(kNotice) + end;
      std::ifstream in(folder / "package" / name, std::ios::binary);
      files.emplace_back(name, std::string(std::istreambuf_iterator<char>(in), {}));
    }
    return zipOf(files);
  }
};

TEST_F(MailForms, EndAtAnyMoment) {
  install();
  using online::Client;
  Client::gameTransport() = [](auto&, auto&, auto answered) { answered({}); };
  auto end = [] {
    FormAnnouncement::getExistInstance()->dispose();
    Client::destroy();  // stops its pending requests
  };
  base::Ref<FormPushNotification> notice;
  int told = 0, closed = 0;
  auto showNotice = [&] {
    notice = base::make<FormPushNotification>(++told, kNotice + std::string(".atf"), "https://x", [&] { ++closed; });
    loading::ZipPackageManager::registerPackage("notice", platform::Zip::open(packNotice()));
    notice->load();
  };
  endAtAnyMoment({
      {"news", FormAnnouncement::show, end},
      {"notice", showNotice, [&] { std::exchange(notice, nullptr)->dispose(); }},
  });
  EXPECT_EQ(closed, told);
  core::gameEnds().send();
}

// The download of a notice can take long. The notice joins the queue of popups only after that, so others needn't wait.
TEST_F(MailForms, ANoticeTakesItsTurnOnceItsFileIsThere) {
  install();
  profile::Player::open();
  auto root = std::exchange(config::Config::RES_ROOT, "./");  // as in the game
  Server server;
  server.put("/notice.zip", base::asText(packNotice()));
  using core::FuncOrderManager;
  auto battle = FuncOrderManager::hold();
  FormPushNotification::show(1, {.pushResUrl = server.url + "/notice.zip"});
  EXPECT_EQ(FuncOrderManager::length(), 0);
  turnUntil([&] {
    run(20);
    return FuncOrderManager::length();
  });
  EXPECT_FALSE(FormPushNotification::getExistInstance());
  battle = nullptr;
  run(2000);
  auto* notice = FormPushNotification::getExistInstance();
  EXPECT_TRUE(notice && notice->parent());
  notice->dispose();
  run(20);
  EXPECT_FALSE(FuncOrderManager::isRunning());
  profile::Player::destroy();
  config::Config::RES_ROOT = root;
  core::gameEnds().send();
}

namespace {

constexpr int kGold = 100;

struct MailTest : OnlineGame {
  std::filesystem::path tables() override {
    std::ofstream out(folder / "letters.tsv");
    out << "id\tkind\tto\tattachment\ttopic en\tmessage en\n";
    for (int i = 1; i <= 9; ++i)
      out << i << (i == 9 ? "\tnews" : "\tmail") << "\tall\t{\"cp\":" << kGold << "}\tGold\tfor you\n";
    return folder;
  }
  // Opens the newest letter whose attachment wasn't taken yet. Returns null if there is none.
  base::Ref<Letter> next(Letters::Kind kind = Letters::Mail) {
    base::Ref<Letter> found;
    Letters::of(kind).load({}, 0, 9, [&](const Letters::Page* page) {
      for (auto& letter : page->letters)
        if (!found && !letter->isDownloaded) found = letter;
      if (found) Letters::of(kind).open({}, found, [](bool) {});
    });
    turn(20);
    EXPECT_TRUE(!found || found->opened);
    return found;
  }
  void take(const base::Ref<Letter>& letter, Letters::Kind kind = Letters::Mail) {
    Letters::of(kind).take(letter, {}, [] {});
    turn(1000);
  }
  void pressBack() {
    platform::Keys::press({platform::key::kBack});
    platform::Keys::release(platform::key::kBack);
  }
  void comeBack() {
    pressBack();
    EXPECT_TRUE(titleIn("en"));
    login();
    play();
    turn(200);
    if (forms::FormConfirm::curConfirmNum()) pressBack();  // closes the message about lost changes
  }
};

}  // namespace

TEST_F(MailTest, AnAttachmentIsTakenOnceOverAnyLine) {
  using enum Connection::State;
  login(LoginRequest::New);
  play();
  struct Case {
    const char* what;
    std::deque<Connection::State> next;
  };
  const Case cases[] = {
      {"a good connection", {}},
      {"the deal is lost", {Cut}},
      {"the answer to the deal is lost", {Deaf}},
      {"the report after the deal is lost", {Whole, Cut, Cut, Cut, Cut, Cut, Cut}},
  };
  int gold = Player::gold();
  for (const Case& c : cases) {
    SCOPED_TRACE(c.what);
    auto letter = next();
    connection.next = c.next;
    take(letter);
    take(letter);
    connection = {};
    if (forms::FormConfirm::curConfirmNum()) comeBack();  // too many failures end the session
    EXPECT_EQ(Player::gold(), gold += kGold);
    EXPECT_NE(next()->id, letter->id);
  }
  *mail::Unread::curMailNewCount_ = 9;  // an outdated count, as if the operator had withdrawn letters since
  next();
  EXPECT_EQ(Letters::of(Letters::Mail).unread(), 4);
}

// A tablet logs in to the same account. After that, this device can't take the attachment any more. If this device has
// taken it before, the tablet sees that.
TEST_F(MailTest, OfTwoDevicesOneTakesIt) {
  constexpr int kStatistics = 1008;
  login(LoginRequest::New);
  for (bool tabletFirst : {true, false}) {
    SCOPED_TRACE(tabletFirst);
    play();
    auto letter = next();
    int gold = Player::gold();
    auto tablet = base::make<Client>(Client::gameTransport());
    tablet->login("anna", "secret", {});
    turn(tabletFirst ? 50 : 0);
    take(letter);
    EXPECT_EQ(Player::gold(), tabletFirst ? gold : gold + kGold);
    std::string seen;
    auto statistics = [&](int, const base::Value& reply) { seen += reply["data_list"].at(0).at(1).text(); };
    auto mail = [&](int, const base::Value& reply) {
      if (reply["message"]["is_download"].integer()) seen += "mail";
    };
    tablet->loadData(std::to_string(kStatistics), {{}, statistics});
    tablet->getMailInfo(letter->id, {{}, mail});
    turn(50);
    EXPECT_EQ(seen.find("mail") == seen.npos, tabletFirst) << seen;
    comeBack();
  }
}

// A guest's device remembers which awards were taken. For an account, the service does.
TEST_F(MailTest, NewsGiveToGuestsAndToAccounts) {
  for (bool online : {false, false, true, true}) {
    SCOPED_TRACE(online);
    if (online && !Player::onlineUserData) login(LoginRequest::New);
    play(!online);
    if (auto letter = next(Letters::News)) take(letter, Letters::News);
    EXPECT_EQ(Player::gold(), kGold);
    EXPECT_FALSE(next(Letters::News));
    scenes::exitGameView();
    ASSERT_TRUE(titleIn("en"));
  }
}

// A guest plays on a device where an account is logged in, such as a child on a parent's tablet. The guest doesn't see
// the account's mail, and takes the awards of news only for their own game.
TEST_F(MailTest, AGuestLeavesHisHostsLetters) {
  login(LoginRequest::New);
  for (bool asGuest : {true, false}) {
    SCOPED_TRACE(asGuest);
    play(asGuest);
    EXPECT_EQ(bool(next(Letters::Mail)), !asGuest);
    auto news = next(Letters::News);
    ASSERT_TRUE(news);
    take(news, Letters::News);
    EXPECT_EQ(Player::gold(), kGold);
    scenes::exitGameView();
    ASSERT_TRUE(titleIn("en"));
  }
}

TEST_F(MailTest, WithdrawnNewsTakeTheirPagesAlong) {
  auto publish = [this](int count) {
    std::ofstream out(folder / "letters.tsv");
    out << "id\tkind\tto\tattachment\ttopic en\tmessage en\n";
    for (int i = 1; i <= count; ++i) out << i << "\tnews\tall\t-\tNews\tfor you\n";
    out.close();
    service = std::make_unique<service::Service>(service::Service::Options{.tables = folder});
  };
  publish(9);
  play(true);
  FormAnnouncement::show();
  turn(100);
  auto* form = FormAnnouncement::getExistInstance();
  auto leaf = [&](const std::string& button) {
    tap(*form->child("containerMailBox/" + button));
    turn(50);
    return form->part<platform::TextField>("containerMailBox/txtPage")->text();
  };
  leaf("btnNext");
  EXPECT_EQ(leaf("btnNext"), "3/3");
  publish(1);
  EXPECT_EQ(leaf("btnPrev"), "1/1");
}
