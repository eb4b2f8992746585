/*
 * Plays a number of evenings through the game's own rules and books what each activity changes in
 * the player's purse. simulateEvenings() sets the clock and calls playEvening(), which logs in,
 * runs the activities in a fixed order and logs out. Each activity runs inside recordChanges(),
 * which measures from the purse that the activity before it left. Requests go to a service object
 * in the same process, and await() holds the simulation until their callback is called, so
 * activities don't overlap.
 */
#include "sim/Economy.h"

#include <cstdio>
#include <fstream>

#include "platform/loop/Loop.h"
#include "rules/battle/Career.h"
#include "rules/online/OnlineProfile.h"
#include "rules/profile/Challenge.h"
#include "rules/profile/Codes.h"
#include "rules/profile/EnergyManager.h"
#include "rules/profile/Items.h"
#include "rules/profile/Progress.h"
#include "rules/profile/Statistics.h"
#include "rules/profile/Ui.h"
#include "rules/profile/Versus.h"
#include "rules/rewards/AchievementManager.h"
#include "rules/rewards/DailyAwardsManager.h"
#include "rules/rewards/SignInMonth.h"
#include "rules/shop/Purchase.h"
#include "rules/tables/ExcelFileDataManager.h"
#include "service/Connection.h"
#include "sim/Campaign.h"

namespace sim {
namespace {

using base::Value, online::Client;
using profile::Challenge, profile::Items, profile::Player, profile::Progress, profile::Versus;
using rewards::AchievementManager, rewards::DailyAwardsManager, rewards::SignInMonth;

// Adds up the counts of all kinds of items: 2 of one and 3 of another give 5. Trading one item for
// another therefore leaves no trace in the ledger.
Purse currentPurse() {
  Purse purse{Player::gold(), Player::diamond(), Player::gifts()};
  for (const auto& [item, count] : Items::itemInfos().fields()) purse.items += profile::toInt(count);
  return purse;
}

class SimulatedPlayer {
 public:
  SimulatedPlayer(const Skill& skill, std::uint64_t seed);
  ~SimulatedPlayer() { Client::destroy(); }
  void playEvening();
  Evenings evenings;

 private:
  void login();
  void logout();
  void recordChanges(const char* what, const std::function<void()>& activity);
  void calendar();
  void campaign();
  std::pair<int, int> nextLevel();
  void versus();
  void challenges();
  void takeMedals();
  void takeTasks();
  void shop();
  static void useHammer(int payment);

  const Skill& skill_;
  std::uint64_t seed_;
  service::Service service_{{}};
  service::Connection connection_;
  // Null until the first login. logout() clears the profile but keeps the reference, which tells
  // login() that the account exists.
  base::Ref<online::OnlineProfile> onlineProfile_;
  base::Ref<base::Object> medals_ = AchievementManager::listen();
  std::map<std::pair<int, int>, int> awards_;  // gold award of each level that the player has won
  int firstWins_ = 0, research_ = 0;           // gold from first wins, and gold spent on research
  int versusCount_ = 0, boughtItems_ = 0;
  Purse lastPurse_;
};

SimulatedPlayer::SimulatedPlayer(const Skill& skill, std::uint64_t seed) : skill_(skill), seed_(seed) {
  Client::gameTransport() = [this](auto& request, const online::Fields& fields, const auto& answered) {
    connection_.ask(service_, request, fields, answered);
  };
  profile::ui().askToBuy = [](int, const std::string&, auto yes, auto) { yes(); };
  await([](auto over) {
    base::Join join(base::Scope::program(), "tables", over);
    tables::ExcelFileDataManager::load(join);
    tables::ExcelFileDataManager::loadExcelSignInAwardsData([end = join.part("calendar")] { end(true); });
    join.go();
  });
}

// Logs the player in, or registers the account on the first evening. Whatever has changed since the last evening is
// recorded as an error.
void SimulatedPlayer::login() {
  Value reply;
  await([&](auto over) {
    auto answered = [&reply, over](int, const Value& given) {
      reply = given;
      over();
    };
    Client::Callback answer{base::Scope::program(), answered};
    auto& client = Client::getInstance();
    if (onlineProfile_)
      client.login("anna", "secret", answer);
    else
      client.registerAccount("anna", "secret", "", "", "", answer);
  });
  // Must be read before the next line sets onlineProfile_, or no evening would count as the first.
  bool isNew = !onlineProfile_;
  onlineProfile_ = base::make<online::OnlineProfile>(&Client::getInstance(), reply);
  await([&](auto over) { onlineProfile_->load([over](bool) { over(); }); });
  Player::onlineUserData = onlineProfile_;
  Player::open(Player::PLAYER_DIFFICULTY_MODE_MUSTACHE, "anna");
  profile::EnergyManager::getInstance().init();
  // Starting from an empty purse books all that a new account owns under "the start".
  if (isNew) lastPurse_ = {};
  recordChanges(isNew ? "the start" : kOvernight, [] {});
}

// Changes that arrive during these frames come after the last entry of the evening, so the next
// login books them as overnight ones.
void SimulatedPlayer::logout() {
  for (int frame = 0; frame < 30; ++frame) platform::Loop::runOnce(100);  // lets the last uploads finish
  Player::destroy();
  Player::onlineUserData = nullptr;
  onlineProfile_->clear();
}

// Runs an activity, and adds all changes since the previous one to its entry in the ledger.
void SimulatedPlayer::recordChanges(const char* what, const std::function<void()>& activity) {
  activity();
  // The new purse becomes the base for the next call at once. With 100 gold before and 160 now,
  // the entry's gold grows by 60; spending makes it fall.
  Purse now = currentPurse(), before = std::exchange(lastPurse_, now);
  Ledger& ledger = evenings.ledger;
  auto entry = std::ranges::find(ledger, what, &Ledger::value_type::first);
  if (entry == ledger.end()) entry = ledger.insert(ledger.end(), {what, {}});
  for (int Purse::* money : {&Purse::gold, &Purse::diamonds, &Purse::gifts, &Purse::items})
    entry->second.*money += now.*money - before.*money;
}

// The order matters: tasks and medals come after the battles that may complete them, and gifts are
// opened once both may have brought some. Versus matches take their hearts before the challenges,
// which make do with the rest.
void SimulatedPlayer::playEvening() {
  login();
  recordChanges("calendar", [this] { calendar(); });
  recordChanges("campaign", [this] { campaign(); });
  recordChanges("versus", [this] { versus(); });
  recordChanges("challenges", [this] { challenges(); });
  recordChanges("tasks", [this] { takeTasks(); });
  recordChanges("medals", [this] { takeMedals(); });
  recordChanges("gifts", [] {
    while (Player::gifts() > 0) Items::openGift();
  });
  // The difference is the price of the research: 900 gold before and 300 after add 600 to
  // research_, which campaign() notes with the next first win.
  recordChanges("research", [this] {
    int before = Player::gold();
    buyResearch();
    research_ += before - Player::gold();
  });
  recordChanges("shop", [this] { shop(); });
  logout();
}

// --- activities that earn something ---

void SimulatedPlayer::calendar() {
  base::Ref<SignInMonth> month;
  await([&](auto over) {
    SignInMonth::load(base::Scope::program(), [&, over](auto loaded) {
      month = loaded;
      over();
    });
  });
  await([&](auto over) { month->signIn(base::Scope::program(), [over](bool) { over(); }); });
  for (int gift : {1, 2, 3})
    await([&](auto over) { month->takeGift(gift, base::Scope::program(), [over](bool) { over(); }); });
}

void SimulatedPlayer::campaign() {
  constexpr int kBattles = 4;
  for (int i = 0; i < kBattles && profile::EnergyManager::getInstance().getEnergyPoints() > 0; ++i) {
    auto [stage, level] = nextLevel();
    FightResult result = fight(stage, level, skill_, ++seed_);
    // emplace() succeeds only for a level that isn't in awards_ yet. Winning a level again changes
    // neither its stored award nor firstWins_.
    if (result.won && awards_.emplace(std::pair(stage, level), result.award).second) {
      // Noted before firstWins_ grows, so the entry holds the gold of earlier levels only. Stage 0
      // and level 4 become "1-5".
      evenings.levels.push_back({fmt::format("{}-{}", stage + 1, level + 1), research_, firstWins_});
      firstWins_ += result.award;
    }
    platform::Clock::step(result.milliseconds);
    AchievementManager::checkAchievementAfterStageClear();
  }
}

// Returns the next level that isn't won yet. If its stage is locked, or if all levels are won, returns the one that
// pays best.
std::pair<int, int> SimulatedPlayer::nextLevel() {
  for (int stage = 0; stage < Progress::kPlayableStages; ++stage) {
    const auto& limit = Progress::limitOf(stage);
    // One sufficient count is enough: with limits of 10 matches and 5 challenge runs, 5 runs open
    // the stage even after only 3 matches. The search ends at the first locked stage.
    if (Versus::getPVPBattleCountTotal() < limit.versus && Challenge::getVSChallengeCountTotal(0) < limit.challenges)
      break;
    if (stage > Progress::getStageOpenIndex()) Progress::setStageOpenIndex(stage);
    for (int level = 0; level < Progress::kLevelsPerStage; ++level)
      if (auto known = Progress::getStageLevelInfo(stage, level); !known || known->second == 0) return {stage, level};
  }
  auto pay = [](const auto& one) {
    return battle::PlayerCareer::goldAward(
        one.second, Progress::getStageLevelInfo(one.first.first, one.first.second)->second + 1);
  };
  // awards_ must hold at least one level here. Among levels that pay the same, the first in the
  // map is taken, so the lowest stage and level.
  return std::ranges::max_element(awards_, {}, pay)->first;
}

// Records the results of versus matches. The player wins every second one. Each costs a heart, like a challenge run.
void SimulatedPlayer::versus() {
  constexpr int kBattles = 3, kWin = 15, kLoss = 5;
  if (!Progress::isStageLevelOpen(0, 1)) return;
  // The heart is taken in the loop's condition, after the count is checked, so none is lost after
  // the third match, and the loop ends when no heart is left.
  for (int i = 0; i < kBattles && profile::EnergyManager::getInstance().reduceEnergyPoints(); ++i) {
    // The count goes on over the evenings: with three matches each, the first evening wins matches
    // 1 and 3, the second only match 5.
    bool won = ++versusCount_ % 2;
    // IsWinner is 0 for a win and 1 for a loss.
    Value own = Value::record(
        {{"JoinData", Value::record({{"userID", Player::getOnlineUserID()}})},
         {"IsWinner", won ? 0 : 1},
         {"RewardScore", won ? kWin : kLoss}});
    Value room = Value::record({{Versus::PVP_BATTLE_FINISHED, true}, {"Players", Value::list({own})}});
    Versus::setPVPBattleResultInfos(room);
  }
}

void SimulatedPlayer::challenges() {
  constexpr int kRuns = 2, kOfferedMode = 0, kStage = 100, kTime = 150000;  // ms
  constexpr int kFirst = 180000, kMore = 280000;                            // the first score, and how much it grows
  if (!Challenge::getVSChallengeIsOpen(kOfferedMode)) return;
  // The score grows with the share of levels won: half of them give 180000 + 140000 = 320000, all
  // of them 460000. Multiplying before dividing keeps the share from being rounded down to 0.
  for (int i = 0; i < kRuns && profile::EnergyManager::getInstance().reduceEnergyPoints(); ++i)
    battle::PlayerCareer().saveRun(kStage, 0, kFirst + kMore * int(awards_.size()) / Progress::kPlayableLevels, kTime);
  AchievementManager::checkAchievementAfterStageClear();
}

void SimulatedPlayer::takeTasks() {
  for (const auto& [id, task] : tables::DailyAwardsDataManager::DAILY_AWARDS_INFOS_DIC)
    if (DailyAwardsManager::isDailyAwardWaiting(id))
      await([&](auto over) { DailyAwardsManager::takeAward(task, base::Scope::program(), over); });
}

void SimulatedPlayer::takeMedals() {
  using profile::Statistics;
  for (const auto& [type, set] : tables::AchievementDataManager::GAME_ACHIEVEMENT_INFOS_DETAILS_DIC)
    for (const auto& medal : set.achievementDatas)
      if (int key = AchievementManager::getAchievementStorageKey(type, medal.level);
          Statistics::isAchievementCompleted(key) && !Statistics::isAchievementAwardGotten(key))
        await([&](auto over) { Items::getAchievementGift(&medal, [over](bool) { over(); }); });
}

// --- activities that spend something ---

// Uses all hammers, then spends the diamonds on costumes and on items that help in battles.
void SimulatedPlayer::shop() {
  constexpr int kMinDiamonds = 60, kBattleItems[] = {5, 6, 7, 10};  // the items are rows of the shop's table
  while (Items::getItemCount(profile::ItemConst::ITEM_ID_IRON_HAMMER) > 0) useHammer(Items::PAY_HAMMER);
  // The index runs on over the evenings: rows 5, 6, 7, 10, then 5 again. The loop relies on each
  // round lowering the diamonds; the last round starts with at least 60.
  while (Player::diamond() >= kMinDiamonds) {
    useHammer(Items::PAY_DIAMONDS);
    await([&](auto over) {
      shop::purchaseInShop(
          base::Scope::program(), kBattleItems[std::size_t(boughtItems_++) % std::size(kBattleItems)],
          [over](bool) { over(); });
    });
  }
}

void SimulatedPlayer::useHammer(int payment) {
  await([&](auto over) {
    Items::hammerTheKabiThenGetShow(Items::IRON_HAMMER, payment, [over](const auto&) { over(); });
  });
}

}  // namespace

Evenings simulateEvenings(int days, const Skill& skill, std::uint64_t seed) {
  constexpr double kDay = 24 * 60 * 60 * 1000.;
  SimulatedPlayer player(skill, seed);
  auto first = double(platform::Clock::wall());
  for (int day = 0; day < days; ++day) {
    // Battles have moved the clock, so the step is the rest up to the same time of the next day:
    // after 40 minutes of play it's 23 h 20 min.
    platform::Clock::step(first + day * kDay - double(platform::Clock::wall()));
    player.playEvening();
  }
  return std::move(player.evenings);
}

// The closing bar in `start` keeps "tasks" from matching a longer name. A row counts only if four
// numbers follow; otherwise the search goes on. A missing page or row gives zeros.
Purse expectedSums(const std::string& page, const std::string& what) {
  std::ifstream file(page);
  std::string start = "| " + what + " |";
  Purse purse;
  for (std::string line; std::getline(file, line);)
    if (line.starts_with(start) && std::sscanf(
                                       line.c_str() + start.size(), "%d | %d | %d | %d", &purse.gold, &purse.diamonds,
                                       &purse.gifts, &purse.items) == 4)
      return purse;
  return {};
}

}  // namespace sim
