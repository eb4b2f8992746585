// Achievements and the running counts of a player's life.
#include <algorithm>

#include "base/Numbers.h"
#include "rules/profile/Calendar.h"
#include "rules/profile/Player.h"

namespace profile {

using base::Value;

bool Player::isAchievementCompleted(int key) { return has(STORAGE_KEY_TYPE_ACHIEVEMENT, key); }
bool Player::isAchievementAwardGotten(int key) {
  return record(STORAGE_KEY_TYPE_ACHIEVEMENT)[text(key)].at(0).boolean();
}
void Player::addAchievementInfo(int key, bool awardTaken) {
  setField(STORAGE_KEY_TYPE_ACHIEVEMENT, text(key).c_str(), Value::list({awardTaken}));
}

Value Player::statisRecord(Statis field) {
  Value all = record(STORAGE_KEY_TYPE_STATIS_INFOS);
  std::string key = text(int(field));
  if (all && !all[key].isRecord()) all.set(key, Value::record());
  return all[key];
}

void Player::addTotal(Statis field, int value, bool online) {
  if (!exists()) return;
  record(STORAGE_KEY_TYPE_STATIS_INFOS).set(text(int(field)), base::addSaturating(total(field), value));
  save(STORAGE_KEY_TYPE_STATIS_INFOS, online);
}

void Player::addCount(Statis field, int id, int count, bool online) {
  if (count <= 0 || !exists()) return;
  Value counts = statisRecord(field);
  counts.set(text(id), base::addSaturating(int(counts[text(id)].integer()), count));
  save(STORAGE_KEY_TYPE_STATIS_INFOS, online);
}

void Player::addCounts(Statis field, const Counts& counts) {
  if (!exists()) return;
  Value all = statisRecord(field);
  for (auto [id, count] : counts) all.set(text(id), all[text(id)].integer() + count);
  save(STORAGE_KEY_TYPE_STATIS_INFOS);
}

int Player::sum(Statis field) {
  std::int64_t total = 0;
  for (const auto& [id, count] : statisRecord(field).fields()) total += count.integer();
  return int(total);
}

void Player::setHighestCombos(int combos) {
  setField(
      STORAGE_KEY_TYPE_STATIS_INFOS, text(int(Statis::HIGHEST_COMBOS)).c_str(), std::max(getHighestCombos(), combos));
}

// --- by date ---

static bool within(const std::string& second, std::int64_t lower, std::int64_t upper) {
  std::int64_t time = std::atoll(second.c_str());
  return time >= lower && time <= upper;
}

void Player::addDated(Statis dates, Value value, bool online) {
  if (!exists()) return;
  Value all = statisRecord(dates);
  // Two within one second must both count: the later one takes the next free second.
  std::int64_t second = Calendar::getServerTime();
  while (all.has(text(second))) ++second;
  all.set(text(second), std::move(value));
  save(STORAGE_KEY_TYPE_STATIS_INFOS, online);
}

void Player::addElixirRechargeDateStatis(int diamonds, bool online) {
  if (!exists()) return;
  Value all = statisRecord(Statis::ELIXIR_RECHARGE_DATE);
  std::string now = text(Calendar::getServerTime());
  all.set(now, all[now].integer() + diamonds);
  save(STORAGE_KEY_TYPE_STATIS_INFOS, online);
}
void Player::addElixirConsumeDateStatis(int diamonds, int reason, bool online) {
  addDated(Statis::ELIXIR_CONSUME_DATE, Value::list({diamonds, reason}), online);
}

int Player::getElixirRechargeDateRangeStatis(std::int64_t lower, std::int64_t upper) {
  std::int64_t total = 0;
  for (const auto& [second, diamonds] : statisRecord(Statis::ELIXIR_RECHARGE_DATE).fields())
    if (within(second, lower, upper)) total += diamonds.integer();
  return int(total);
}
int Player::getElixirConsumeDateRangeStatis(std::int64_t lower, std::int64_t upper) {
  std::int64_t total = 0;
  for (const auto& [second, entry] : statisRecord(Statis::ELIXIR_CONSUME_DATE).fields())
    if (within(second, lower, upper)) total += entry.at(0).integer();
  return int(total);
}

std::map<std::int64_t, int> Player::awardsBetween(Statis dates, std::int64_t lower, std::int64_t upper) {
  std::map<std::int64_t, int> awards;
  for (const auto& [second, promotion] : statisRecord(dates).fields())
    if (within(second, lower, upper)) awards[std::atoll(second.c_str())] = int(promotion.integer());
  return awards;
}

int Player::getSpecifiedPromotionActivityRewardsIDCountStatis(int promotion, std::int64_t lower, std::int64_t upper) {
  auto awards = getPromotionActivityRewardsDateRangeStatis(lower, upper);
  return int(std::count_if(awards.begin(), awards.end(), [&](const auto& award) { return award.second == promotion; }));
}

// --- friends, signing in, days ---

bool Player::hasFriendInvited(int friendId) {
  for (const Value& known : record(STORAGE_KEY_TYPE_STATIS_INFOS)[text(int(Statis::INVITE_FRIEDNS))].items())
    if (known.integer(-1) == friendId) return true;
  return false;
}
int Player::getFriendsInviteTotalCount() {
  return int(record(STORAGE_KEY_TYPE_STATIS_INFOS)[text(int(Statis::INVITE_FRIEDNS))].items().size());
}
void Player::addInvitedFriend(int friendId) {
  if (!exists() || hasFriendInvited(friendId)) return;
  Value all = record(STORAGE_KEY_TYPE_STATIS_INFOS), friends = all[text(int(Statis::INVITE_FRIEDNS))];
  friends.push(friendId);
  all.set(text(int(Statis::INVITE_FRIEDNS)), friends);
  save(STORAGE_KEY_TYPE_STATIS_INFOS);
}

bool Player::getIsDifficultySelectorBought() {
  return record(STORAGE_KEY_TYPE_STATIS_INFOS)[text(int(Statis::DIFFICULTY_SELECTOR_BOUGHT))].boolean();
}
void Player::setIsDifficultySelectorBought(bool bought) {
  setField(STORAGE_KEY_TYPE_STATIS_INFOS, text(int(Statis::DIFFICULTY_SELECTOR_BOUGHT)).c_str(), bought);
}

// The flags are texts, as the game service has always kept them.
static std::string monthKey(int year, int month) { return std::to_string(year) + "_" + std::to_string(month); }
bool Player::getSignInAwardGetStatis(int year, int month, int index) {
  return statisRecord(Statis::SIGN_IN_GET_AWARDS_INFO)[monthKey(year, month)][text(index)].text() == "true";
}
void Player::setSignInAwardGetStatis(int year, int month, int index, bool online) {
  if (!exists()) return;
  Value months = statisRecord(Statis::SIGN_IN_GET_AWARDS_INFO), flags = months[monthKey(year, month)];
  flags.set(text(index), "true");
  months.set(monthKey(year, month), flags);
  save(STORAGE_KEY_TYPE_STATIS_INFOS, online);
}

bool Player::isSpecifiedDailyAwardGained(int award) {
  resetDailyAwards();
  return statisRecord(Statis::DAILY_AWARDS_RECORDS).has(text(award));
}
void Player::setSpecifiedDailyAwardGained(int award, bool online) {
  if (!exists()) return;
  resetDailyAwards();
  statisRecord(Statis::DAILY_AWARDS_RECORDS).set(text(award), true);
  save(STORAGE_KEY_TYPE_STATIS_INFOS, online);
}

// Awards taken count for one day of the calendar, whatever else was played on it.
void Player::resetDailyAwards() {
  Value all = record(STORAGE_KEY_TYPE_STATIS_INFOS);
  std::string day = text(int(Statis::DAILY_AWARDS_DAY)), today = Calendar::dateText();
  if (!all || all[day].text() == today) return;
  all.set(text(int(Statis::DAILY_AWARDS_RECORDS)), Value::record());
  all.set(day, today);
  save(STORAGE_KEY_TYPE_STATIS_INFOS);
}

bool Player::isDailyPushNotificationCanView(int message) {
  return statisRecord(Statis::PUSH_NOTIFICATION_DATA).has(text(message));
}
void Player::setDailyPushNotificationCanView(int message, bool online) {
  if (!exists()) return;
  statisRecord(Statis::PUSH_NOTIFICATION_DATA).set(text(message), Calendar::dateText());
  save(STORAGE_KEY_TYPE_STATIS_INFOS, online);
}

bool Player::getPlayerDebugPrivilege() {
  return record(STORAGE_KEY_TYPE_STATIS_INFOS)[text(int(Statis::DEBUG_PRIVILEGE))].boolean();
}

}  // namespace profile
