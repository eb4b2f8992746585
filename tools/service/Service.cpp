/*
 * Takes requests by path, checks them, runs the matching handler and sends back an encoded answer.
 * `ask` leads through `check` and `isKnown` to a handler, which passes its work to `answer` by way
 * of `finish`. Refusals, unknown paths and errors end in `answer` too. `send` only queues a body:
 * `settle` first has the data kept and then lets the queued answers go, so nobody hears of a
 * success that was not kept.
 */
#include "service/Service.h"

#include "base/Log.h"
#include "engine/core/TimeUtil.h"
#include "platform/data/Json.h"

namespace service {

using base::Value;
using online::Fields, online::Request, online::field;

namespace {

constexpr std::size_t kLongestRequest = 1 << 20;

// The longest value of a field, in bytes. A name that is not listed gets 128, so a new field with
// longer text must be added here, or `pick` refuses its requests.
std::size_t longest(std::string_view field) {
  static const std::set<std::string_view> values{"data_value", "data_list", "messages"},
      texts{"password", "awards_ids", "message", "topic", "adjunct", "gift_info", "log_text", "user_list", "data"};
  if (field == "data_list") return kLongestRequest;
  return values.count(field) ? 256 << 10 : texts.count(field) ? 8 << 10 : 128;
}

// What the row names, in its order; anything else that came along counts for nothing.
Fields pick(const Request& request, const Fields& fields) {
  // The order matters because the signature is computed over the result. Of fields with the same
  // name only the first counts, and a missing one is skipped without a refusal.
  Fields picked;
  auto take = [&](std::string_view name) {
    for (auto& [key, value] : fields) {
      if (key != name) continue;
      if (value.size() > longest(name)) throw kNotUnderstood;
      picked.emplace_back(key, value);
      return;
    }
  };
  for (std::string_view name : online::words(request.fields)) {
    if (name == "*")
      take("account_id"), take("login_token");
    else
      take(name);
  }
  return picked;
}

}  // namespace

Service::Service(const Options& options)
    : data_(options.data),
      language_(options.language == "kr" ? 2 : options.language == "cn"),
      accounts_(data_),
      profiles_(data_) {
  minute_.fired().add({scope_, [this] { forget(); }});
  minute_.start();
  using namespace online;
  auto of = [this](auto& part, auto method) {
    return [&part, method](const Call& call) { return (part.*method)(call); };
  };
  add(kRegister, [this](const Call& call, const Finish& finish) { accounts_.registerAccount(call, finish); });
  add(kAutologin, [this](const Call& call, const Finish& finish) { accounts_.autologin(call, finish); });
  add(kLogin, [this](const Call& call, const Finish& finish) { accounts_.login(call, finish); });
  add(kLogout, of(accounts_, &Accounts::logout));
  add(kHeartbeat, of(accounts_, &Accounts::heartbeat));
  add(kAccountInfo, of(accounts_, &Accounts::info));
  add(kSaveAccountInfo, of(accounts_, &Accounts::saveInfo));
  add(kSaveData, of(profiles_, &Profiles::save));
  add(kSaveDataList, of(profiles_, &Profiles::saveList));
  add(kLoadData, of(profiles_, &Profiles::load));
}

void Service::add(const Request& request, Handler handle) {
  rows_.emplace(request.path, Row{request, std::move(handle)});
}
void Service::add(const Request& request, std::function<Value(const Call&)> answer) {
  // The method is not called here but within `finish`, so that its exceptions are caught in
  // `answer`.
  add(request, Handler([answer](const Call& call, const Finish& finish) { finish([&] { return answer(call); }); }));
}

void Service::ask(std::string_view path, const Fields& fields, Answered answered) {
  // The time goes out as a plain number, with neither signature check nor encoding.
  if (path == online::kTime.path) return send(answered, std::to_string(core::TimeUtil::getCurLocalTimeSecond()));
  auto row = rows_.find(path);
  Request request = row == rows_.end() ? Request{path, "", 0} : row->second.request;
  try {
    if (row == rows_.end()) throw kNotUnderstood;
    Call call = check(request, fields);
    std::string number = field(fields, "_request");
    // Comes after `check`, so a repeat must carry a valid signature as well. From here on
    // `answered` may be the one that remembers, and the handler and the catch below must both use
    // that one.
    if (request.flags & online::Once && !number.empty() && isKnown(number + field(fields, "sign"), answered)) return;
    row->second.handle(call, [this, request, answered](auto work) { answer(request, answered, work); });
  } catch (...) {
    answer(request, answered, [error = std::current_exception()]() -> Value { std::rethrow_exception(error); });
  }
}

Call Service::check(const Request& request, const Fields& fields) {
  Call call{.fields = pick(request, fields)};
  if (online::sign(call.fields) != field(fields, "sign")) throw kNotUnderstood;
  if (!request.fields.starts_with('*')) return call;
  std::int64_t account = Value(call.text("account_id")).integer();
  // A guest has account 0 and skips the token and the allowance.
  if (!account && request.flags & online::Guests) return call;
  if (!accounts_.isSignedIn(account, call.text("login_token"))) throw kTokenError;
  // Comes after the token check, so a request with a wrong token doesn't use up the account's
  // allowance.
  if (!allowance_.has(account)) throw kTooMany;
  allowance_.take(account);
  call.account = account;
  return call;
}

// The answer to a request that was heard before is given again. Its signature covers all its values, so that nobody
// else gets it. `answered` becomes one that remembers.
bool Service::isKnown(const std::string& request, Answered& answered) {
  // Three cases: a finished request is answered from its body, one still in progress joins those
  // waiting, and a new one is put down here and then handled by `ask`.
  auto [found, isNew] = remembered_.try_emplace(request, Remembered{platform::Clock::now(), {}, {}});
  Remembered& known = found->second;
  if (known.body) return send(answered, known.body), true;
  known.waiting.push_back(std::move(answered));
  answered = [this, request](const std::optional<std::string>& body) {
    Remembered& known = remembered_[request];
    // Taken out first, because the entry may be erased before the waiting ones are called.
    std::vector<Answered> waiting = std::exchange(known.waiting, {});
    // Without a body nothing is remembered, so the same request can be tried afresh.
    if (!(known.body = body)) remembered_.erase(request);
    for (Answered& one : waiting) one(body);
  };
  return !isNew;
}

void Service::forget() {
  constexpr double kRemembered = 10 * 60 * 1000;
  double oldest = platform::Clock::now() - kRemembered;
  // Entries without a body stay however old they are, since their answer is still to come.
  std::erase_if(remembered_, [&](auto& one) { return one.second.body && one.second.time < oldest; });
  allowance_.forget();
  accounts_.forget();
}

void Service::answer(const Request& request, const Answered& answered, const std::function<Value()>& work) {
  Value reply = Value::record({{"result", "SUCCESS"}});
  std::optional<std::string> body;
  try {
    data_.together([&] {
      for (auto& [name, value] : work().fields()) reply.set(name, value);
    });
  } catch (const Refusal& refusal) {
    // Replaces the whole reply, so fields set before the refusal don't go out.
    reply = Value::record({{"result", (const char*[]){refusal.en, refusal.cn, refusal.kr}[language_]}});
  } catch (const std::exception& error) {
    base::log("{}: {}", request.path, error.what());
    reply = {};
  }
  if (reply) body = online::xxteaEncode(*platform::writeJson(reply));
  base::log("{}: {}, {} bytes", request.path, reply["result"].text("no answer"), body ? body->size() : 0);
  send(answered, std::move(body));
}

void Service::send(const Answered& answered, std::optional<std::string> body) {
  // Only the first answer in an empty queue sets the timer. Three answers in a row thus share one
  // `settle` and one `keep`.
  if (answers_.empty()) platform::Timers::set(scope_, 0, [this] { settle(); });
  answers_.emplace_back(answered, std::move(body));
}

void Service::settle() {
  bool kept = data_.keep();
  // The queue is emptied before the calls, so an answer that leads to another `send` starts a new
  // queue with its own timer.
  for (auto& [answered, body] : std::exchange(answers_, {}))
    base::guarded("answer", [&] { answered(kept ? body : std::nullopt); });
}

}  // namespace service
