// What fifteen saved records cost in one turn of the main loop, and the result of a versus battle, which
// changes as many fields, beside one bare write of the same bytes. Fails when either takes a frame.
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
#include "rules/profile/Player.h"

using profile::Player;
namespace fs = std::filesystem;

namespace {

constexpr double kFrame = 1000 / 60.;  // ms
constexpr int kSaves = 15;

struct Account : profile::PlayerDataOnline {
  std::string accountName() const override { return "a"; }
  std::string userID() const override { return "1"; }
  std::string nickName() const override { return "A"; }
  int socialPlatform() const override { return -1; }
  int curDifficultyMode() const override { return 0; }
  base::Value record(int) const override { return {}; }
  void save(int, const base::Value&, bool) override {}
  void uploadScores(int, int, int) override {}
};

double median(const std::function<void()>& work) {  // ms
  std::vector<double> times;
  for (int i = 0; i < 101; ++i) {
    auto start = std::chrono::steady_clock::now();
    work();
    times.push_back(std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
  }
  std::nth_element(times.begin(), times.begin() + 50, times.end());
  return times[50];
}

void play() {  // half a year's traces
  for (int stage = 0; stage < 5; ++stage) {
    Player::openStage(stage, false);
    for (int level = 0; level < 15; ++level) Player::setStageLevel(stage, level, 3, 9, false);
  }
  for (int i = 0; i < 200; ++i)
    Player::addFunBookBattleUnitInfo(i), Player::addItem(i, 9), Player::addElixirConsumeDateStatis(9, 0),
        Player::addAchievementInfo(i, true);
}

}  // namespace

int main() {
  fs::path folder = fs::temp_directory_path() / fmt::format("velbrook-bench-{}", getpid());
  platform::Files::setFolders(folder, folder);
  Player::onlineUserData = base::make<Account>();
  Player::getInstance();
  {
    platform::Store::Together together;
    play();
  }
  std::size_t size = platform::Store::open(Player::DEFAULT_PLAYER_ACCOUNT_NAME)->storedSize();
  int gold = 0;
  double saves = median([&] {
    platform::Store::Together turn;
    for (int i = 0; i < kSaves; ++i) Player::setGold(++gold);
  });
  double result = median([] {
    auto own = base::Value::record(
        {{"JoinData", base::Value::record({{"userID", "1"}})}, {"IsWinner", 0}, {"RewardScore", 5}});
    Player::setPVPBattleResultInfos(
        base::Value::record({{"Players", base::Value::list({own})}, {Player::PVP_BATTLE_FINISHED, true}}));
  });
  std::string bytes(size, 'x'), file = folder / "bare";
  double bare = median([&] {
    int out = ::open(file.c_str(), O_WRONLY | O_CREAT | O_TRUNC, 0600);
    if (::write(out, bytes.data(), size) != ssize_t(size)) std::exit(1);
    ::fdatasync(out), ::close(out);
  });
  fmt::print(
      "{} bytes; {} saves {:.2f} ms, a versus result {:.2f} ms (at most {:.1f} ms); a bare write {:.2f} ms\n", size,
      kSaves, saves, result, kFrame, bare);
  Player::destroy();
  platform::Store::forgetAll();
  fs::remove_all(folder);
  return saves <= kFrame && result <= kFrame ? 0 : 1;
}
