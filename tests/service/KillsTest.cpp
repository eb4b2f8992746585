// An account buys and finds things, while its game, the service or both are killed.
#include "engine/core/GameEnds.h"
#include "platform/files/Store.h"
#include "rules/online/Mirror.h"
#include "rules/profile/Items.h"
#include "rules/profile/Player.h"
#include "service/Online.h"
#include "service/Process.h"

namespace {

using profile::Items, profile::Player;

constexpr int kBadge = 7, kPrice = 3, kRich = 100000;

struct State {
  int gold, diamonds, badges;
};

// Ends only with a kill. What it tells lies on its disk or at the service.
struct Game {
  explicit Game(int told) : told_(told) {
    client_->requestConfig(600, 5, 1000);
    client_->autologin("0_device", "secret", "", "", "", {scope_, [this](int code, const base::Value& reply) {
                                                            if (code <= 0) _exit(1);
                                                            load(reply);
                                                          }});
    for (int turn = 1;; ++turn) {
      {
        platform::Store::Together saves;
        if (Player::exists()) play(turn);  // after it has told what the last life has left
        turnWithPeer();
      }
      if (Player::exists()) tell();
    }
  }

 private:
  void load(const base::Value& reply) {
    auto mirror = base::make<online::Mirror>(client_, reply, -1);
    Player::onlineUserData = mirror;
    mirror->load([](bool good) {
      if (!good) _exit(1);
      Player::isOnlineUser = true;
      Player::open(0, "0_device");
      if (Player::diamond() < kRich) Player::setDiamond(2 * kRich);
    });
  }
  static void play(int turn) {
    constexpr int kFinds = 7, kBuys = 40;
    if (turn % kFinds == 0) Player::addGold(1);
    if (turn % kBuys == 0)
      Player::deal(
          base::Scope::program(),
          [] {
            Player::addDiamond(-kPrice);
            Items::addItem(kBadge, 1);
          },
          {});
  }
  void tell() const {
    State state{Player::gold(), Player::diamond(), Items::getItemCount(kBadge)};
    if (write(told_, &state, sizeof state) != sizeof state) _exit(1);
  }
  int told_;
  base::Ref<online::Client> client_ = base::make<online::Client>(overTheNet);
  base::Scope scope_;
};

struct KillsTest : Sandbox {
  // The first thing that a game tells, and the last.
  std::pair<State, State> live(int killsOfService) {
    int pipe[2];
    if (::pipe(pipe)) std::abort();
    pid_t game = fork();
    if (!game) Game play(pipe[1]);
    close(pipe[1]);
    auto hear = [&](State& state) { return read(pipe[0], &state, sizeof state) == sizeof state; };
    State first{}, last{};
    EXPECT_TRUE(hear(first));
    last = first;
    for (int i = 0; i <= killsOfService; ++i) {
      for (int turns = 100 + base::Random::main().below(400); turns > 0; --turns) hear(last);
      if (i < killsOfService) restart();
    }
    kill(game, SIGKILL);
    waitpid(game, nullptr, 0);
    while (hear(last));
    close(pipe[0]);
    return {first, last};
  }
  void restart() {
    service = nullptr;
    service = std::make_unique<Process>(folder / "service.db");
  }
  std::unique_ptr<Process> service;
};

}  // namespace

TEST_F(KillsTest, NothingIsLostOrDoubled) {
  constexpr int kLives = 30;
  restart();
  State before = live(0).second;
  int worth = before.diamonds + kPrice * before.badges, bought = before.badges;
  for (int i = 0; i < kLives; ++i) {
    SCOPED_TRACE(i);
    if (i % 3 == 0) restart();  // both
    auto [first, last] = live(i % 3);
    EXPECT_GE(first.gold, before.gold);
    EXPECT_LE(first.gold, before.gold + 1);  // found in the turn of the kill
    EXPECT_GE(first.badges, before.badges);
    EXPECT_LE(first.badges, before.badges + 1);  // bought without having heard of it
    EXPECT_EQ(first.diamonds + kPrice * first.badges, worth);
    before = last;
  }
  EXPECT_GT(before.badges, bought);
}
