/*
 * Writes and reads the records of an account, each under a numeric key. Single and bulk saving
 * both pass through `keep`, which checks a record before writing it and throws a refusal
 * otherwise.
 */
#include "service/Profiles.h"

#include <algorithm>

#include "engine/core/TimeUtil.h"
#include "platform/data/Json.h"
#include "rules/profile/PlayerInitData.h"

namespace service {

using base::Value;

static constexpr std::size_t kLongest = 256 << 10;  // of a record

Value Profiles::save(const Call& call) {
  keep(call.account, call.text("data_key"), call.text("data_value"));
  return Value::record({{"success_list", Value::list({call.text("data_key")})}});
}

Value Profiles::saveList(const Call& call) {
  auto records = platform::parseJson(call.text("data_list"));
  if (!records || !records->isRecord()) throw kNotUnderstood;
  Value kept = Value::list();
  // A refused record ends the loop by its exception, so the answer lists either every key or none.
  for (auto& [key, value] : records->fields()) {
    keep(call.account, key, value.text());
    kept.push(key);
  }
  return Value::record({{"success_list", kept}});
}

void Profiles::keep(std::int64_t account, const std::string& key, const std::string& value) {
  auto all = profile::PlayerInitData::records();
  // Compared as text, so the key must be written just as `to_string` does: for 7, "07" is refused.
  bool known = std::ranges::any_of(all, [&](auto& record) { return std::to_string(record.key) == key; });
  if (!known || value.size() > kLongest) throw kNotUnderstood;
  data_.run(
      "insert or replace into record (account, key, value, time) values (?, ?, ?, ?)",
      {account, Value(key).integer(), value, core::TimeUtil::getCurLocalTimeSecond()});
}

Value Profiles::load(const Call& call) {
  Value found = Value::list();
  // Keys without a row are left out of the answer.
  for (const Value& key : call.numbers("key_list"))
    if (Value row = data_.row("select key, value from record where account = ? and key = ?", {call.account, key}))
      found.push(row);
  return Value::record({{"data_list", found}});
}

}  // namespace service
