#include "service/Rankings.h"

#include <algorithm>
#include <ranges>

#include "engine/core/TimeUtil.h"
#include "platform/data/Json.h"
#include "platform/time/Clock.h"
#include "rules/profile/Calendar.h"
#include "rules/profile/Player.h"

namespace service {

using base::Value;
using core::TimeUtil::getCurLocalTimeSecond;
using profile::Player;

struct Rankings::Kind {
  int first, count;  // the keys of the rankings
  bool weekly;
  std::int64_t maxScore;   // higher scores are refused; the best players are far below this
  std::int64_t maxSecond;  // the same for the second number, such as a level
  bool isSum;              // the score is a sum of many battles, so new accounts can't have a high one
};

namespace {

constexpr int kChallenges = 8;
constexpr std::int64_t kMaxRunScore = 50'000'000;
constexpr std::int64_t kMaxBeginnerScore = 10'000'000;  // for a challenge run in an account's first week
constexpr std::int64_t kMaxHourScore = 15 * 60;         // 15 points for a won battle each minute
constexpr std::int64_t kMaxWeekScore = kMaxHourScore * 24 * 7, kMaxTotalScore = 500 * kMaxWeekScore;
constexpr std::int64_t kMaxLevel = 99;  // of the challenge
constexpr int kMostRows = 100;

// Returns the week of the request, by the player's calendar. Because of time zones, two different weeks can be the
// current one somewhere on earth. The week before is also valid, for scores that had to wait for a connection. For all
// other values, returns the service's current week.
std::int64_t weekOf(const Call& call) {
  // The same midnight comes 26 hours later in the last time zone than in the first.
  constexpr std::int64_t kMaxZoneDifference = 26 * 60 * 60 * 1000;
  std::int64_t now = platform::Clock::wall();
  std::int64_t oldest = profile::Calendar::week(now - kMaxZoneDifference) - 1,
               newest = profile::Calendar::week(now + kMaxZoneDifference);
  bool isValid = call.week >= oldest && call.week <= newest;
  return isValid ? call.week : profile::Calendar::week(now);
}

}  // namespace

Rankings::Rankings(Database& data) : data_(data) {
  data_.each("select board, week, first, account from score", {}, [this](const Value& row) {
    orders_[{int(row.at(0).integer()), row.at(1).integer()}].insert({row.at(2).integer(), row.at(3).integer()});
  });
}

void Rankings::handleSaved(bool isSaved) {
  auto undo = std::exchange(undo_, {});
  if (isSaved) return;
  for (auto& undoMove : undo | std::views::reverse) undoMove();
}

void Rankings::move(Key key, std::optional<Entry> from, std::optional<Entry> to) {
  auto change = [this, key](const auto& old, const auto& next) {
    Order& order = orders_[key];
    if (old) order.erase(*old);
    if (next) order.insert(*next);
  };
  change(from, to);
  undo_.push_back([=] { change(to, from); });
}

Rankings::Ranking Rankings::rankingOf(const Call& call) {
  static constexpr Kind kKinds[] = {
      {Player::STORAGE_KEY_VS_CHALLENGE_RANK, kChallenges, false, kMaxRunScore, INT32_MAX, false},
      {Player::STORAGE_KEY_PVP_RANK_TOTAL_SCORE, 1, false, kMaxTotalScore, INT32_MAX, true},
      {Player::STORAGE_KEY_PVP_RANK_WEEKLY_SCORE, 1, true, kMaxWeekScore, INT32_MAX, true},
      {Player::STORAGE_KEY_VS_CHALLENGE_RANK_NEW, kChallenges, true, kMaxRunScore, kMaxLevel, false}};
  constexpr int kLastWeek = 2;  // value of the field "data_index"
  int key = call.number("data_key", 0, 1 << 20);
  auto kind = std::ranges::find_if(kKinds, [&](auto& one) { return key >= one.first && key < one.first + one.count; });
  if (kind == std::end(kKinds)) throw kNotUnderstood;
  std::int64_t week = kind->weekly ? weekOf(call) : 0;
  bool last = call.number("data_index", 0, kLastWeek) == kLastWeek;
  return {*kind, key, week, last ? week - 1 : week};
}

Value Rankings::save(const Call& call) {
  Ranking ranking = Rankings::rankingOf(call);
  Value accepted = Value::record({{"success_list", Value::list({ranking.key})}});
  // The score had to wait for a connection for so long that no ranking shows its week any more.
  bool isTooLate = ranking.week && call.week && call.week < ranking.week;
  if (isTooLate) return accepted;
  auto numbers = call.numbers("data_value");
  auto number = [&](std::size_t index) {
    return std::clamp<std::int64_t>(index < numbers.size() ? numbers[index] : 0, 0, INT32_MAX);
  };
  Entry next{number(0), call.account};
  Value account = data_.row("select struck, made from account where id = ?", {call.account});
  // The difference is negative if the server's clock was set back.
  double hours = std::max(0., double(getCurLocalTimeSecond() - account.at(1).integer()) / 3600);
  constexpr double kWeek = 7 * 24;
  bool isTooSoon = ranking.kind.isSum ? double(next.score) > double(kMaxHourScore) * (hours + 1)
                                      : hours < kWeek && next.score > kMaxBeginnerScore;
  // For sums, the second number counts the battles, and even a lost one brings some points.
  std::int64_t maxSecond = ranking.kind.isSum ? next.score : ranking.kind.maxSecond;
  if (next.score > ranking.kind.maxScore || number(1) > maxSecond || isTooSoon) throw kNotUnderstood;
  bool isStruck = account.at(0).integer() > 0;
  if (isStruck) return accepted;
  const Key key{ranking.key, ranking.week};
  std::optional<Entry> old = entryOf(key, call.account);
  // Keep the better score. The new one may be older, and have arrived late.
  if (old && next.score < old->score) return accepted;
  data_.run(
      "insert or replace into score (board, week, account, first, second) values (?, ?, ?, ?, ?)",
      {key.first, key.second, call.account, next.score, number(1)});
  move(key, old, next);
  return accepted;
}

// --- lists ---

std::optional<Rankings::Entry> Rankings::entryOf(Key key, std::int64_t account) {
  Value row = data_.row(
      "select first from score where board = ? and week = ? and account = ?", {key.first, key.second, account});
  if (!row) return std::nullopt;
  return Entry{row.at(0).integer(), account};
}

// Returns the rows that the game shows for these accounts, in the same order. "cross join" makes SQLite start with the
// few accounts instead of searching the whole table.
Value Rankings::rows(const Ranking& ranking, const Value& accounts) {
  return data_.rows(
      "select cast(a.id as text), a.name, a.nickname, ifnull(now.first, 0), ifnull(now.second, 0),"
      " ifnull(last.first, 0), ifnull(last.second, 0)"
      " from json_each(?1) one cross join account a on a.id = one.value"
      " left join score now on now.board = ?2 and now.week = ?3 and now.account = a.id"
      " left join score last on last.board = ?2 and last.week = ?4 and last.account = a.id"
      " order by one.key",
      {*platform::writeJson(accounts), ranking.key, ranking.week, ranking.week - 1});
}

Value Rankings::page(const Ranking& ranking, int offset, int count) {
  Order& order = orders_[ranking.ranked()];
  Value accounts = Value::list();
  for (auto entry = order.find_by_order(std::size_t(offset)); entry != order.end() && count > 0; ++entry, --count)
    accounts.push(entry->account);
  return Value::record({{"ranking_list", rows(ranking, accounts)}, {"ranking_total", order.size()}});
}

Value Rankings::pageAt(const Call& call) {
  return page(rankingOf(call), call.number("data_offset", 0, INT32_MAX), call.number("data_count", 1, kMostRows));
}

Value Rankings::pageOfPlayer(const Call& call) {
  Ranking ranking = Rankings::rankingOf(call);
  int count = call.number("data_count", 1, kMostRows), rank = -1;
  if (auto entry = entryOf(ranking.ranked(), call.account)) rank = int(orders_[ranking.ranked()].order_of_key(*entry));
  Value found = page(ranking, std::max(rank, 0) / count * count, count);
  found.set("ranking_user", rank);
  return found;
}

// Also lists players whose only score is from the week before.
Value Rankings::listPlayers(const Call& call) {
  constexpr std::size_t kMostFriends = 5001;  // including the player
  Ranking ranking = Rankings::rankingOf(call);
  Value names = Value::list();
  for (std::string_view name : online::split(call.text("user_list"), ','))
    if (names.size() < kMostFriends) names.push(name);
  Value accounts = Value::list();
  data_.each(
      "select a.id from (select distinct lower(value) name from json_each(?)) one cross join account a"
      " on a.name = one.name cross join score s on s.board = ?2 and s.week in (?3, ?4) and s.account = a.id"
      " group by a.id order by max(iif(s.week = ?3, s.first, -1)) desc, a.id",
      {*platform::writeJson(names), ranking.key, ranking.rankedWeek, ranking.week - 1},
      [&](const Value& row) { accounts.push(row.at(0)); });
  return Value::record({{"ranking_list", rows(ranking, accounts)}});
}

// --- removing old scores ---

void Rankings::eachMinute() {
  removeOldWeeks();
  removeStruck();
}

void Rankings::removeOldWeeks() {
  constexpr std::int64_t kWeeksKept = 3;
  constexpr int kMaxDeletions = 2000;  // number of rows to delete at a time; more could delay requests
  std::int64_t newest = profile::Calendar::week(platform::Clock::wall()) - kWeeksKept;
  auto isOld = [&](auto& one) { return one.first.second > 0 && one.first.second <= newest; };
  auto old = std::ranges::find_if(orders_, isOld);
  if (old == orders_.end()) return;
  auto [ranking, week] = old->first;
  data_.run(
      "delete from score where board = ?1 and week = ?2 and account in"
      " (select account from score where board = ?1 and week = ?2 order by account limit ?3)",
      {ranking, week, kMaxDeletions});
  if (!data_.changedRows()) orders_.erase(old);  // all rows of this week were already deleted
}

// Removes the scores of players that the operator has excluded with `--strike`. That command runs in a separate
// process, and only sets the column "struck" to 1. This function removes the scores, and then sets the column to 2.
void Rankings::removeStruck() {
  for (const Value& row : data_.rows("select id from account where struck = 1").items()) {
    std::int64_t account = row.at(0).integer();
    for (const Key& key : orders_ | std::views::keys) {
      std::optional<Entry> entry = entryOf(key, account);
      if (!entry) continue;
      data_.run("delete from score where board = ? and week = ? and account = ?", {key.first, key.second, account});
      move(key, entry, {});
    }
    data_.run("update account set struck = 2 where id = ?", {account});
  }
}

}  // namespace service
