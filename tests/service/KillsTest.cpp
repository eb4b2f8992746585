// A player with an account finds gold and buys badges, while the game, the service or both are killed.
#include "engine/core/GameEnds.h"
#include "platform/files/Store.h"
#include "rules/online/OnlineProfile.h"
#include "rules/profile/Items.h"
#include "rules/profile/Player.h"
#include "service/Online.h"
#include "service/Process.h"

namespace {

using profile::Items, profile::Player;

constexpr int kBadge = 7, kPrice = 3, kEnoughDiamonds = 100000;

struct State {
  int gold, diamonds, badges;
  bool isWritten;  // all of it is either on the disk or at the service
};

// The game in a process of its own, which plays until it is killed. After each iteration of the main loop, it writes
// its state to the pipe.
struct Game {
  explicit Game(int pipe) : pipe_(pipe) {
    platform::Clock::runByItself();  // with a stepped clock, each iteration would wait for the disk
    client_->requestConfig(600, 5, 1000);
    auto callback = [this](int code, const base::Value& reply) {
      if (code <= 0) _exit(1);
      load(reply);
    };
    client_->autologin("0_device", "secret", "", "", "", {scope_, callback});
    for (int iteration = 1;; ++iteration) {
      {
        platform::Store::BatchWrite saves;
        if (Player::exists()) play(iteration);  // only after the first report, which shows what the last kill has left
        deliverAndSleep();
      }
      if (Player::exists()) reportState();
    }
  }

 private:
  void load(const base::Value& reply) {
    auto onlineProfile = base::make<online::OnlineProfile>(client_, reply);
    Player::onlineUserData = onlineProfile;
    onlineProfile->load([](bool good) {
      if (!good) _exit(1);
      Player::open(0, "0_device");
      if (Player::diamond() < kEnoughDiamonds) Player::setDiamond(2 * kEnoughDiamonds);
    });
  }
  static void play(int iteration) {
    constexpr int kFinds = 7, kBuys = 40;
    if (iteration % kFinds == 0) Player::addGold(1);
    if (iteration % kBuys == 0)
      Player::deal(
          base::Scope::program(),
          [] {
            Player::addDiamond(-kPrice);
            Items::addItem(kBadge, 1);
          },
          {});
  }
  void reportState() const {
    State state{Player::gold(), Player::diamond(), Items::getItemCount(kBadge), platform::Store::isWriteOver()};
    if (write(pipe_, &state, sizeof state) != sizeof state) _exit(1);
  }
  int pipe_;
  base::Ref<online::Client> client_ = base::make<online::Client>(&online::Client::sendByHttp);
  base::Scope scope_;
};

// The first and the last state that a process of the game has reported, and the last that was safely written.
struct Life {
  State first{}, last{}, written{};
};

struct KillsTest : Sandbox {
  Life playUntilKilled(int killsOfService) {
    int pipe[2];
    if (::pipe(pipe)) std::abort();
    pid_t game = fork();
    if (!game) Game play(pipe[1]);
    close(pipe[1]);
    Life life;
    auto readState = [&] {
      State& state = life.last;
      bool isRead = read(pipe[0], &state, sizeof state) == sizeof state;
      if (state.isWritten) life.written = state;
      return isRead;
    };
    EXPECT_TRUE(readState());
    life.first = life.written = life.last;
    for (int i = 0; i <= killsOfService; ++i) {
      for (int reports = 100 + base::Random::main().below(400); reports > 0; --reports) readState();
      if (i < killsOfService) restart();
    }
    kill(game, SIGKILL);
    waitpid(game, nullptr, 0);
    while (readState());
    close(pipe[0]);
    return life;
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
  Life before = playUntilKilled(0);
  int worth = before.last.diamonds + kPrice * before.last.badges, bought = before.last.badges;
  for (int i = 0; i < kLives; ++i) {
    SCOPED_TRACE(i);
    if (i % 3 == 0) restart();  // the service is killed as well
    Life life = playUntilKilled(i % 3);
    const State& first = life.first;
    EXPECT_GE(first.gold, before.written.gold);
    EXPECT_LE(first.gold, before.last.gold + 1);  // one more may have been found after the last report
    EXPECT_GE(first.badges, before.last.badges);
    EXPECT_LE(first.badges, before.last.badges + 1);  // one more may have been bought without an answer
    EXPECT_EQ(first.diamonds + kPrice * first.badges, worth);
    before = life;
  }
  EXPECT_GT(before.last.badges, bought);
}
