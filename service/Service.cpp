#include "service/Service.h"

#include <algorithm>

#include "base/Log.h"
#include "engine/core/TimeUtil.h"
#include "engine/texts/Languages.h"
#include "platform/data/Json.h"
#include "service/Turns.h"

namespace service {

using base::Value;
using online::Fields, online::Request, online::field;

namespace {

constexpr std::size_t kLongestRequest = 1 << 20, kLongestNumber = 32;
constexpr std::string_view kHealth = "/health/";

std::size_t maxLength(std::string_view field) {
  constexpr std::size_t kText = 8 << 10, kLetter = 4 << 10, kList = 64 << 10, kRecord = 256 << 10;
  static const std::map<std::string_view, std::size_t> fields{
      {"data_list", kLongestRequest},
      {"data_value", kRecord},
      {"key_list", kText},  // a newer game may ask for many more records than this service knows
      {"messages", kList},
      {"nickname", kText},
      {"user_list", kRecord},
      {"awards_ids", kText},
      {"criteria", kText},
      {"data", kText},
      {"log_text", kText},
      {"message", kLetter},
      {"password", kText},
      {"signature", kText}};
  auto found = fields.find(field);
  return found == fields.end() ? 128 : found->second;
}

// Returns the fields with these names, in this order. Ignores all others.
Fields pick(std::string_view names, const Fields& fields) {
  Fields picked;
  auto take = [&](std::string_view name) {
    for (auto& [key, value] : fields) {
      if (key != name) continue;
      if (value.size() > maxLength(name)) throw kNotUnderstood;
      picked.emplace_back(key, value);
      return;
    }
  };
  for (std::string_view name : online::split(names)) {
    if (name == "*") {
      take("account_id");
      take("login_token");
    } else
      take(name);
  }
  return picked;
}

}  // namespace

Service::Service(const Options& options)
    : data_(options.data),
      language_(std::size_t(std::max(texts::languageIndex(options.language), 0))),
      accounts_(data_, options.tables / "residents.tsv", options.networks, options.inviteAwardDays),
      profiles_(data_),
      rankings_(data_),
      letters_(data_, options.tables / "letters.tsv", language_),
      orders_(data_, options.storeKey),
      rooms_(data_) {
  accounts_.onSessionEnd = [this](std::int64_t account) { rooms_.removePlayer(account); };
  minute_.fired().add({scope_, [this] { eachMinute(); }});
  minute_.start();
  addRows();
}

void Service::addRows() {
  using namespace online;
  auto add = [this](const Request& request, auto& part, auto method) {
    table_[request.path] = {
        request, [&part, method](const Call& call, const Finish& finish) {
          if constexpr (std::is_invocable_v<decltype(method), decltype(part), const Call&, const Finish&>)
            (part.*method)(call, finish);
          else
            finish([&] { return (part.*method)(call); });
        }};
  };
  add(kRegister, accounts_, &Accounts::registerAccount);
  add(kAutologin, accounts_, &Accounts::autologin);
  add(kLogin, accounts_, &Accounts::login);
  add(kLogout, accounts_, &Accounts::logout);
  add(kAccountInfo, accounts_, &Accounts::info);
  add(kSaveAccountInfo, accounts_, &Accounts::saveInfo);
  add(kAccountRand, accounts_, &Accounts::randomNickname);
  add(kInviteAwardsInfo, accounts_, &Accounts::inviteAwards);
  add(kGainInviteAwards, accounts_, &Accounts::gainInviteAwards);
  add(kSaveData, profiles_, &Profiles::save);
  add(kSaveDataList, profiles_, &Profiles::saveList);
  add(kLoadData, profiles_, &Profiles::load);
  add(kDailySignIn, profiles_, &Profiles::saveDay);
  add(kGetDailySignIn, profiles_, &Profiles::daysOfMonth);
  add(kSaveNumeric, rankings_, &Rankings::save);
  add(kRanking, rankings_, &Rankings::pageAt);
  add(kRankingUser, rankings_, &Rankings::pageOfPlayer);
  add(kRankingUserList, rankings_, &Rankings::listPlayers);
  add(kHeartbeat, letters_, &Letters::heartbeat);
  add(kBroadcastList, letters_, &Letters::newsList);
  add(kBroadcastInfo, letters_, &Letters::info);
  add(kBroadcastFlag, letters_, &Letters::saveFlag);
  add(kMailList, letters_, &Letters::mailList);
  add(kMailInfo, letters_, &Letters::info);
  add(kMailFlag, letters_, &Letters::saveFlag);
  add(kSendMessage, letters_, &Letters::send);
  add(kReceiveMessage, letters_, &Letters::receive);
  add(kDeleteMessage, letters_, &Letters::remove);
  add(kRoomList, rooms_, &Rooms::list);
  add(kRoomCreate, rooms_, &Rooms::create);
  add(kRoomJoin, rooms_, &Rooms::join);
  add(kRoomSend, rooms_, &Rooms::send);
  add(kRoomReceive, rooms_, &Rooms::receive);
  add(kRoomLeave, rooms_, &Rooms::leave);
  add(kOrderCheck, orders_, &Orders::check);
  add(kOrderReceipt, orders_, &Orders::receipt);
  add(kSaveLog, *this, &Service::log);
}

std::vector<Request> Service::requests() const {
  std::vector<Request> all;
  for (auto& [path, row] : table_) all.push_back(row.request);
  return all;
}

// Saves an event for the usage statistics. Such a request has no login token, so its account is only trusted if the
// account has logged in on this device before. Otherwise, the event is saved without an account.
Value Service::log(const Call& call) {
  constexpr int kKept = 100000;
  constexpr std::size_t kLongestText = 200;
  auto number = [&](const char* name) { return call.number(name, INT32_MIN, INT32_MAX); };
  std::int64_t account = Value(call.text("account_id")).integer();
  if (!accounts_.isKnownDevice(account, call.device)) account = 0;
  data_.run(
      "insert into usage (type, sub_type, account, number, text, time) values (?, ?, ?, ?, ?, ?)",
      {number("type"), number("sub_type"), account, number("log_int"), call.text("log_text").substr(0, kLongestText),
       core::TimeUtil::getCurLocalTimeSecond()});
  data_.run("delete from usage where id <= ?", {data_.lastRowId() - kKept});
  return {};
}

void Service::ask(
    std::string_view path, const Fields& fields, Callback callback, const std::string& from, double receivedAt) {
  if (path == online::kTime.path)
    return send(callback, std::to_string(core::TimeUtil::getCurLocalTimeSecond()), receivedAt);
  if (path == kHealth) return send(callback, canSave() ? std::optional<std::string>("well") : std::nullopt, receivedAt);
  auto row = table_.find(path);
  int language = texts::languageIndex(field(fields, "_language"));
  PendingRequest pending{
      row == table_.end() ? Request{"unknown", "", 0} : row->second.request, std::move(callback), from};
  pending.receivedAt = receivedAt;
  pending.language = language < 0 ? language_ : std::size_t(language);
  try {
    Call call = check(pending.request, fields, from);
    if (row == table_.end()) throw kNotUnderstood;
    call.language = pending.language;
    pending.account = call.account;
    const std::string& number = field(fields, "_request");
    if (number.size() > kLongestNumber) throw kNotUnderstood;
    bool actsOnce = pending.request.flags & online::Once && !number.empty();
    // Not the request's signature, since the player may have changed the language before the repetition.
    if (actsOnce) pending.key = number + online::sign(call.fields);
    if (actsOnce && replyIfRepeated(pending.key, pending.callback)) return;
    row->second.handle(call, [this, pending](auto work) { answer(pending, work); });
  } catch (...) {
    auto refuse = [this, pending, error = std::current_exception()] {
      answer(pending, [&]() -> Value { std::rethrow_exception(error); });
    };
    // In ms. An address that has used up one of its limits gets refusals only after this delay. Otherwise, it could
    // keep the service busy by asking again immediately.
    constexpr double kRefusalDelay = 3000;
    if (guestLimit_.has(from) && processorLimit_.has(from))
      refuse();
    else
      platform::Timers::set(scope_, kRefusalDelay, refuse);
  }
}

Call Service::check(const Request& request, const Fields& fields, const std::string& from) {
  const Fields common = pick(online::kCommonFields, fields);
  Call call{
      .fields = pick(request.fields, fields),
      .uploadNumber = int(Value(field(common, "_order")).integer()),
      .device = field(common, "_device"),
      .from = from,
      .revision = field(common, "_word"),
      .week = Value(field(common, "_week")).integer()};
  std::int64_t account = request.fields.starts_with('*') ? Value(call.text("account_id")).integer() : 0;
  if (account && accounts_.isLoggedIn(account, call.text("login_token"))) call.account = account;
  if (!processorLimit_.has(from)) throw kTooManyRequests;
  if (call.account) {
    if (!accountLimit_.has(account)) throw kTooManyRequests;
    accountLimit_.take(account);
  } else if (!from.empty()) {
    if (!guestLimit_.has(from)) throw kTooManyRequests;
    guestLimit_.take(from);
  }
  if (request.flags & online::Plain) return call;
  Fields signedFields = call.fields;
  signedFields.insert(signedFields.end(), common.begin(), common.end());
  if (online::sign(signedFields) != field(fields, "sign")) {
    ++counts_.wrongKeys;
    throw kOtherVersion;
  }
  bool isOpen = !request.fields.starts_with('*') || (!account && request.flags & online::Guests);
  if (!call.account && !isOpen) throw kTokenError;
  return call;
}

// Games repeat a request if the reply was lost. If this is a repetition, returns true, and sends the first request's
// reply as soon as it exists. Otherwise, returns false, and replaces `callback` with a function that also remembers the
// reply. The key `request` includes a signature over its own fields, so nobody else can get this reply. A repeated
// login counts as a new request if its session has ended.
bool Service::replyIfRepeated(const std::string& request, Callback& callback) {
  constexpr std::size_t kMaxRemembered = 100000;  // so that a flood of requests can't fill the memory
  if (rememberedReplies_.size() >= kMaxRemembered && !rememberedReplies_.contains(request)) return false;
  auto [found, isNew] = rememberedReplies_.try_emplace(request, RememberedReply{platform::Clock::now(), {}, {}});
  RememberedReply& known = found->second;
  if (known.body && !known.token.empty() && !accounts_.isLoggedIn(known.account, known.token)) {
    known = {platform::Clock::now(), {}, {}};
    isNew = true;
  }
  if (known.body) {
    send(callback, known.body);
    return true;
  }
  known.waiting.push_back(std::move(callback));
  callback = [this, request](const std::optional<std::string>& body) {
    RememberedReply& known = rememberedReplies_[request];
    std::vector<Callback> waiting = std::exchange(known.waiting, {});
    known.body = body;
    if (!body) rememberedReplies_.erase(request);
    for (Callback& one : waiting) one(body);
  };
  return !isNew;
}

void Service::eachMinute() {
  constexpr double kRememberedMs = 10 * 60 * 1000;
  double oldest = platform::Clock::now() - kRememberedMs;
  std::erase_if(rememberedReplies_, [&](auto& one) { return one.second.body && one.second.time < oldest; });
  report();
  accountLimit_.removeFull();
  guestLimit_.removeFull();
  processorLimit_.removeFull();
  accounts_.eachMinute();
  letters_.eachMinute();
  rooms_.eachMinute();
  base::guarded("rankings", [this] { data_.atomically([this] { rankings_.eachMinute(); }); });
  saveAndReply();
}

void Service::answer(const PendingRequest& pending, const std::function<Value()>& work) {
  bool isPlain = pending.request.flags & online::Plain, isRefused = true;
  double begun = processorTime();
  Value reply = Value::record({{"result", "SUCCESS"}});
  std::optional<std::string> body;
  try {
    data_.atomically([&] {
      for (auto& [name, value] : work().fields()) reply.set(name, value);
    });
    if (reply.has("game_info") && rememberedReplies_.contains(pending.key)) {
      RememberedReply& login = rememberedReplies_[pending.key];
      login.account = reply["account_info"]["id"].integer();
      login.token = reply["game_info"]["login_token"].text();
    }
    isRefused = false;
  } catch (const Refusal& refusal) {
    // Clients that expect plain text could mistake a refusal for success. They get no reply instead, and try again.
    reply = isPlain ? Value() : Value::record({{"result", refusal.texts[pending.language]}, {"reason", refusal.key}});
  } catch (const std::exception& error) {
    base::log(
        "{} of account {} from {}: {}", pending.request.path, pending.account, addressText(pending.from), error.what());
    reply = {};
  }
  if (reply) body = platform::writeJson(reply);
  if (body && !isPlain) body = online::xxteaEncode(*body);
  countCost(pending, processorTime() - begun);
  ++counts_.requests;
  counts_.refusals += isRefused;
  // Some refusals are delayed on purpose, and `kRoomReceive` waits for messages.
  bool isTimed = !isRefused && pending.request.path != online::kRoomReceive.path;
  send(pending.callback, std::move(body), isTimed ? pending.receivedAt : platform::Clock::now());
}

// Counts the processor time of a request, in ms. For the account's limit, each ms after the first counts like another
// request. The game's own requests need less than one ms.
void Service::countCost(const PendingRequest& pending, double time) {
#ifdef VELBROOK_DEBUG
  time /= 8;  // sanitizers make the debug build much slower
#endif
  if (pending.account && time > 1) accountLimit_.take(pending.account, time - 1);
  if (!pending.from.empty()) processorLimit_.take(pending.from, time);
}

void Service::send(const Callback& callback, std::optional<std::string> body, double receivedAt) {
  if (replies_.empty()) platform::Timers::set(scope_, 0, [this] { saveAndReply(); });
  replies_.push_back({callback, std::move(body), receivedAt});
}

void Service::saveAndReply() {
  bool isSaved = data_.commit();
  rankings_.handleSaved(isSaved);
  if (!isSaved) hasSaveFailed_ = true;
  for (auto& [callback, body, receivedAt] : std::exchange(replies_, {})) {
    counts_.slowest = std::max(counts_.slowest, platform::Clock::now() - receivedAt);
    base::guarded("answer", [&] { callback(isSaved ? body : std::nullopt); });
  }
}

// --- health and statistics ---

// Whether changes can be saved. If the last save has failed, this tries again, since there may be no other request that
// saves something.
bool Service::canSave() {
  if (!hasSaveFailed_) return true;
  hasSaveFailed_ = false;
  try {
    data_.atomically([this] { data_.touch(); });
  } catch (const std::exception&) {
    hasSaveFailed_ = true;
  }
  saveAndReply();
  return !hasSaveFailed_;
}

void Service::report() {
  Counts counts = std::exchange(counts_, {});
  if (!counts.requests) return;
  base::log(
      "last minute: {} requests, {} refused, {} of them signed with a wrong key, {} players, {} rooms; slowest reply "
      "{:.0f} ms",
      counts.requests, counts.refusals, counts.wrongKeys, accountLimit_.size(), rooms_.size(), counts.slowest);
}

}  // namespace service
