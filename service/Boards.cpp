#include "service/Boards.h"

#include <algorithm>

#include "platform/data/Json.h"
#include "platform/time/Clock.h"
#include "rules/profile/Calendar.h"
#include "rules/profile/Player.h"

namespace service {

using base::Value;
using profile::Player;

namespace {

struct Kind {
  int first, count;
  bool weekly;
};
constexpr int kChallenges = 8;
constexpr Kind kKinds[] = {
    {Player::STORAGE_KEY_VS_CHALLENG_RANK, kChallenges, false},
    {Player::STORAGE_KEY_PVP_RANK_TOTAL_SCORE, 1, false},
    {Player::STORAGE_KEY_PVP_RANK_WEEKLY_SCORE, 1, true},
    {Player::STORAGE_KEY_VS_CHALLENG_RANK_NEW, kChallenges, true}};

constexpr int kMostRows = 100;

// Weeks begin at the player's own midnight, so for a day or so two of them run at once on earth.
std::int64_t weekOf(const Call& call) {
  std::int64_t own = profile::Calendar::week(platform::Clock::wall());
  bool isBeside = call.week >= own - 1 && call.week <= own + 1;
  return isBeside ? call.week : own;
}

// Rows as the game reads them, for the accounts that `chosen` gives.
std::string rowsOf(const std::string& chosen) {
  return "select cast(a.id as text), a.name, a.nickname, ifnull(now.first, 0), ifnull(now.second, 0),"
         " ifnull(last.first, 0), ifnull(last.second, 0)"
         " from (" +
         chosen +
         ") ranked join account a on a.id = ranked.account"
         " left join score now on now.board = ?1 and now.week = ?2 and now.account = a.id"
         " left join score last on last.board = ?1 and last.week = ?3 and last.account = a.id"
         " order by ranked.first desc, a.id";
}

}  // namespace

Boards::Board Boards::board(const Call& call) {
  constexpr int kLastWeek = 2;  // `data_index`: the number to rank by
  int key = call.number("data_key", 0, 1 << 20);
  auto kind = std::ranges::find_if(kKinds, [&](auto& one) { return key >= one.first && key < one.first + one.count; });
  if (kind == std::end(kKinds)) throw kNotUnderstood;
  std::int64_t week = kind->weekly ? weekOf(call) : 0;
  bool last = call.number("data_index", 0, kLastWeek) == kLastWeek;
  return {key, week, week - 1, last ? week - 1 : week};
}

Value Boards::save(const Call& call) {
  Board board = Boards::board(call);
  Value taken = Value::record({{"success_list", Value::list({board.key})}});
  bool isTooLate = board.week && call.week && call.week < board.week;  // it waited until no list shows it any more
  if (isTooLate) return taken;
  auto numbers = call.numbers("data_value");
  auto number = [&](std::size_t place) {
    return std::clamp<std::int64_t>(place < numbers.size() ? numbers[place] : 0, 0, INT32_MAX);
  };
  data_.run(  // a lower one was on its way for long
      "insert into score (board, week, account, first, second) values (?, ?, ?, ?, ?) on conflict do update"
      " set first = excluded.first, second = excluded.second where excluded.first >= first",
      {board.key, board.week, call.account, number(0), number(1)});
  return taken;
}

Value Boards::page(const Board& board, int offset, int count) {
  static const std::string rows = rowsOf(
      "select account, first from score where board = ?1 and week = ?4 order by first desc, account limit ?5"
      " offset ?6");
  Value total = data_.row("select count(*) from score where board = ? and week = ?", {board.key, board.ranked}).at(0);
  return Value::record(
      {{"ranking_list", data_.rows(rows, {board.key, board.week, board.before, board.ranked, count, offset})},
       {"ranking_total", total}});
}

Value Boards::ranking(const Call& call) {
  return page(board(call), call.number("data_offset", 0, INT32_MAX), call.number("data_count", 1, kMostRows));
}

Value Boards::rankingOfUser(const Call& call) {
  Board board = Boards::board(call);
  int count = call.number("data_count", 1, kMostRows);
  Value place = data_.row(
      "select (select count(*) from score s where s.board = own.board and s.week = own.week and (s.first > own.first"
      " or (s.first = own.first and s.account < own.account))) from score own where board = ? and week = ? and"
      " account = ?",
      {board.key, board.ranked, call.account});
  int own = int(place.at(0).integer(-1));
  Value found = page(board, std::max(own, 0) / count * count, count);
  found.set("ranking_user", own);
  return found;
}

Value Boards::rankingOfUsers(const Call& call) {
  static const std::string rows = rowsOf(
      "select account, first from score where board = ?1 and week = ?4 and account in"
      " (select id from account where name in (select value from json_each(?5)))");
  Board board = Boards::board(call);
  Value names = Value::list();
  for (std::string_view name : online::words(call.text("user_list"), ',')) names.push(name);
  return Value::record(
      {{"ranking_list",
        data_.rows(rows, {board.key, board.week, board.before, board.ranked, *platform::writeJson(names)})}});
}

}  // namespace service
