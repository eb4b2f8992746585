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
  std::int64_t highest;  // a score that nobody can exceed, far above what the best players have reached
  bool grows;            // battle by battle, and isn't that of a single run
};
constexpr int kChallenges = 8;
constexpr std::int64_t kBestRun = 50'000'000;
constexpr std::int64_t kBestBeginner = 10'000'000;  // a run in an account's first week
constexpr std::int64_t kBestHour = 15 * 60;         // a battle won each minute
constexpr std::int64_t kBestWeek = kBestHour * 24 * 7, kBestPlayer = 500 * kBestWeek;
constexpr Kind kKinds[] = {
    {Player::STORAGE_KEY_VS_CHALLENGE_RANK, kChallenges, false, kBestRun, false},
    {Player::STORAGE_KEY_PVP_RANK_TOTAL_SCORE, 1, false, kBestPlayer, true},
    {Player::STORAGE_KEY_PVP_RANK_WEEKLY_SCORE, 1, true, kBestWeek, true},
    {Player::STORAGE_KEY_VS_CHALLENGE_RANK_NEW, kChallenges, true, kBestRun, false}};

constexpr int kMostRows = 100;

// Weeks begin at the player's own midnight, so for a day or so two of them run at once on earth. Nobody can play in one
// that has begun nowhere. What was won in the week before the present one may have waited for a line.
std::int64_t weekOf(const Call& call) {
  constexpr std::int64_t kFarthest = 26 * 60 * 60 * 1000;  // from the first midnight on earth to the last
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
  constexpr int kLastWeek = 2;  // `data_index`: the number to rank by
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
  // The score has waited so long that no list shows its week any more.
  bool isTooLate = board.week && call.week && call.week < board.week;
  if (isTooLate) return taken;
  auto numbers = call.numbers("data_value");
  auto number = [&](std::size_t place) {
    return std::clamp<std::int64_t>(place < numbers.size() ? numbers[place] : 0, 0, INT32_MAX);
  };
  Place next{number(0), call.account};
  Value account = data_.row("select struck, made from account where id = ?", {call.account});
  // Below 0 once the server's clock has been set back.
  double hours = std::max(0., double(getCurLocalTimeSecond() - account.at(1).integer()) / 3600);
  constexpr double kWeek = 7 * 24;
  bool isTooSoon =
      board.grows ? double(next.score) > double(kBestHour) * (hours + 1) : hours < kWeek && next.score > kBestBeginner;
  if (next.score > board.highest || isTooSoon) throw kNotUnderstood;
  bool isStruck = account.at(0).integer() > 0;
  if (isStruck) return taken;
  board.ranked = board.week;
  std::optional<Place> old = placeOf(board, call.account);
  if (old && next.score < old->score) return taken;  // an older score arrives late, and the better one stays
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

// The rows of these accounts, as the game reads them, in the same order. "cross join" makes SQLite begin with the few
// accounts, and not with the whole table.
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

// Also lists those who have not played since the week began.
Value Boards::rankingOfUsers(const Call& call) {
  constexpr std::size_t kMostFriends = 5001;  // the last one is the player himself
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
  constexpr int kAtOnce = 2000;      // few enough rows at once that no request has to wait
  std::int64_t newest = profile::Calendar::week(platform::Clock::wall()) - kKept;
  auto isOld = [&](auto& one) { return one.first.second > 0 && one.first.second <= newest; };
  auto old = std::ranges::find_if(places_, isOld);
  if (old == places_.end()) return;
  auto [board, week] = old->first;
  data_.run(
      "delete from score where board = ?1 and week = ?2 and account in"
      " (select account from score where board = ?1 and week = ?2 order by account limit ?3)",
      {board, week, kAtOnce});
  if (!data_.changed()) places_.erase(old);  // those of the last minute are safely gone
}

// Removes the scores of accounts that the operator has struck. The command --strike, which runs in a process of its
// own, marks them with a 1; a 2 says that their scores are gone.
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
