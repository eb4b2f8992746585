/*
 * Keeps the player's statistics, medals, claims and daily marks inside a few profile records and
 * answers questions about them. Most of the data is in one record, with a number from `Field` as
 * the key of each part; medals, gifts from friends and shares have records of their own. Reads go
 * through `Player::record`, and writes through `Player::change`, often by way of `changeWithin`,
 * which hands over a single part. Dated parts use the second as text for a key, which the range
 * functions turn back into a number. Marks for today hold a date that is compared with the current
 * one, so most of them lapse without being removed.
 */
#include "rules/profile/Statistics.h"

#include <map>
#include <tuple>

#include "base/Numbers.h"
#include "engine/core/TimeUtil.h"
#include "rules/profile/Calendar.h"

namespace profile {

using base::Value;

namespace {

constexpr int kRecord = Player::STORAGE_KEY_TYPE_STATIS_INFOS;
std::string text(std::int64_t number) { return std::to_string(number); }

// Text that isn't a number reads as second 0.
bool isBetween(const std::string& second, std::int64_t lower, std::int64_t upper) {
  std::int64_t time = std::atoll(second.c_str());
  return time >= lower && time <= upper;
}

// `amount` picks the number out of an entry, since recharges are stored as plain numbers and
// spendings as lists of diamonds and reason.
int sumOf(const Value& dates, std::int64_t lower, std::int64_t upper, int (*amount)(const Value& entry)) {
  int total = 0;
  for (const auto& [second, entry] : dates.fields())
    if (isBetween(second, lower, upper)) total = base::addSaturating(total, amount(entry));
  return total;
}

}  // namespace

Value Statistics::statisInfos() { return Player::record(kRecord); }
Value Statistics::field(Field field) { return Player::record(kRecord)[text(field)]; }
void Statistics::set(Field field, Value value) {
  Player::change(kRecord, [&](Value& all) { all.set(text(field), std::move(value)); });
}
// `alter` sees the entries of this field alone, not the whole record.
void Statistics::changeWithin(Field field, const std::function<void(Value& entries)>& alter) {
  Player::change(kRecord, [&](Value& all) { changeSubrecord(all, text(field), alter); });
}

// --- totals and counts ---

void Statistics::addTotal(Field field, int value) { set(field, base::addSaturating(total(field), value)); }
void Statistics::setHighestCombos(int combos) { set(HIGHEST_COMBOS, std::max(getHighestCombos(), combos)); }

// Counts of 0 or less are skipped and leave no entry. If id 7 stands at 3, adding {7: 2, 9: 0}
// brings it to 5 and doesn't touch 9.
void Statistics::addCounts(Field field, const Counts& counts) {
  changeWithin(field, [&](Value& all) {
    for (auto [id, count] : counts)
      if (count > 0) all.set(text(id), base::addSaturating(toInt(all[text(id)]), count));
  });
}

int Statistics::sum(Field name) {
  int total = 0;
  for (const auto& [id, count] : field(name).fields()) total = base::addSaturating(total, toInt(count));
  return total;
}

// --- by date ---

// Adds a value under the current second. If that is taken, uses the next free one, so that no value replaces another.
void Statistics::addDated(Field dates, Value value) {
  // One entry per call matters, because `getFirstRechargeCountsStatis` takes the number of entries
  // as the number of awards. If seconds 1000 and 1001 are taken, a value added at 1000 goes to
  // 1002.
  changeWithin(dates, [&](Value& all) {
    std::int64_t second = Calendar::getServerTime();
    while (all.has(text(second))) ++second;
    all.set(text(second), std::move(value));
  });
}

// Unlike `addDated`, this adds to an entry of the same second. The sums stay right, while
// `getElixirRechargeTotalTimes` counts such recharges as one.
void Statistics::addElixirRechargeDateStatis(int diamonds) {
  changeWithin(ELIXIR_RECHARGE_DATE, [&](Value& all) {
    std::string now = text(Calendar::getServerTime());
    all.set(now, base::addSaturating(toInt(all[now]), diamonds));
  });
}
// Merges entries older than two months into one per day, so that the record grows more slowly. Promotions only need
// sums over whole days, and these stay the same.
static Value withMergedDays(const Value& spendings) {
  // The limit can cut a day in two. The older part is merged now, and the rest joins it in a later
  // call, because a merged entry keeps a time from its own day.
  constexpr std::int64_t kKeptSeconds = 60 * 24 * 60 * 60;
  std::int64_t oldest = Calendar::getServerTime() - kKeptSeconds;
  Value merged = Value::record();
  std::map<std::tuple<int, int, int>, std::string> days;  // the key of each day's merged entry
  for (const auto& [second, entry] : spendings.fields()) {
    std::int64_t time = std::atoll(second.c_str());
    std::string key = second;
    if (time < oldest) {
      // `localDate` takes milliseconds, the keys are seconds.
      auto date = core::TimeUtil::localDate(time * 1000);
      // The first entry met on a day lends its key to the whole day. Entries 100, 200 and 300 of
      // one old day with 5, 10 and 20 diamonds, met in this order, become 35 under 100.
      key = days.try_emplace({date.year, date.month, date.day}, second).first->second;
    }
    int before = toInt(merged[key].at(0));
    // A merged entry has room for one reason and keeps that of the last entry added, so reasons
    // are exact just for recent spendings.
    merged.set(key, Value::list({base::addSaturating(before, toInt(entry.at(0))), entry.at(1)}));
  }
  return merged;
}

void Statistics::addElixirConsumeDateStatis(int diamonds, int reason) {
  set(ELIXIR_CONSUME_DATE, withMergedDays(field(ELIXIR_CONSUME_DATE)));
  addDated(ELIXIR_CONSUME_DATE, Value::list({diamonds, reason}));
}

int Statistics::getElixirRechargeDateRangeStatis(std::int64_t lower, std::int64_t upper) {
  return sumOf(field(ELIXIR_RECHARGE_DATE), lower, upper, [](const Value& diamonds) { return toInt(diamonds); });
}
int Statistics::getElixirConsumeDateRangeStatis(std::int64_t lower, std::int64_t upper) {
  return sumOf(field(ELIXIR_CONSUME_DATE), lower, upper, [](const Value& entry) { return toInt(entry.at(0)); });
}

Statistics::Awards Statistics::awards(Field dates, std::int64_t lower, std::int64_t upper) {
  Awards awards;
  for (const auto& [second, promotion] : field(dates).fields())
    if (isBetween(second, lower, upper)) awards[std::atoll(second.c_str())] = toInt(promotion);
  return awards;
}

// Counts how often one promotion appears among the awards: with {10: 7, 20: 8, 30: 7}, promotion 7
// gives 2.
int Statistics::getSpecifiedPromotionActivityRewardsIDCountStatis(
    int promotion, std::int64_t lower, std::int64_t upper) {
  auto awards = getPromotionActivityRewardsDateRangeStatis(lower, upper);
  return int(std::ranges::count(awards, promotion, &Awards::value_type::second));
}

// --- medals, friends and claims ---

bool Statistics::isAchievementCompleted(int key) {
  // The mere presence of an entry means completed. Whether the award was taken is the first value
  // in its list.
  return Player::record(Player::STORAGE_KEY_TYPE_ACHIEVEMENT).has(text(key));
}
bool Statistics::isAchievementAwardGotten(int key) {
  return Player::record(Player::STORAGE_KEY_TYPE_ACHIEVEMENT)[text(key)].at(0).boolean();
}
// Replaces the entry, so a later call with false would make a taken award available again.
void Statistics::addAchievementInfo(int key, bool awardTaken) {
  Player::change(
      Player::STORAGE_KEY_TYPE_ACHIEVEMENT, [&](Value& all) { all.set(text(key), Value::list({awardTaken})); });
}

bool Statistics::hasFriendInvited(int friendId) {
  return std::ranges::any_of(
      field(INVITE_FRIENDS).items(), [&](const Value& id) { return id.integer(-1) == friendId; });
}
// Repeated ids are ignored, which makes the length of the list the number of different friends.
void Statistics::addInvitedFriend(int friendId) {
  if (hasFriendInvited(friendId)) return;
  std::vector<Value> friends = field(INVITE_FRIENDS).items();
  friends.push_back(friendId);
  set(INVITE_FRIENDS, Value::list(std::move(friends)));
}
void Statistics::setIsDifficultySelectorBought(bool bought) { set(DIFFICULTY_SELECTOR_BOUGHT, bought); }

// The flags are stored as the text "true", not as booleans, since existing profiles have them in this form.
static std::string monthKey(int year, int month) { return text(year) + "_" + text(month); }
// The month isn't padded in the key: March ends in "_3", not "_03". Reading and writing both use
// `monthKey` and so agree.
bool Statistics::getSignInAwardGetStatis(int year, int month, int index) {
  return field(SIGN_IN_GET_AWARDS_INFO)[monthKey(year, month)][text(index)].text() == "true";
}
void Statistics::setSignInAwardGetStatis(int year, int month, int index) {
  changeWithin(SIGN_IN_GET_AWARDS_INFO, [&](Value& months) {
    changeSubrecord(months, monthKey(year, month), [&](Value& awards) { awards.set(text(index), "true"); });
  });
}

// A second note of the same claim makes the surrounding deal fail, so its awards aren't given
// again.
void Statistics::noteClaim(const std::string& claim) {
  if (isClaimed(claim)) return Player::refuse();
  changeWithin(CLAIMS, [&](Value& all) { all.set(claim, true); });
}
// The space after the kind belongs to the comparison: "mail 7" finds "mail 7 55" and returns "55",
// but doesn't match "mail 70 5".
std::vector<std::string> Statistics::claims(const std::string& kind) {
  std::vector<std::string> found;
  for (const auto& [claim, noted] : field(CLAIMS).fields())
    if (claim.starts_with(kind + ' ')) found.push_back(claim.substr(kind.size() + 1));
  return found;
}
void Statistics::dropClaim(const std::string& claim) {
  Player::MinorChange change;
  if (isClaimed(claim)) changeWithin(CLAIMS, [&](Value& all) { all.remove(claim); });
}

// --- today ---

// Each daily award can be taken once per calendar day. The awards of other days stay recorded, so that the player can't
// get them again by changing the clock.
bool Statistics::isSpecifiedDailyAwardGained(int award) {
  // The current records count for today only if their stored day says so. After a change of date
  // they still hold the old day's awards until the next one is taken, so today's are looked up
  // among the other days.
  const std::string today = Calendar::dateText();
  const Value& taken =
      field(DAILY_AWARDS_DAY).text() == today ? field(DAILY_AWARDS_RECORDS) : field(DAILY_AWARDS_OTHER_DAYS)[today];
  return taken.has(text(award));
}

// Puts the current awards away under their day before fetching those of `today`, if the clock has
// been there before. With award 1 taken on day 5, moving to day 6 starts empty, and going back to
// day 5 brings award 1 back. The number of other days kept is limited, and entries go from the
// front.
static void changeDay(const std::string& today, const std::string& day, Value& taken, Value& others) {
  constexpr std::size_t kRememberedDays = 31;
  if (!day.empty()) others.set(day, taken);
  taken = others.has(today) ? others[today] : Value::record();
  others.remove(today);
  while (others.size() > kRememberedDays) others.remove(others.fields().front().first);
}

// Day, current awards and other days change together. The day is written last, after the old one
// has decided whether the awards must be swapped.
void Statistics::setSpecifiedDailyAwardGained(int award) {
  Player::change(kRecord, [&](Value& all) {
    std::string day = all[text(DAILY_AWARDS_DAY)].text(), today = Calendar::dateText();
    changeSubrecord(all, text(DAILY_AWARDS_OTHER_DAYS), [&](Value& others) {
      changeSubrecord(all, text(DAILY_AWARDS_RECORDS), [&](Value& taken) {
        if (day != today) changeDay(today, day, taken, others);
        taken.set(text(award), true);
      });
    });
    all.set(text(DAILY_AWARDS_DAY), today);
  });
}

// Removes the entries with other dates than today's.
static void dropOtherDays(Value& marks) {
  // A separate list, since `remove` changes the marks during the loop.
  const std::vector<Value::Field> all = marks.fields();
  for (const auto& [id, day] : all)
    if (day.text() != Calendar::dateText()) marks.remove(id);
}

// Looks for a mark without comparing its date. A notice from an earlier day therefore stays hidden
// until `showHiddenNotices` has run.
bool Statistics::isNoticeHidden(int message) { return field(PUSH_NOTIFICATION_DATA).has(text(message)); }
void Statistics::hideNotice(int message) {
  Player::MinorChange change;
  changeWithin(PUSH_NOTIFICATION_DATA, [&](Value& marks) { marks.set(text(message), Calendar::dateText()); });
}
void Statistics::showHiddenNotices() {
  Value left = field(PUSH_NOTIFICATION_DATA);
  dropOtherDays(left);
  // Writes only if a mark was dropped.
  if (left != field(PUSH_NOTIFICATION_DATA)) set(PUSH_NOTIFICATION_DATA, left);
}

bool Statistics::isTodayAwardTaken(const std::string& friendId) {
  return Player::record(Player::STORAGE_KEY_TYPE_TODAY_AWARD_GET)[friendId].text() == Calendar::dateText();
}
// Clears the marks of other days on the way, so the record doesn't grow with every friend who ever
// gave something.
void Statistics::setTodayAwardTaken(const std::string& friendId) {
  Player::change(Player::STORAGE_KEY_TYPE_TODAY_AWARD_GET, [&](Value& marks) {
    dropOtherDays(marks);
    marks.set(friendId, Calendar::dateText());
  });
}

// The record has a list for each network: the number of posts, and the day on which they were made.
static int sharesToday(Network network) {
  // A count from another day is taken as 0, so a new day needs no reset.
  const Value& shares = Player::record(Player::STORAGE_KEY_TYPE_TODAY_SHARE)[text(network)];
  return shares.at(1).text() == Calendar::dateText() ? toInt(shares.at(0)) : 0;
}
// Without a player nothing would be counted yet, and sharing would seem allowed; hence the first
// check.
bool Statistics::isTodayShareable(Network network) {
  return Player::exists() && sharesToday(network) < SOCIAL_PLATFORM_SHARE_COUNT_MAX;
}
void Statistics::addTodayShareInfo(Network network) {
  if (!isTodayShareable(network)) return;
  // Builds the entry anew: 3 posts from yesterday become 1 for today.
  Value shares = Value::list({sharesToday(network) + 1, Calendar::dateText()});
  Player::change(Player::STORAGE_KEY_TYPE_TODAY_SHARE, [&](Value& all) { all.set(text(network), shares); });
}

}  // namespace profile
