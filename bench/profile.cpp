// Measures how long the main loop is busy while it saves fifteen changes of an account's profile, and while it saves
// the result of a versus match, which changes about as many fields. For comparison, it also measures a plain write of
// the same size. Fails if saving takes longer than a frame.
#include <fcntl.h>
#include <fmt/format.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <functional>
#include <vector>

#include "platform/files/Files.h"
#include "platform/files/Store.h"
#include "rules/online/OnlineProfile.h"
#include "rules/profile/Items.h"
#include "rules/profile/Progress.h"
#include "rules/profile/Statistics.h"
#include "rules/profile/Versus.h"

using profile::Items, profile::Player, profile::Progress, profile::Statistics, profile::Versus;
namespace fs = std::filesystem;

namespace {

constexpr double kFrameMs = 1000 / 60.;
constexpr int kSaves = 15;

double medianMs(const std::function<void()>& work) {
  std::vector<double> times;
  for (int i = 0; i < 101; ++i) {
    platform::Store::writePending();  // waits for the last write; during a write, changes don't start another
    auto start = std::chrono::steady_clock::now();
    work();
    times.push_back(std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
  }
  std::nth_element(times.begin(), times.begin() + 50, times.end());
  return times[50];
}

// Logs in to a service that has no records of the account yet, and opens the account's profile.
void openAccount() {
  auto client = base::make<online::Client>([](auto&, const auto&, const auto& answered) {
    answered(online::xxteaEncode(
        R"({"result":"SUCCESS","account_info":{"id":77,"username":"anna"},"game_info":{"login_token":"t"},)"
        R"("data_list":[]})"));
  });
  base::Value login;
  client->login("anna", "secret", {base::Scope::program(), [&](int, const base::Value& reply) { login = reply; }});
  auto account = base::make<online::OnlineProfile>(client, login);
  account->load([](bool isLoaded) {
    if (!isLoaded) std::abort();
  });
  Player::onlineUserData = account;
  Player::open(-1, "anna");
}

void fillProfile() {  // makes the records of half a year of play
  for (int stage = 0; stage < 5; ++stage) {
    Progress::openStage(stage);
    for (int level = 0; level < 15; ++level) Progress::setStageLevel(stage, level, 3, 9);
  }
  for (int i = 0; i < 200; ++i) {
    Progress::addFunBookBattleUnitInfo(i);
    Items::addItem(i, 9);
    Statistics::addElixirConsumeDateStatis(9, 0);
    Statistics::addAchievementInfo(i, true);
  }
}

}  // namespace

int main() {
  fs::path folder = fs::temp_directory_path() / fmt::format("velbrook-bench-{}", getpid());
  platform::Files::setFolders(folder, folder);
  openAccount();
  {
    platform::Store::BatchWrite batch;
    fillProfile();
  }
  std::size_t size = Player::accountStore("anna")->storedSize();
  int gold = 0;
  double saves = medianMs([&] {
    platform::Store::BatchWrite batch;
    for (int i = 0; i < kSaves; ++i) Player::setGold(++gold);
  });
  double result = medianMs([] {
    auto own = base::Value::record(
        {{"JoinData", base::Value::record({{"userID", Player::onlineUserData->userID()}})},
         {"IsWinner", 0},
         {"RewardScore", 5}});
    auto room = base::Value::record({{"Players", base::Value::list({own})}, {Versus::PVP_BATTLE_FINISHED, true}});
    Versus::setPVPBattleResultInfos(room);
  });
  if (!Versus::getPVPBattleCountTotal()) std::abort();  // no result was saved
  std::string bytes(size, 'x'), file = folder / "bare";
  double plainWrite = medianMs([&] {
    int out = ::open(file.c_str(), O_WRONLY | O_CREAT | O_TRUNC, 0600);
    if (::write(out, bytes.data(), size) != ssize_t(size)) std::exit(1);
    ::fdatasync(out);
    ::close(out);
  });
  fmt::print(
      "{} bytes; {} changes take {:.2f} ms, a versus result {:.2f} ms (limit {:.1f} ms); a plain write takes {:.2f} "
      "ms\n",
      size, kSaves, saves, result, kFrameMs, plainWrite);
  Player::destroy();
  platform::Store::closeAll();
  fs::remove_all(folder);
  return saves <= kFrameMs && result <= kFrameMs ? 0 : 1;
}
