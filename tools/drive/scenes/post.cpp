// Test scenes with mail and friends. The launch parameters "letters=8" and "friends=8" set their numbers.
//
//   post       the menu of the player "anna". Her friends have accepted an invitation of hers, and written to her
//   notice     the same, with a notice from the operator
//   newcomer   the title screen before "anna" has registered; "code1" is the invite code of a friend
//
//   key G      shows the gifts on a social network
#include <fmt/format.h>
#include <unistd.h>

#include <fstream>

#include "Archives.h"
#include "OddNames.h"
#include "base/Log.h"
#include "drive/Setup.h"
#include "engine/config/ConfigDynamic.h"
#include "engine/core/GameEnds.h"
#include "engine/forms/Toast.h"
#include "engine/texts/Languages.h"
#include "game/online/Login.h"
#include "game/scenes/Services.h"
#include "game/social/FormGifts.h"
#include "game/social/FriendLetters.h"
#include "game/social/Networks.h"
#include "platform/app/App.h"
#include "platform/files/Files.h"
#include "rules/profile/Progress.h"
#include "rules/profile/Ui.h"
#include "rules/rewards/AchievementManager.h"
#include "service/Database.h"
#include "service/Web.h"

namespace {

namespace fs = std::filesystem;

// Made by `TestMail::restart` and dropped by the destructor of `TestMail`. `sendRequestsTo` is
// given this pointer rather than the service behind it, because `addNotice` replaces the service
// after that call.
std::unique_ptr<service::Service> gameService;

// Owns a temporary folder with the letters and the database, and runs the service on it. The files
// have to be written before `restart`, which makes a service that works with this folder.
class TestMail {
 public:
  TestMail(int letters, int friends) {
    fs::create_directories(folder_);
    writeLetters(letters);
    addFriends(friends);
    restart();
  }
  // The new service is made before the assignment destroys the old one, so for a moment two of
  // them share the folder.
  void restart() {
    gameService = std::make_unique<service::Service>(
        service::Service::Options{.data = folder_ / "service.db", .tables = folder_});
  }
  // Adds a notice whose layout is downloaded.
  void addNotice() {
    std::vector<std::pair<std::string, std::string>> files;
    // `name` serves both as the path to read from and as the path inside the zip, so the pack has
    // the same folders as the installation. A file that can't be read is packed as an empty one.
    auto add = [&](const std::string& folder, const char* end) {
      std::string name = folder + "assets/gemui_vexel/formpushnotification/FormPushNotification" + end;
      auto bytes = platform::Files::read(platform::Files::Place::Installation, name);
      files.emplace_back(name, base::asText(bytes.value_or(base::Bytes())));
    };
    for (const char* end : {".atf", ".xml", "_LayoutInfo.xml"}) add("", end);
    for (const char* language : texts::kLanguages)
      for (const char* end : {"Languge.atf", "Languge.xml"}) add(fmt::format("language_{}_desktop/", language), end);
    // The stream is a temporary that closes at the end of this statement, so the zip is complete
    // on disk before the server exists.
    std::ofstream(folder_ / "notice.zip", std::ios::binary) << base::asText(zipOf(files));
    // The web server gets a service of its own, since `restart` below destroys the one in
    // `gameService`.
    web_ = std::make_unique<service::Web>(packs_, service::Web::Options{.packs = folder_});
    // The server answers when a frame calls it. The handler holds a plain pointer, so it relies on
    // `web_` staying in place while frames run.
    platform::App::frame().add({base::Scope::program(), [web = web_.get()] { web->runOnce(0); }});
    // Appends to the table that `writeLetters` has begun, in the same column order. Letters have
    // the ids 1 to 2 * count, so 1000 is unique as long as "letters" is below 500. The address
    // needs the port, which is why the server is made first.
    std::ofstream(folder_ / "letters.tsv", std::ios::app) << fmt::format(
        "1000\tnotice\tall\t{{\"resUrl\":\"http://127.0.0.1:{}/packs/notice.zip\"}}\tNew\t-\n", web_->port());
    // The current service was made before this row was written.
    restart();
  }
  // The service goes first, so that it no longer uses the folder when that is deleted.
  ~TestMail() {
    gameService = nullptr;
    fs::remove_all(folder_);
  }

 private:
  // Writes `count` news and `count` mails, in turns: rows with an even `i` are news, the others
  // mail.
  void writeLetters(int count) {
    // Attachment, topic and message. Tabs separate the columns and a line break ends a row, so the
    // texts must contain neither; they use <br> instead.
    constexpr const char* kTexts[][3] = {
        {"-", "Stage 3 opens on Friday!", "The <font color=\"#c9354a\">Spooky House</font> opens its doors."},
        {R"({"cp":300,"elixir":5,"energy":5,"gift":2,"items":{"0":1,"1":2,"3":3,"5":10}})",
         "Sorry for the long sneeze: a gift for everybody",
         "Dear cells,<br>because the patient sneezed for two hours, many of you flew out of the window. That was not "
         "planned. Please take this as a small comfort and come back in by the nose."},
        {R"({"energy":3,"items":{"10001":1,"11001":1,"11101":1,"12002":2}})",
         "Donaudampfschifffahrtsgesellschaftskapitänsmütze and what else is very long",
         "Donaudampfschifffahrtselektrizitätenhauptbetriebswerkbauunterbeamtengesellschaft.<br>"},
        {"-", "疫苗接种点开放通知 🌸", "亲爱的医生们：<br>诊所的大门敞开，细胞热身完毕，病菌开始紧张了。"},
    };
    std::ofstream out(folder_ / "letters.tsv");
    out << "id\tkind\tto\tattachment\ttopic en\tmessage en\n";
    for (int i = 0; i < 2 * count; ++i) {
      // Dividing by 2 gives a news row and the mail after it the same text: rows 0 and 1 take the
      // first, rows 2 and 3 the second, and rows 8 and 9 the first again.
      auto& [attachment, topic, message] = kTexts[i / 2 % std::size(kTexts)];
      std::string text;
      // Each fifth row, from `i` = 4 on, repeats its message nine times, which makes a long
      // letter.
      for (int times = i % 5 == 4 ? 9 : 1; times--;) text += message;
      out << fmt::format("{}\t{}\tall\t{}\t{}\t{}\n", i + 1, i % 2 ? "mail" : "news", attachment, topic, text);
    }
  }
  // Relies on accounts being numbered from 1 in a new database: with 8 friends they get 1 to 8,
  // and anna gets 9 if she is the first to register. Invitations and letters name her number
  // before her account exists.
  void addFriends(int count) {
    service::Database data(folder_ / "service.db");
    int anna = count + 1;
    for (int i = 1; i <= count; ++i) {
      data.run(
          "insert into account (name, password, nickname, email, invite_code, invited_by, made)"
          " values (?, '', ?, '', ?, ?, 0)",
          {fmt::format("friend{}_google", i), oddName(i), fmt::format("code{}", i), anna});
      // Friends with odd and even numbers send different gift links.
      data.run(
          "insert into friend_letter (sender, receiver, message, time) values (?, ?, ?, 0)",
          {i, anna,
           fmt::format(
               R"({{"data":"Hello gift://{}","from_account_name":"friend{}_google","from_nick_name":"{}"}})",
               i % 2 ? "eyJ0eXBlIjowfQ==" : "eyJ0eXBlIjoxfQ==", i, oddName(i))});
    }
    // The constructor starts the service on the same file next, so the rows have to be committed
    // by then.
    data.commit();
  }

  // The process number keeps runs that overlap in separate folders.
  const fs::path folder_ = fs::temp_directory_path() / ("velbrook-post-" + std::to_string(getpid()));
  // Declared before `web_`, which uses it: members are destroyed in reverse order, so the server
  // goes first.
  service::Service packs_{{}};
  std::unique_ptr<service::Web> web_;
};
std::unique_ptr<TestMail> testMail;

// A social network without a server: logging in or out only flips a flag and calls `done` before
// returning. It starts logged in.
class TestNetwork : public social::FriendLetters {
 public:
  TestNetwork() : FriendLetters(social::SNS_GOOGLE) {}
  bool isLoggedIn() const override { return isLoggedIn_; }
  void login(Done done) override {
    isLoggedIn_ = true;
    done();
  }
  void logout(Done done) override {
    isLoggedIn_ = false;
    done();
  }
  Events events() const override { return {core::Event<>("circle in"), core::Event<>("circle out")}; }
  void showRequestToFriendsForGift() override {
    // This is the account name that `addFriends` gives to the first friend, so the request has a
    // receiver only if "friends" is at least 1.
    send(social::Ask, "A gift, please!", {"friend1_google"}, [](int sent) {
      forms::toast(fmt::format("asked {}", sent));
    });
  }

 private:
  bool isLoggedIn_ = true;
};

// Receives the result of the login, where 0 means that it failed; the game isn't entered then.
void enterGame(int logins) {
  if (!logins) return base::log("anna can't log in");
  auto win = [] {  // after these wins, no lessons appear
    for (int level = 0; level < 3; ++level) profile::Progress::setStageLevel(0, level, 3, 3);
  };
  scenes::services().enterGame({.mode = 0, .account = "anna", .covered = win});
}

// "code1" belongs to the first friend from `addFriends`, so with "friends=0" it is nobody's code.
void registerPlayer() {
  online::Login::login(
      {.kind = online::LoginRequest::New, .name = "anna", .password = "secret", .inviteCode = "code1"}, enterGame);
}

// Prepares what the three scenes share; `start` is the step in which they differ.
void openScene(void (*start)()) {
  drive::applySettings();
  config::ConfigDynamic::DISPLAY_GIFT_BTN_IN_HUD = true;
  config::ConfigDynamic::SUPPLY_DIFFICULTY_SELECTION_FUNCTION = true;
  config::ConfigDynamic::IS_OPENING_MOVIE_OPEN = config::ConfigDynamic::DISPLAY_FORM_SIGN_IN = false;
  social::friendNetworks()[social::SNS_GOOGLE] = base::make<TestNetwork>();
  // Has to come before `sendRequestsTo`, because its constructor fills `gameService`.
  testMail = std::make_unique<TestMail>(drive::parameter("letters", 8), drive::parameter("friends", 8));
  // Both are globals that would otherwise outlive the game. Resetting `testMail` also ends the
  // service and deletes its folder.
  core::atGameEnd([] {
    testMail = nullptr;
    social::friendNetworks().clear();
  });
  drive::onKey('G', [] { social::FormGifts::getInstance({.network = social::SNS_GOOGLE}); });
  drive::connection().state = service::Connection::Whole;
  drive::sendRequestsTo(gameService);
  // `start` is captured by value, so the callback can still use it after `openScene` has returned.
  drive::prepareGame([start] {
    // The popups for new medals would cover everything else.
    profile::ui().medal = [](const auto&, auto closed) { closed(); };
    start();
  });
}

drive::Setup scene("post", [] { openScene(registerPlayer); });
// `openScene` creates `testMail`, so the notice can only be added after it.
drive::Setup notice("notice", [] {
  openScene(registerPlayer);
  testMail->addNotice();
});
// Nobody is registered here. The friends' letters wait for the number that the first new account
// gets.
drive::Setup newcomer("newcomer", [] { openScene([] { scenes::gotoFormLogin({}); }); });

}  // namespace
