#include "service/Profiles.h"

#include <algorithm>

#include "engine/core/TimeUtil.h"
#include "platform/data/Json.h"
#include "platform/time/Clock.h"
#include "rules/profile/PlayerInitData.h"

namespace service {

using base::Value;
using core::TimeUtil::getCurLocalTimeSecond;

// Limits in bytes, for one record and for all records of a player together. Without them, strangers could fill the
// disk. Ten years of play don't reach these limits.
static constexpr std::size_t kMaxRecordSize = 256 << 10, kMaxProfileSize = 2 * kMaxRecordSize;

// Whether the record is small enough, and the game can read it. A player with an unreadable record couldn't log in. If
// the service doesn't know the record, the game is newer, and the service keeps any text. If it refused the record, the
// game would log the player out after a minute.
static bool isValid(const std::string& key, const std::string& value) {
  if (value.size() > kMaxRecordSize) return false;
  auto all = profile::PlayerInitData::records();
  auto record = std::ranges::find_if(all, [&](auto& one) { return std::to_string(one.key) == key; });
  if (record == all.end()) {
    const std::int64_t number = Value(key).integer(-1);
    return number >= 0 && number <= profile::PlayerInitData::LAST_KEY && std::to_string(number) == key;
  }
  bool isRecord = record->type == Value::Type::Record && !value.empty();
  return !isRecord || platform::parseJson(value).value_or(Value()).isRecord();
}

Value Profiles::save(const Call& call) {
  saveRecord(call, call.text("data_key"), call.text("data_value"));
  return confirm(call, Value::list({call.text("data_key")}));
}

Value Profiles::saveList(const Call& call) {
  auto records = platform::parseJson(call.text("data_list"));
  if (!records || !records->isRecord()) throw kNotUnderstood;
  Value savedKeys = Value::list();
  for (auto& [key, value] : records->fields()) {
    saveRecord(call, key, value.text());
    savedKeys.push(key);
  }
  return confirm(call, savedKeys);
}

Value Profiles::confirm(const Call& call, const Value& savedKeys) {
  // SQLite stores a text of more than about 1,000 bytes in pages of its own, and each takes 4 KB.
  Value size = data_.row(
      "select sum(iif(size > 900, max(size, 4096), size))"
      " from (select length(cast(value as blob)) size from record where account = ?)",
      {call.account});
  if (size.at(0).integer() > std::int64_t(kMaxProfileSize)) throw kNotUnderstood;
  return Value::record({{"success_list", savedKeys}, {"word", updateRevision(call)}});
}

// Returns the account's newest revision, see `online::PendingUploads`. Makes a new one only if the upload contains the
// newest so far, which proves that the device has saved it. So a device never misses more than one revision, even if
// replies get lost. Uploads of minor changes contain "none", and make no new revision.
std::string Profiles::updateRevision(const Call& call) {
  data_.run(
      "update word set upload = max(upload, ?) where account = ? and ? in (older, newer)",
      {call.uploadNumber, call.account, call.revision});
  std::string newest = data_.row("select newer from word where account = ?", {call.account}).at(0).text();
  if (call.revision != newest) return newest;
  std::string next = online::randomId();
  data_.run(
      "insert into word select id, '', ?2, sign_ins + 1, ?3 from account where id = ?1"
      " on conflict do update set older = newer, newer = ?2, since = excluded.since, upload = ?3",
      {call.account, next, call.uploadNumber});
  return next;
}

void Profiles::saveRecord(const Call& call, const std::string& key, const std::string& value) {
  if (!isValid(key, value)) throw kNotUnderstood;
  // An upload that arrives late must not replace newer data, so this compares the numbers of the uploads.
  data_.run(
      "insert into record (account, key, value, time, place) values (?, ?, ?, ?, ?) on conflict do update set"
      " value = excluded.value, time = excluded.time, place = excluded.place where excluded.place >= place",
      {call.account, Value(key).integer(), value, getCurLocalTimeSecond(), call.uploadNumber});
}

Value Profiles::load(const Call& call) {
  auto wanted = call.numbers("key_list");
  return Value::record(
      {{"data_list", data_.rows(
                         "select key, value from record where account = ? and key in (select value from json_each(?))",
                         {call.account, *platform::writeJson(Value::list({wanted.begin(), wanted.end()}))})}});
}

// --- calendar ---

// Notes that the player has taken this day's award from the calendar. If the request is repeated, the reply is the
// same.
Value Profiles::saveDay(const Call& call) {
  constexpr std::int64_t kDay = 24 * 60 * 60 * 1000, kYear = 366 * kDay;
  using namespace core::TimeUtil;
  int year = call.number("year", 0, 9999), month = call.number("month", 0, 99), day = call.number("day", 0, 99);
  std::int64_t age = platform::Clock::wall() - fromLocal({.year = year, .month = month, .day = day});
  if (day < 1 || day > getDaysOfMonth(year, month) || age < -kDay) throw kNotUnderstood;
  // Don't save days from more than a year ago. The game doesn't show them, and strangers could fill the disk with them.
  if (age > kYear) return daysOfMonth(call);
  data_.run(
      "insert or ignore into sign_in (account, year, month, day) values (?, ?, ?, ?)",
      {call.account, year, month, day});
  data_.run("delete from sign_in where account = ? and year < ?", {call.account, year - 1});
  return daysOfMonth(call);
}

Value Profiles::daysOfMonth(const Call& call) {
  Value days = Value::list();
  for (const Value& row : data_
                              .rows(
                                  "select day from sign_in where account = ? and year = ? and month = ?",
                                  {call.account, call.number("year", 0, 9999), call.number("month", 0, 99)})
                              .items())
    days.push(row.at(0));
  return Value::record({{"sign_info", days}});
}

}  // namespace service
