// Test scene "ranks": the menu of the player "anna", who has won the levels up to 1-11. Launch parameters:
//
//   players=8   how many other players are in the rankings; with "players=-1", anna has no account
//   friends=1   half of these players are her friends
//   level=11    her challenge level
//   runs=0      she hasn't played the challenge yet
//
//   key T   shows the ranking by all versus points
//   key L   shows the ranking by last week's versus points
//   key C   shows the ranking of the first of the old challenges
//   key O   shows the page of the old challenges
//   key N   shows the window that announces the challenge
//   key F   during a challenge run: shows a clock on the gem in the middle
//   key G   during a challenge run: lets a clock fly from this gem to the time bar
//
// Test scene "challenge-opens": level 1-10, which unlocks the challenge when it is won.
#include <fmt/format.h>

#include "OddNames.h"
#include "base/Log.h"
#include "drive/Setup.h"
#include "engine/config/ConfigDynamic.h"
#include "engine/core/GameEnds.h"
#include "game/challenge/ChallengeForms.h"
#include "game/challenge/FormLeaderBoard.h"
#include "game/online/Login.h"
#include "game/scenes/Services.h"
#include "game/social/FriendLetters.h"
#include "platform/files/Files.h"
#include "platform/time/Clock.h"
#include "rules/board/GemMapData.h"
#include "rules/challenge/TimeFragmentManager.h"
#include "rules/profile/Calendar.h"
#include "rules/profile/Challenge.h"
#include "rules/profile/Progress.h"
#include "rules/tables/ChallengeLevelDataManager.h"
#include "service/Database.h"

namespace {

using challenge::FormLeaderBoard, challenge::Ranking;
using profile::Challenge, profile::Progress;

// Adds the players to both versus rankings, and to the first ranking of the old and of the new challenges. Player 1 has
// the highest scores, except in last week's challenge. Anna gets the next account, and is second in last week's
// versus ranking.
void addPlayers(const std::filesystem::path& file, int count) {
  service::Database data(file);
  std::int64_t week = profile::Calendar::week(platform::Clock::wall());
  for (int i = 1; i <= count; ++i) {
    data.run(
        "insert into account (name, password, nickname, email, invite_code, invited_by, made)"
        " values (?, '', ?, '', ?, 0, 0)",
        {fmt::format("player{}_google", i), oddName(i - 1), fmt::format("code{}", i)});
    int points = 1'400'000 / (i + 1);
    for (auto [board, when] : {std::pair{10000, 0L}, {20000, 0L}, {20001, week}, {20001, week - 1}, {30000, week}})
      data.run("insert into score values (?, ?, ?, ?, ?)", {board, when, i, points, 20 - i % 20});
    data.run("insert into score values (30000, ?, ?, ?, 3)", {week - 1, count + 1 - i, points / 2});
  }
  data.run("insert into score values (20001, ?, ?, 500000, 20)", {week - 1, count + 1});
  data.commit();
}

void openMenu(const std::string& account = "") {
  profile::Player::open(profile::Player::PLAYER_DIFFICULTY_MODE_MUSTACHE, account);
  for (int level = 0; level <= 10; ++level) {
    Progress::openStageLevel(0, level);
    Progress::setStageLevel(0, level, 3, 1);
  }
  Challenge::setVSChallengeIsOpen(0);
  Challenge::setVsOpen(0, {4, 12'400, 754'000, 0});
  int level = drive::parameter("level", 11);
  Challenge::setVSChallengeLevel(level);
  if (auto* next = tables::ChallengeLevelDataManager::getLevelData(level + 1))
    Challenge::setVSChallengeExp(next->needExperience - 20);  // almost enough for the next level
  profile::Player::addGold(2000);
  if (drive::parameter("runs", 1)) Challenge::setVSChallengeResultInfos(0, 98'500);
  scenes::gotoHudMenuMain({.page = scenes::Page::Stages});
}

void openScene(int players) {
  if (players < 0) return openMenu();
  online::Login::login({.kind = online::LoginRequest::New, .name = "anna", .password = "secret"}, [](int logins) {
    if (!logins) return base::log("anna can't log in");
    openMenu("anna");
  });
}

// Sends an event about the clock on the gem in the middle, as the rules do when they place or remove one.
void sendClockEvent(core::Event<board::ModelGem&> event) {
  if (auto* board = board::GemMapData::getExistInstance()) board->arena.send(event, *board->gem({3, 3}));
}

// A social network, enabled by "friends=1". Half of the players are friends there, and so is somebody who doesn't play.
struct Network : social::FriendLetters {
  using FriendLetters::FriendLetters;
  bool isLoggedIn() const override { return true; }
  void login(Done done) override { done(); }
  void logout(Done done) override { done(); }
  Events events() const override { return {profile::kConnected, profile::kDisconnected}; }
  void showRequestToFriendsForGift() override {}
  void getFriendsList(std::function<void(const People*)> answer) override {
    People people{{"nobody", "Late Lou", ""}};
    for (int i = 1; i <= drive::parameter("players", 8); i += 2) people.push_back({fmt::format("player{}", i), "", ""});
    answer(&people);
  }
};

drive::Setup challengeOpens("challenge-opens", [] {
  drive::prepareGame([] {
    profile::Player::open(profile::Player::PLAYER_DIFFICULTY_MODE_MUSTACHE);
    for (int level = 0; level < 10; ++level) {
      Progress::openStageLevel(0, level);
      if (level < 9) Progress::setStageLevel(0, level, 3, 1);
    }
    scenes::enterGemSceneAction({.stage = 0, .level = 9});
  });
});

std::unique_ptr<service::Service> gameService;

drive::Setup scene("ranks", [] {
  drive::applySettings();
  config::ConfigDynamic::PROMOTION_APPEAR_INTERVAL_COUNT = -1;
  int players = drive::parameter("players", 8);
  if (drive::parameter("friends", 0))
    social::friendNetworks()[social::SNS_GOOGLE] = base::make<Network>(social::SNS_GOOGLE);
  auto file = *platform::Files::writableFolder(platform::Files::Place::Storage, "ranks") / "service.db";
  addPlayers(file, players);
  gameService = std::make_unique<service::Service>(service::Service::Options{.data = file});
  core::atGameEnd([] { gameService = nullptr; });
  drive::connection().state = service::Connection::Whole;
  drive::sendRequestsTo(gameService);
  drive::onKey('T', [] { FormLeaderBoard::show(Ranking::kVersusTotal); });
  drive::onKey('L', [] { FormLeaderBoard::show(Ranking::kVersusLastWeek); });
  drive::onKey('C', [] { FormLeaderBoard::show(Ranking::kOldChallenges); });
  drive::onKey('N', [] { challenge::FormVsOpen::announce(Ranking::kChallenges, [] {}); });
  drive::onKey('O', [] { scenes::services().openPage(scenes::Page::OldChallenges, -1); });
  drive::onKey('F', [] { sendClockEvent(challenge::TimeFragmentManager::EVENT_TIME_FRAGMENT_PLACED); });
  drive::onKey('G', [] { sendClockEvent(challenge::TimeFragmentManager::EVENT_TIME_FRAGMENT_CANCEL); });
  drive::prepareGame([players] { openScene(players); });
});

}  // namespace
