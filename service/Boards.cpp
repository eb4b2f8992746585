#include "service/Boards.h"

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

namespace {

struct Kind {
  int first, count;
  bool weekly;
  std::int64_t highest;  // higher scores are refused; the best players are far below this
  bool grows;            // the score is a sum of many battles, not the best result of a single game
};
constexpr int kChallenges = 8;
constexpr std::int64_t kBestRun = 50'000'000;
constexpr std::int64_t kBestBeginner = 10'000'000;  // in an account's first week
constexpr std::int64_t kBestHour = 15 * 60;         // 15 points for a won battle each minute
constexpr std::int64_t kBestWeek = kBestHour * 24 * 7, kBestPlayer = 500 * kBestWeek;
constexpr Kind kKinds[] = {
    {Player::STORAGE_KEY_VS_CHALLENGE_RANK, kChallenges, false, kBestRun, false},
    {Player::STORAGE_KEY_PVP_RANK_TOTAL_SCORE, 1, false, kBestPlayer, true},
    {Player::STORAGE_KEY_PVP_RANK_WEEKLY_SCORE, 1, true, kBestWeek, true},
    {Player::STORAGE_KEY_VS_CHALLENGE_RANK_NEW, kChallenges, true, kBestRun, false}};

constexpr int kMostRows = 100;

// Returns the week of the request. Weeks begin at midnight in the player's time zone, so two different weeks can be the
// current one somewhere on earth. The week before is also valid, for scores that had to wait for a connection. If the
// request has any other week, it is replaced by the current one.
std::int64_t weekOf(const Call& call) {
  // The same midnight comes 26 hours later in the last time zone than in the first.
  constexpr std::int64_t kFarthest = 26 * 60 * 60 * 1000;
  std::int64_t now = platform::Clock::wall();
  std::int64_t oldest = profile::Calendar::week(now - kFarthest) - 1, newest = profile::Calendar::week(now + kFarthest);
  bool isSeen = call.week >= oldest && call.week <= newest;
  return isSeen ? call.week : profile::Calendar::week(now);
}

}  // namespace

Boards::Boards(Database& data) : data_(data) {
  data_.each("select board, week, first, account from score", {}, [this](const Value& row) {
    places_[{int(row.at(0).integer()), row.at(1).integer()}].insert({row.at(2).integer(), row.at(3).integer()});
  });
}

void Boards::settled(bool kept) {
  auto undo = std::exchange(undo_, {});
  if (kept) return;
  for (auto& takeBack : undo | std::views::reverse) takeBack();
}

void Boards::move(Key key, std::optional<Place> from, std::optional<Place> to) {
  auto change = [this, key](const auto& old, const auto& next) {
    Places& places = places_[key];
    if (old) places.erase(*old);
    if (next) places.insert(*next);
  };
  change(from, to);
  undo_.push_back([=] { change(to, from); });
}

Boards::Board Boards::board(const Call& call) {
  constexpr int kLastWeek = 2;  // value of the field "data_index"
  int key = call.number("data_key", 0, 1 << 20);
  auto kind = std::ranges::find_if(kKinds, [&](auto& one) { return key >= one.first && key < one.first + one.count; });
  if (kind == std::end(kKinds)) throw kNotUnderstood;
  std::int64_t week = kind->weekly ? weekOf(call) : 0;
  bool last = call.number("data_index", 0, kLastWeek) == kLastWeek;
  return {key, week, week - 1, last ? week - 1 : week, kind->highest, kind->grows};
}

Value Boards::save(const Call& call) {
  Board board = Boards::board(call);
  Value taken = Value::record({{"success_list", Value::list({board.key})}});
  // No ranking shows this week any more, because the score had to wait for a connection for too long.
  bool isTooLate = board.week && call.week && call.week < board.week;
  if (isTooLate) return taken;
  auto numbers = call.numbers("data_value");
  auto number = [&](std::size_t place) {
    return std::clamp<std::int64_t>(place < numbers.size() ? numbers[place] : 0, 0, INT32_MAX);
  };
  Place next{number(0), call.account};
  Value account = data_.row("select struck, made from account where id = ?", {call.account});
  // The difference is negative if the server's clock was set back.
  double hours = std::max(0., double(getCurLocalTimeSecond() - account.at(1).integer()) / 3600);
  constexpr double kWeek = 7 * 24;
  bool isTooSoon =
      board.grows ? double(next.score) > double(kBestHour) * (hours + 1) : hours < kWeek && next.score > kBestBeginner;
  if (next.score > board.highest || isTooSoon) throw kNotUnderstood;
  bool isStruck = account.at(0).integer() > 0;
  if (isStruck) return taken;
  board.ranked = board.week;
  std::optional<Place> old = placeOf(board, call.account);
  if (old && next.score < old->score) return taken;  // an older score has arrived late; keep the better one
  data_.run(
      "insert or replace into score (board, week, account, first, second) values (?, ?, ?, ?, ?)",
      {board.key, board.week, call.account, next.score, number(1)});
  move({board.key, board.ranked}, old, next);
  return taken;
}

// --- lists ---

std::optional<Boards::Place> Boards::placeOf(const Board& board, std::int64_t account) {
  Value row = data_.row(
      "select first from score where board = ? and week = ? and account = ?", {board.key, board.ranked, account});
  if (!row) return std::nullopt;
  return Place{row.at(0).integer(), account};
}

// Returns the rows that the game shows for these accounts, in the same order. "cross join" makes SQLite start with the
// few accounts instead of searching the whole table.
Value Boards::rows(const Board& board, const Value& accounts) {
  return data_.rows(
      "select cast(a.id as text), a.name, a.nickname, ifnull(now.first, 0), ifnull(now.second, 0),"
      " ifnull(last.first, 0), ifnull(last.second, 0)"
      " from json_each(?1) one cross join account a on a.id = one.value"
      " left join score now on now.board = ?2 and now.week = ?3 and now.account = a.id"
      " left join score last on last.board = ?2 and last.week = ?4 and last.account = a.id"
      " order by one.key",
      {*platform::writeJson(accounts), board.key, board.week, board.before});
}

Value Boards::page(const Board& board, int offset, int count) {
  Places& places = placesOf(board);
  Value accounts = Value::list();
  for (auto place = places.find_by_order(std::size_t(offset)); place != places.end() && count > 0; ++place, --count)
    accounts.push(place->account);
  return Value::record({{"ranking_list", rows(board, accounts)}, {"ranking_total", places.size()}});
}

Value Boards::ranking(const Call& call) {
  return page(board(call), call.number("data_offset", 0, INT32_MAX), call.number("data_count", 1, kMostRows));
}

Value Boards::rankingOfUser(const Call& call) {
  Board board = Boards::board(call);
  int count = call.number("data_count", 1, kMostRows), own = -1;
  if (std::optional<Place> place = placeOf(board, call.account)) own = int(placesOf(board).order_of_key(*place));
  Value found = page(board, std::max(own, 0) / count * count, count);
  found.set("ranking_user", own);
  return found;
}

// Also lists players whose only score is from the week before.
Value Boards::rankingOfUsers(const Call& call) {
  constexpr std::size_t kMostFriends = 5001;  // including the player
  Board board = Boards::board(call);
  Value names = Value::list();
  for (std::string_view name : online::words(call.text("user_list"), ','))
    if (names.size() < kMostFriends) names.push(name);
  Value accounts = Value::list();
  data_.each(
      "select a.id from (select distinct lower(value) name from json_each(?)) one cross join account a"
      " on a.name = one.name cross join score s on s.board = ?2 and s.week in (?3, ?4) and s.account = a.id"
      " group by a.id order by max(iif(s.week = ?3, s.first, -1)) desc, a.id",
      {*platform::writeJson(names), board.key, board.ranked, board.before},
      [&](const Value& row) { accounts.push(row.at(0)); });
  return Value::record({{"ranking_list", rows(board, accounts)}});
}

// --- removing old scores ---

void Boards::eachMinute() {
  forgetOldWeeks();
  forgetStruck();
}

void Boards::forgetOldWeeks() {
  constexpr std::int64_t kKept = 3;  // for how many weeks scores are kept
  constexpr int kAtOnce = 2000;      // number of rows to delete at a time; more could delay requests
  std::int64_t newest = profile::Calendar::week(platform::Clock::wall()) - kKept;
  auto isOld = [&](auto& one) { return one.first.second > 0 && one.first.second <= newest; };
  auto old = std::ranges::find_if(places_, isOld);
  if (old == places_.end()) return;
  auto [board, week] = old->first;
  data_.run(
      "delete from score where board = ?1 and week = ?2 and account in"
      " (select account from score where board = ?1 and week = ?2 order by account limit ?3)",
      {board, week, kAtOnce});
  if (!data_.changed()) places_.erase(old);  // there are no rows left, so the previous deletion was the last
}

// Removes the scores of players whom the operator has excluded from the rankings. The command `--strike` runs in a
// separate process and sets "struck" to 1. When the scores are removed, it becomes 2.
void Boards::forgetStruck() {
  for (const Value& row : data_.rows("select id from account where struck = 1").items()) {
    std::int64_t account = row.at(0).integer();
    for (const Key& key : places_ | std::views::keys) {
      std::optional<Place> place = placeOf({.key = key.first, .ranked = key.second}, account);
      if (!place) continue;
      data_.run("delete from score where board = ? and week = ? and account = ?", {key.first, key.second, account});
      move(key, place, {});
    }
    data_.run("update account set struck = 2 where id = ?", {account});
  }
}

}  // namespace service
