/*
 * Checks letters, news and notices from both ends: the windows alone, and the whole game against a
 * service. The first fixture builds a notice's package in memory and hands it over directly or
 * through a local server. The second writes a table of letters, from which the service answers,
 * then loads, opens and takes them as a player would. Its tests compare the gold with what the
 * service reports while connections are cut, logins change or the table is replaced. Work goes on
 * only while frames run, so each step is followed by enough of them for its answers to arrive.
 */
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
#include "game/mail/PlacardAndPushListener.h"
#include "game/mail/Unread.h"
#include "platform/app/Device.h"
#include "platform/input/Keys.h"
#include "rules/profile/Statistics.h"

using mail::FormAnnouncement, mail::FormPushNotification, mail::Letter, mail::Letters;

// Serves both as the name given to the form and as part of the paths in the zip, so the two stay
// in step.
constexpr const char* kNotice = "gemui_vexel/formpushnotification/FormPushNotification";

struct MailForms : Forms {
  // Each file keeps its relative name in the zip, because that name is built from the same string
  // as the path on disk. A file that can't be opened goes in empty, without an error here.
  base::Bytes packNotice() const {
    std::vector<std::pair<std::string, std::string>> files;
    const std::string picture = std::string("assets/") + kNotice, words = "language_en_desktop/" + picture + "Languge";
    for (const std::string& name :
         {picture + ".atf", picture + ".xml", picture + "_LayoutInfo.xml", words + ".atf", words + ".xml"}) {
      std::ifstream in(folder / "package" / name, std::ios::binary);
      files.emplace_back(name, std::string(std::istreambuf_iterator<char>(in), {}));
    }
    return zipOf(files);
  }
};

TEST_F(MailForms, EndAtAnyMoment) {
  install();
  using online::Client;
  // Each request is answered inside the call itself with an empty value, so this test needs no
  // server.
  Client::gameTransport() = [](auto&, auto&, auto callback) { callback({}); };
  auto end = [] {
    FormAnnouncement::getExistInstance()->dispose();
    Client::destroy();  // stops its pending requests
  };
  base::Ref<FormPushNotification> notice;
  int opened = 0, closed = 0;
  auto showNotice = [&] {
    // The number goes up with each opening, so no two notices share one. The callback counts
    // closings for the comparison at the end.
    notice = base::make<FormPushNotification>(++opened, kNotice + std::string(".atf"), "https://x", [&] { ++closed; });
    loading::ZipPackageManager::registerPackage("notice", platform::Zip::open(packNotice()));
    notice->load();
  };
  // Each entry has a name, a function that shows the window and one that ends it. For the notice,
  // the variable is emptied before dispose() runs, so it never keeps a notice that has ended.
  endAtAnyMoment({
      {"news", FormAnnouncement::show, end},
      {"notice", showNotice, [&] { std::exchange(notice, nullptr)->dispose(); }},
  });
  // A notice that is ended early must still report its closing, exactly once. A missing or doubled
  // call makes the two counts differ.
  EXPECT_EQ(closed, opened);
  core::gameEnds().send();
}

// The download of a notice can take long. The notice joins the queue of popups only after that, so others needn't wait.
TEST_F(MailForms, NoticeIsQueuedAfterItsDownload) {
  install();
  profile::Player::open();
  auto root = std::exchange(config::Config::RES_ROOT, "./");  // as in the game
  Server server;
  server.put("/notice.zip", base::asText(packNotice()));
  using core::FuncOrderManager;
  // While this is held, a popup can join the queue but can't start. That lets the test see the
  // moment of joining, which would otherwise be over at once.
  auto battle = FuncOrderManager::hold();
  FormPushNotification::show(1, {.pushResUrl = server.url + "/notice.zip", .pushTagUrl = "https://velbrook.example"});
  EXPECT_EQ(FuncOrderManager::length(), 0);
  waitUntil([&] {
    run(20);
    return FuncOrderManager::length();
  });
  // The notice is in the queue now, but its form must not exist before its turn.
  EXPECT_FALSE(FormPushNotification::getExistInstance());
  battle = nullptr;
  run(2000);
  auto* notice = FormPushNotification::getExistInstance();
  EXPECT_TRUE(notice && notice->parent());
  // Records the address instead of opening a browser. The former function is put back below, since
  // it is shared by all tests.
  auto browser = std::exchange(platform::Device::browser, [this](const std::string& address) { note(address); });
  tap("btnLink");
  EXPECT_EQ(log, "https://velbrook.example ");
  platform::Device::browser = browser;
  tap("btnDeleteMail");
  tap("btnClose");
  run(1000);
  // The mark belongs to number 1, which was passed to show(). It comes from btnDeleteMail, and the
  // closing then has to free the queue for the next popup.
  EXPECT_TRUE(profile::Statistics::isNoticeHidden(1));
  EXPECT_FALSE(FuncOrderManager::isRunning());
  profile::Player::destroy();
  config::Config::RES_ROOT = root;
  core::gameEnds().send();
}

namespace {

constexpr int kGold = 100;

struct MailTest : OnlineGame {
  // Letters 1 to 8 are mail and 9 is news, each with 100 gold attached. Letter 10 is a notice,
  // which has an address in place of gold. The tests' counts rest on these numbers.
  std::filesystem::path tables() override {
    std::ofstream out(folder / "letters.tsv");
    out << "id\tkind\tto\tattachment\ttopic en\tmessage en\n";
    for (int i = 1; i <= 9; ++i)
      out << i << (i == 9 ? "\tnews" : "\tmail") << "\tall\t{\"cp\":" << kGold << "}\tGold\tfor you\n";
    out << "10\tnotice\tall\t{\"resUrl\":\"http://127.0.0.1:1/notice.zip\"}\tNew\t-\n";
    return folder;
  }
  // Opens the newest letter whose attachment wasn't taken yet. Returns null if there is none.
  base::Ref<Letter> openNext(Letters::Kind kind = Letters::Mail) {
    base::Ref<Letter> found;
    // The callback writes to a local variable, so the answer has to come within the 20 frames
    // below. Letters already taken are skipped, and with none left nothing is opened.
    Letters::of(kind).load({}, 0, 9, [&](const Letters::Page* page) {
      for (auto& letter : page->letters)
        if (!found && !letter->isAdjunctTaken) found = letter;
      if (found) Letters::of(kind).open({}, found, [](bool) {});
    });
    runFrames(20);
    EXPECT_TRUE(!found || found->opened);
    return found;
  }
  // The many frames leave time for the deal, its report and their repeats over a bad connection.
  void takeAttachment(const base::Ref<Letter>& letter, Letters::Kind kind = Letters::Mail) {
    Letters::of(kind).take(letter, {}, [] {});
    runFrames(1000);
  }
  void pressBack() {
    platform::Keys::press({platform::key::kBack});
    platform::Keys::release(platform::key::kBack);
  }
  void loginAgain() {
    pressBack();
    EXPECT_TRUE(waitForTitle("en"));
    login();
    play();
    runFrames(200);
    if (forms::FormConfirm::curConfirmNum()) pressBack();  // closes the message about lost changes
  }
};

}  // namespace

TEST_F(MailTest, AttachmentIsTakenOnceOverAnyConnection) {
  using enum Connection::State;
  login(LoginRequest::New);
  play();
  struct Case {
    const char* what;
    std::deque<Connection::State> next;
  };
  // The states are used up from the front, one for each request. In the last case Whole lets the
  // deal through, and the six Cuts then hit the report and its repeats.
  const Case cases[] = {
      {"a good connection", {}},
      {"the deal is lost", {Cut}},
      {"the answer to the deal is lost", {RepliesLost}},
      {"the report after the deal is lost", {Whole, Cut, Cut, Cut, Cut, Cut, Cut}},
  };
  int gold = Player::gold();
  for (const Case& c : cases) {
    SCOPED_TRACE(c.what);
    auto letter = openNext();
    connection.next = c.next;
    takeAttachment(letter);
    // Taking the same letter again must add nothing: the check below allows just one step of 100
    // for both calls.
    takeAttachment(letter);
    // Drops states that weren't used up, so they can't spoil the login or the next case.
    connection = {};
    if (forms::FormConfirm::curConfirmNum()) loginAgain();  // too many failures end the session
    // The expected sum grows inside the check, so after four cases it is 400 above the start.
    EXPECT_EQ(Player::gold(), gold += kGold);
    EXPECT_NE(openNext()->id, letter->id);
  }
  // The report that was lost is repeated when the player opens the letters again.
  Letters::of(Letters::Mail).reportClaims();
  runFrames(50);
  int reported = 0;
  // Counts what the service has recorded, not what the game believes. One letter was taken in each
  // of the four cases.
  auto count = [&](int, const base::Value& reply) {
    for (const base::Value& letter : reply["message_list"].items()) reported += letter["is_download"].integer() > 0;
  };
  Client::getInstance().getMailList(0, 0, 0, 9, Client::MAIL_LIST_TYPE_NORMAL, {{}, count});
  runFrames(50);
  EXPECT_EQ(reported, 4);
  *mail::Unread::curMailNewCount_ = 9;  // an outdated count, as if the operator had withdrawn letters since
  openNext();
  // Of eight letters four were taken, which leaves 4. The fifth was opened but still has its
  // attachment, so it counts too. Loading the list must have replaced the 9.
  EXPECT_EQ(Letters::of(Letters::Mail).unread(), 4);
}

// A tablet logs in to the same account. After that, this device can't take the attachment any more. If this device has
// taken it before, the tablet sees that.
TEST_F(MailTest, OnlyOneDeviceTakesAnAttachment) {
  constexpr int kStatistics = 1008;
  login(LoginRequest::New);
  for (bool tabletFirst : {true, false}) {
    SCOPED_TRACE(tabletFirst);
    play();
    auto letter = openNext();
    int gold = Player::gold();
    // A second client on the same transport talks to the same service, so it acts as another
    // device.
    auto tablet = base::make<Client>(Client::gameTransport());
    tablet->login("anna", "secret", {});
    // With 50 frames the tablet's login is finished before this device takes the letter. With 0 it
    // is still under way.
    runFrames(tabletFirst ? 50 : 0);
    takeAttachment(letter);
    EXPECT_EQ(Player::gold(), tabletFirst ? gold : gold + kGold);
    std::string seenByTablet;
    auto readStatistics = [&](int, const base::Value& reply) { seenByTablet += reply["data_list"].at(0).at(1).text(); };
    auto readMail = [&](int, const base::Value& reply) {
      if (reply["message"]["is_download"].integer()) seenByTablet += "mail";
    };
    tablet->loadData(std::to_string(kStatistics), {{}, readStatistics});
    tablet->getMailInfo(letter->id, {{}, readMail});
    runFrames(50);
    // The text holds "mail" only if the service has marked the letter as taken, which must be so
    // exactly when this device got the gold. The statistics are in the text as well, to be printed
    // on failure.
    EXPECT_EQ(seenByTablet.find("mail") == seenByTablet.npos, tabletFirst) << seenByTablet;
    loginAgain();
  }
}

// A guest's device remembers which awards were taken. For an account, the service does.
TEST_F(MailTest, GuestsAndAccountsTakeEachAwardOnce) {
  // In each pair the first round takes the award. The second finds no letter, and the gold is
  // still 100 because it was saved.
  for (bool online : {false, false, true, true}) {
    SCOPED_TRACE(online);
    if (online && !Player::onlineUserData) login(LoginRequest::New);
    play(!online);
    if (auto letter = openNext(Letters::News)) takeAttachment(letter, Letters::News);
    EXPECT_EQ(Player::gold(), kGold);
    EXPECT_FALSE(openNext(Letters::News));
    scenes::exitGameView();
    ASSERT_TRUE(waitForTitle("en"));
  }
}

// A guest plays on a device where an account is logged in, such as a child on a parent's tablet. The guest doesn't see
// the account's mail, and takes the awards of news only for their own game.
TEST_F(MailTest, GuestDoesntTakeAwardsOfTheAccount) {
  login(LoginRequest::New);
  for (bool asGuest : {true, false}) {
    SCOPED_TRACE(asGuest);
    play(asGuest);
    EXPECT_EQ(bool(openNext(Letters::Mail)), !asGuest);
    auto news = openNext(Letters::News);
    ASSERT_TRUE(news);
    takeAttachment(news, Letters::News);
    // Both rounds end at 100, not 200: the guest's award neither reaches the account nor uses up
    // the account's own.
    EXPECT_EQ(Player::gold(), kGold);
    scenes::exitGameView();
    ASSERT_TRUE(waitForTitle("en"));
  }
}

TEST_F(MailTest, NoticeThatComesLaterIsShownAsWell) {
  login(LoginRequest::New);
  play();
  auto openMenu = [this] {
    // Forgets earlier requests, so the search below sees only those of this call.
    requestedPaths.clear();
    mail::PlacardAndPushListener::getClientPushInfos();
    runFrames(50);
    return requestedPaths.find("/broadcast/get_info/") != requestedPaths.npos;  // loads the notice to show it
  };
  EXPECT_TRUE(openMenu());
  EXPECT_FALSE(openMenu()) << "each notice is shown once";
  Client::getInstance().noticeCame().send();
  EXPECT_TRUE(openMenu());
}

TEST_F(MailTest, PagesOfWithdrawnNewsDisappear) {
  auto publish = [this](int count) {
    std::ofstream out(folder / "letters.tsv");
    out << "id\tkind\tto\tattachment\ttopic en\tmessage en\n";
    for (int i = 1; i <= count; ++i) out << i << "\tnews\tall\t-\tNews\tfor you\n";
    // The text must be on disk before the new service reads the table.
    out.close();
    service = std::make_unique<service::Service>(service::Service::Options{.tables = folder});
  };
  publish(9);
  play(true);
  FormAnnouncement::show();
  runFrames(100);
  auto* form = FormAnnouncement::getExistInstance();
  auto turnPage = [&](const std::string& button, int taps = 1) {
    connection.state = Connection::Cut;  // so slow that the player taps again
    while (taps--) tap(*form->child("containerMailBox/" + button));
    connection.state = Connection::Whole;
    runFrames(100);
    return form->part<platform::TextField>("containerMailBox/txtPage")->text();
  };
  // Nine news fill three pages. Both taps count although no answer came in between, so page 1
  // leads to page 3.
  EXPECT_EQ(turnPage("btnNext", 2), "3/3");
  publish(1);
  // One step back from page 3 would be page 2, which is gone. The form has to settle on the only
  // page left.
  EXPECT_EQ(turnPage("btnPrev"), "1/1");
}

TEST_F(MailTest, LetterOpensAndCloses) {
  play(true);
  FormAnnouncement::show();
  runFrames(100);
  auto* form = FormAnnouncement::getExistInstance();
  auto tapPart = [&](const char* path, int frames = 50) {
    tap(*form->child(path));
    runFrames(frames);
  };
  connection.next = {Connection::Cut};  // the answer comes when the player has already returned to the list
  tapPart("containerMailBox/boxMail0/btnCheck", 0);
  tapPart("containerMailContent/btnReturn", 200);

  // The late answer must not have disturbed the list: the same letter can be opened again, and now
  // its text is shown.
  tapPart("containerMailBox/boxMail0/btnCheck");
  EXPECT_EQ(form->part<platform::TextField>("containerMailContent/txtMailTopic")->text(), "Gold");
  auto* message = dynamic_cast<platform::TextField*>(Forms::find(form, "txtMailContent"));
  EXPECT_TRUE(message && message->text() == "for you");
  // After a single frame the gold is already there, so it doesn't depend on the end of the
  // animation.
  tapPart("containerMailContent/btnGet", 1);
  EXPECT_EQ(Player::gold(), kGold);
  EXPECT_TRUE(platform::Stage::current()->input()) << "the player can go on while the award flies";
  tapPart("containerMailContent/btnReturn");
  tapPart("btnClose");
  EXPECT_FALSE(FormAnnouncement::getExistInstance());
}
