// Kills the program a hundred times while the player plays, each time a little later.
#include <sys/wait.h>

#include <chrono>
#include <csignal>
#include <set>

#include "Profile.h"
#include "platform/data/Json.h"

namespace {

using profile::EnergyManager, profile::Items, profile::Player, profile::Progress;

// Depends on nothing but the step, the profile and the seeded random numbers, so that two runs
// pass through the same states. In 32 steps, each of the eight kinds comes four times.
void takeStep(int step) {
  switch (step % 8) {
    case 0:
      return Progress::setStageLevel(0, step / 8 % 15, step % 3, step);
    case 1:
      return Player::setGold(Player::gold() + 100);
    case 2:
      return Player::setGifts(Player::gifts() + 1);
    case 3:
      return void(Items::openGift());
    case 4:
      return Items::addItem(100, 1);
    case 5:
      return Items::hammerTheKabiThenGetShow(Items::IRON_HAMMER, Items::PAY_HAMMER, [](const auto&) {});
    case 6:
      return void(EnergyManager::getInstance().reduceEnergyPoints());
    case 7:
      return void(Progress::upgradeTech(step % 5, 50));
  }
}

// Reads the store and not the values in `Player`, since the test is about what has been saved.
std::string storedProfile() {
  auto store = platform::Store::open(Player::DEFAULT_PLAYER_ACCOUNT_NAME);
  return *platform::writeJson(store->all());
}

}  // namespace

TEST_F(ProfileTest, KillsLoseNoFinishedStep) {
  tables::ItemPropertyManager::readItemAndShowData(
      {{"10001", "0", "look", "d", "10", "0"}, {"11001", "0", "look", "d", "10", "1"}});
  constexpr int kSteps = 32;
  auto playSteps = [](auto reached) {
    // The same seed gives the same gifts and costumes in each run. Otherwise the states couldn't
    // be compared.
    base::Random::main().seed(3);
    createProfile();
    reached(0);
    for (int step = 0; step < kSteps; ++step) {
      takeStep(step);
      reached(step + 1);
    }
  };
  std::vector<std::string> states;
  // `states[n]` is the profile after n finished steps, so there are 33 with the new one.
  playSteps([&](int) { states.push_back(storedProfile()); });
  std::set<std::string> distinctStates(states.begin(), states.end());
  // More than 24 of the 33 must differ, or a lost step could go unnoticed.
  EXPECT_GT(distinctStates.size(), states.size() * 3 / 4);

  for (int kill = 0; kill < 100; ++kill) {
    Player::destroy();
    Player::clearLocal();
    int pipe[2];
    ASSERT_EQ(::pipe(pipe), 0);
    pid_t game = fork();
    if (game == 0) {
      playSteps([&](int step) {
        if (::write(pipe[1], &step, sizeof step) != sizeof step) _exit(1);
      });
      // Leaves without the clean-up of the test program, which the child has copied from its
      // parent.
      _exit(0);
    }
    ::close(pipe[1]);
    // Ends up as the last step that the child reported, because the pipe is read to its end after
    // the kill.
    int step = -1;
    // Spreads the kills over the run: the first waits for one report, the last for 32, as 99 * 32
    // / 100 is 31.
    for (int i = 0; i <= kill * kSteps / 100; ++i) ASSERT_EQ(::read(pipe[0], &step, sizeof step), ssize_t(sizeof step));
    // Waits a little, so that the kill comes in the middle of a step.
    auto moment = std::chrono::steady_clock::now() + std::chrono::microseconds(kill * 37 % 1500);
    while (std::chrono::steady_clock::now() < moment);
    ::kill(game, SIGKILL);
    ::waitpid(game, nullptr, 0);
    while (::read(pipe[0], &step, sizeof step) == ssize_t(sizeof step));
    ::close(pipe[0]);

    // All finished steps must be saved, and the one that was interrupted either completely or not at all.
    platform::Store::closeAll();
    std::string found = storedProfile();
    EXPECT_TRUE(
        found == states[std::size_t(step)] || found == states[std::min(std::size_t(step) + 1, states.size() - 1)])
        << "after " << step;
    Player::open();
    EXPECT_TRUE(Progress::isStageOpen(0));
  }
}
