/*
 * Handles the operator's letters, which come from a table file, and the messages between players,
 * which are in the database. `read` loads the table into `letters_` at the start and when
 * `eachMinute` finds it changed; the database keeps only what each player has read, downloaded or
 * been told of. `lettersOf` decides which letters an account gets, and `list`, `info`, `saveFlag`
 * and `heartbeat` all depend on it. It returns pointers into `letters_`, which the next `read`
 * makes invalid, so they mustn't be kept.
 */
#include "service/Letters.h"

#include <strings.h>

#include <algorithm>
#include <fstream>

#include "base/Log.h"
#include "engine/core/TimeUtil.h"
#include "engine/texts/Languages.h"
#include "platform/data/Json.h"
#include "rules/online/Client.h"

namespace service {

using base::Value;
using core::TimeUtil::getCurLocalTimeSecond;
using online::Client, online::LetterTable;

// --- letters from the operator ---

static constexpr std::string_view kWeek = "week ";  // "week 2" goes to players in their second week or later

// `language` is an index in `texts::kLanguages`: the language that `translated` falls back to.
Letters::Letters(Database& data, std::filesystem::path table, std::size_t language)
    : data_(data), table_(std::move(table)), language_(language) {
  read();
}

void Letters::eachMinute() {
  read();
  sent_.removeFull();
  sentFrom_.removeFull();
}

// A file that couldn't be opened gives an empty text.
static std::string textOf(std::ifstream&& file) { return {std::istreambuf_iterator<char>(file), {}}; }

void Letters::read() {
  std::error_code error;
  auto changed = std::filesystem::last_write_time(table_, error);
  // If the table is missing for a while, for example while it is being replaced, the players keep
  // the letters read before.
  if (error || changed == tableTime_) return;
  std::ifstream file(table_);
  if (!file) return base::log("the service has no permission to read {}; chmod a+r gives it", table_.string());
  // Set only once the file is open, so that a table without read permission is tried again every
  // minute.
  tableTime_ = changed;
  // Only the time of the table is watched, so a change to the items takes effect when the table is
  // next read.
  std::ifstream items(table_.parent_path() / "items.tsv");
  LetterTable table(
      textOf(std::move(file)), {texts::kLanguages[language_]}, LetterTable::itemNumbers(textOf(std::move(items))));
  for (auto& [line, what] : table.errors) base::log("{}:{}: row left out: {}", table_.string(), line, what);
  std::vector<Letter> before = std::exchange(letters_, std::move(table.letters));
  if (letters_.empty()) base::log("{} contains no valid letters, so players see none", table_.string());
  for (const Letter& letter : letters_) {
    bool isForMany = letter.to == "all" || letter.to.starts_with(kWeek);
    // This only warns. The letter stays in the list, and an account made later under that name
    // will get it.
    if (!isForMany && !data_.row("select 1 from account where name = ?", {letter.to}))
      base::log("{}: nobody gets letter {}: there is no account \"{}\"", table_.string(), letter.id, letter.to);
    // At the start, no letter counts as new.
    bool isNew = !before.empty() && std::ranges::find(before, letter) == before.end();
    if (isNew && data_.row("select 1 from letter_flag where letter = ? limit 1", {letter.id}))
      base::log(
          "{}: letter {} has the number of an earlier one, so it counts as read for players who have read that",
          table_.string(), letter.id);
  }
}

std::vector<const Letters::Letter*> Letters::lettersOf(std::int64_t account) const {
  constexpr std::int64_t kSeconds = 7 * 24 * 3600;
  Value player = data_.row("select name, made from account where id = ?", {account});
  std::string name = player.at(0).text();
  // Weeks count from 1: an account made 6 days ago is in week 0 + 1 = 1, and after exactly 7 days
  // it is in week 1 + 1 = 2, when letters to "week 2" appear.
  std::int64_t week = (getCurLocalTimeSecond() - player.at(1).integer()) / kSeconds + 1;
  std::vector<const Letter*> own;
  for (const Letter& letter : letters_) {
    bool isOwn = account && !strcasecmp(letter.to.c_str(), name.c_str());
    // Without an account, where `account` is 0, this is the only way to get a letter: it must be
    // for "all" and not be mail.
    if (letter.to == "all") isOwn = account || letter.kind != LetterTable::Mail;
    if (letter.to.starts_with(kWeek)) isOwn = account && week >= Value(letter.to.substr(kWeek.size())).integer();
    if (isOwn) own.push_back(&letter);
  }
  return own;
}

// Each part falls back on its own: if only the topic is translated, the message appears in the
// service's language. Every letter must have words in that language, or `at` throws an exception.
const std::string& Letters::translated(const Letter& letter, std::string Words::* part, const Call& call) const {
  auto own = letter.words.find(texts::kLanguages[call.language]);
  bool isTranslated = own != letter.words.end() && !(own->second.*part).empty();
  return (isTranslated ? own->second : letter.words.at(texts::kLanguages[language_])).*part;
}

Value Letters::describe(const Letter& letter, std::int64_t flag, const Call& call) const {
  return Value::record(
      {{"id", letter.id},
       {"topic", translated(letter, &Words::topic, call)},
       {"is_read", int(flag & Client::MAIL_FLAG_READ ? 1 : 0)},
       {"is_adjunct", int(!letter.attachment.empty())},
       {"is_download", int(flag & Client::MAIL_FLAG_DOWNLOAD ? 1 : 0)}});
}

Value Letters::list(const Call& call, int kind) {
  constexpr int kMaxCount = 100;
  bool onlyUnread = call.number("flag", 0, INT32_MAX) == Client::MAIL_LIST_TYPE_UNREAD;
  int offset = call.number("offset", 0, INT32_MAX), count = call.number("count", 0, kMaxCount), total = 0;
  Value page = Value::list();
  std::map<std::int64_t, std::int64_t> flags;
  // All flags are read at once, which saves a query for each letter.
  for (const Value& row : data_.rows("select letter, flag from letter_flag where account = ?", {call.account}).items())
    flags[row.at(0).integer()] = row.at(1).integer();
  for (const Letter* letter : lettersOf(call.account)) {
    // A letter without a row in the table gets 0 here, so it is unread.
    std::int64_t flag = flags[letter->id];
    // Nothing can be marked as read without an account, so a request for unread letters then gets
    // none.
    if (letter->kind != kind || (onlyUnread && (!call.account || flag & Client::MAIL_FLAG_READ))) continue;
    // `total` also counts the letters outside the page. With 5 letters, an offset of 2 and a count
    // of 2, the page has the third and fourth, and the total is 5.
    if (total >= offset && page.size() < std::size_t(count)) page.push(describe(*letter, flag, call));
    ++total;
  }
  return Value::record({{"message_list", page}, {"message_total", total}});
}

std::int64_t Letters::flagOf(const Letter& letter, std::int64_t account) {
  return data_.row("select flag from letter_flag where letter = ? and account = ?", {letter.id, account})
      .at(0)
      .integer();
}

// Searches only the letters that this account gets, so the number of somebody else's letter is
// rejected like an unknown one.
const Letters::Letter& Letters::letterOf(const Call& call) const {
  for (const Letter* letter : lettersOf(call.account))
    if (letter->id == call.number("message_id", 0, INT32_MAX)) return *letter;
  throw kNotUnderstood;
}

// Doesn't mark the letter as read; the game does that with `saveFlag`.
Value Letters::info(const Call& call) {
  const Letter& letter = letterOf(call);
  // Players who read a notice needn't be notified of it any more.
  if (letter.kind == LetterTable::Notice) markNotified(letter, call.account);
  Value message = describe(letter, flagOf(letter, call.account), call);
  message.set("message", translated(letter, &Words::message, call));
  message.set("adjunct", letter.attachment);
  return Value::record({{"message", message}});
}

Value Letters::saveFlag(const Call& call) {
  // Other bits that the game sends are dropped.
  constexpr int kPlayerFlags = Client::MAIL_FLAG_READ | Client::MAIL_FLAG_DOWNLOAD;
  // New flags are added to the kept ones, so a letter that was read and is then downloaded has
  // both, and no request can make it unread again.
  data_.run(
      "insert into letter_flag (letter, account, flag) values (?, ?, ?) on conflict do update"
      " set flag = flag | excluded.flag",
      {letterOf(call).id, call.account, call.number("message_flag", 0, INT32_MAX) & kPlayerFlags});
  return {};
}

// Notes that the player was notified of this notice. Returns false if the player already knows this one or a newer one.
bool Letters::markNotified(const Letter& notice, std::int64_t account) {
  // `told` only ever rises, so a new notice needs a higher number than the earlier ones to be
  // announced.
  data_.run("update account set told = ?1 where id = ?2 and told < ?1", {notice.id, account});
  // Refers to the update just above, so no other change may come between them.
  return data_.changedRows();
}

Value Letters::heartbeat(const Call& call) {
  constexpr int kNewNotice = 2;  // value of "app_event_flag" for a new notice
  constexpr std::int64_t kDay = 24 * 60 * 60;
  // Days are numbered by dividing the seconds by 86400. `days` rises with the first heartbeat of a
  // day; later ones find `last_day` already set and change nothing.
  data_.run(
      "update account set days = days + 1, last_day = ?1 where id = ?2 and last_day != ?1",
      {getCurLocalTimeSecond() / kDay, call.account});
  Value reply = Value::record(
      {{"client_time", Value(call.text("time_stamp")).integer()},
       {"server_time", getCurLocalTimeSecond()},
       {"app_event_flag", 0}});
  std::vector<const Letter*> own = lettersOf(call.account);
  // Only the first notice in the order of the table is considered, so a new one must stand above
  // the older ones.
  auto notice = std::ranges::find(own, LetterTable::Notice, &Letter::kind);
  if (notice != own.end() && markNotified(**notice, call.account)) reply.set("app_event_flag", kNewNotice);
  return reply;
}

// --- messages between friends ---

Value Letters::send(const Call& call) {
  // Both limits are checked before either is used up, so a refused message costs nothing. A
  // message that turns out to be invalid further down does count.
  if (!sent_.has(call.account) || !sentFrom_.has(call.from)) throw kTooManyRequests;
  sent_.take(call.account);
  if (!call.from.empty()) sentFrom_.take(call.from);
  Value receiver = data_.row(
      "select id from account where id = ? or name = ?",
      {call.number("receiver_id", 0, INT32_MAX), call.text("receiver_name")});
  auto message = platform::parseJson(call.text("message"));
  if (!receiver || !message || !message->isRecord() || call.number("type", 0, INT32_MAX) != Client::PROGRAM)
    throw kNotUnderstood;
  Value sender = data_.row("select name, nickname from account where id = ?", {call.account});
  // The names come from the database and replace any that the sender has put into the message.
  message->set("from_account_name", sender.at(0));
  message->set("from_nick_name", sender.at(1));
  // Added before the clean-up, so that it counts too: a sender's 21st message to a player removes
  // that sender's oldest one.
  data_.run(
      "insert into friend_letter (sender, receiver, message, time) values (?, ?, ?, ?)",
      {call.account, receiver.at(0), *platform::writeJson(*message), getCurLocalTimeSecond()});
  // Keep at most 200 messages for each player, and at most 20 from the same sender. If there are more than 200, senders
  // with many messages lose their oldest ones first.
  data_.run(
      "delete from friend_letter where id in (select id from (select id, own, row_number() over (order by own, id desc)"
      " as place from (select id, row_number() over (partition by sender order by id desc) as own from friend_letter"
      " where receiver = ?)) where place > 200 or own > 20)",
      {receiver.at(0)});
  return {};
}

// Messages come oldest first and stay in the database after this; the game deletes them with
// `remove`.
Value Letters::receive(const Call& call) {
  constexpr int kMaxCount = 100;
  return Value::record(
      {{"messages_list",
        data_.rows(
            "select id, sender, message, time from friend_letter where receiver = ? order by id limit ? offset ?",
            {call.account, call.number("count", 0, kMaxCount), call.number("offset", 0, INT32_MAX)})}});
}

// The receiver is part of the condition, so players can delete only messages sent to them. An
// unknown ID changes nothing and gets the same reply.
Value Letters::remove(const Call& call) {
  data_.run(
      "delete from friend_letter where id = ? and receiver = ?",
      {Value(call.text("message_id")).integer(), call.account});
  return {};
}

}  // namespace service
