#include "rules/online/Client.h"

#include <numeric>
#include <stdexcept>

#include "base/Log.h"
#include "base/Numbers.h"
#include "base/Random.h"
#include "engine/config/ConfigDynamic.h"
#include "engine/core/GameEnds.h"
#include "engine/core/TimeUtil.h"
#include "engine/texts/LanguageManager.h"
#include "platform/data/Json.h"
#include "platform/files/Request.h"
#include "platform/time/Clock.h"
#include "rules/profile/Calendar.h"
#include "rules/profile/Player.h"

namespace online {
namespace {

using base::Value;
using core::TimeUtil::getCurLocalTimeSecond;
using platform::Clock;

base::Ref<Client> client;

void overTheNet(const Request& request, const Fields& fields, Client::TransportCallback answered) {
  const std::string& service = config::ConfigDynamic::GAME_SERVICE_URL;
  if (!platform::isPrivate(service))
    throw std::invalid_argument("the address of the game service must begin with https");
  platform::Request::start(
      base::Scope::program(), service + std::string(request.path),
      [request, answered = std::move(answered)](const platform::Response& answer) {
        if (!answer.good) base::log("{}: {}", request.path, answer.error);
        answered(answer.good ? std::optional(std::string(base::asText(answer.body))) : std::nullopt);
      },
      {.fields = fields, .post = !(request.flags & Plain), .idleTimeout = request.patience});
}

}  // namespace

struct Client::Sending {
  Request request;
  Fields fields;
  Outcome callback;
  int session;
  double asked = platform::Clock::now();  // ms
  int failures = 0;
  std::int64_t begun = 0;  // when the current attempt was sent, in s since the device was switched on
};

Client& Client::getInstance() {
  if (!client) {
    core::atGameEnd(&Client::destroy);
    client = base::make<Client>(gameTransport());
  }
  return *client;
}
Client::Transport& Client::gameTransport() {
  static Transport transport = overTheNet;
  return transport;
}
void Client::destroy() {
  client = nullptr;
  profile::Calendar::setServerOffset({});
}

void Client::onCreate() {
  Object::onCreate();
  heartbeat_.fired().add({scope_, [this] { heartbeat(); }});
  networkTesting();
}

void Client::requestConfig(int errorCountLimit, int retryLimit, double retryTime) {
  errorLimit_ = errorCountLimit;
  retryLimit_ = retryLimit;
  resends_.setPeriod(retryTime);
}
void Client::heartbeatConfig(double time, bool autoLogout) {
  heartbeat_.setPeriod(time);
  heartbeatLogsOut_ = autoLogout;
}

// --- sending ---

void Client::ask(const Request& request, const Values& values, Callback answer) {
  begin(request, values, [answer](int code, const Value& reply, const Sending&) { answer(code, reply); });
}

void Client::askWithList(const Request& request, const Value& data, Callback answer) {
  auto text = platform::writeJson(data);
  if (!text) return answer(REQUEST_RESULT_INTERNAL_ERROR, {});
  ask(request, {*text}, answer);
}

void Client::begin(const Request& request, const Values& values, Outcome callback) {
  auto sending = std::make_shared<Sending>(Sending{request, {}, std::move(callback), session_.number});
  Fields& fields = sending->fields;
  // While a guest plays, an account may still be logged in. Requests that guests can send are then sent without the
  // account.
  bool isGuest = request.flags & Guests && profile::Player::isGuest();
  const Session& asker = isGuest ? Session{} : session_;
  std::size_t next = 0;
  for (std::string_view name : words(request.fields)) {
    if (name == "*") {
      fields.emplace_back("account_id", std::to_string(asker.account));
      fields.emplace_back("login_token", asker.token);
    } else if (const Value& value = values.at(next++); value) {
      fields.emplace_back(name, value.text());
    }
  }
  if (!(request.flags & Plain)) fields.emplace_back("sign", sign(fields));
  if (request.flags & Device) fields.emplace_back("_device", device_);
  if (request.flags & Once) fields.emplace_back("_request", numberOf(request, fields));
  if (request.flags & Ordered) {
    fields.emplace_back("_order", std::to_string(++order_));
    fields.emplace_back("_word", word_);
  }
  if (request.flags & OfWeek) {
    int week = profile::Calendar::week(profile::Calendar::milliseconds());
    fields.emplace_back("_week", std::to_string(week));
  }
  sendRequest(sending);
}

// Returns the ID of a request that the service must execute only once. If the same request was sent before and got no
// reply, it keeps its ID, because the service may already have executed it.
std::string Client::numberOf(const Request& request, const Fields& fields) {
  auto silent = unanswered_.extract({request.path, fields});
  return silent ? silent.mapped() : uniqueNumber();
}

void Client::sendRequest(const std::shared_ptr<Sending>& sending) {
  Fields fields = sending->fields;
  fields.emplace_back("_random", base::numberText(base::Random::views().next()));
  if (!(sending->request.flags & Plain))
    fields.emplace_back("_language", texts::LanguageManager::CURRENT_LANGUAGE_TYPE);
  sending->begun = Clock::sinceBoot();
  auto answered = base::alive(scope_, [this, sending](const std::optional<std::string>& body) {
    if (body)
      read(sending, *body);
    else
      handleRequestError(sending);
  });
  try {
    transport(sending->request, fields, answered);
  } catch (const std::exception& error) {
    base::log("{}: {}", sending->request.path, error.what());
    finish(*sending, REQUEST_RESULT_INTERNAL_ERROR, {});  // it wasn't even sent, so a retry would fail as well
  }
}

// --- replies ---

void Client::read(const std::shared_ptr<Sending>& sending, const std::string& body) {
  if (sending->request.flags & Plain) return finish(*sending, REQUEST_RESULT_SUCCESS, body);
  auto text = xxteaDecode(body);
  if (!text) {
    base::log("{}: the reply isn't encrypted with the game's key", sending->request.path);
    return handleRequestError(sending);
  }
  auto reply = platform::parseJson(*text);
  if (reply) {
    errors_ = 0;
    network_ = true;
  }
  std::string result = reply ? (*reply)["result"].text() : "";
  base::log("{}: {}, {} bytes", sending->request.path, result, text->size());
  if (!reply || !*reply) return finish(*sending, REQUEST_RESULT_SERVER_ERROR, {});
  if (result == "SUCCESS") return finish(*sending, REQUEST_RESULT_SUCCESS, *reply);
  if (result != "TOKEN_ERROR") return finish(*sending, REQUEST_RESULT_LOGIC_ERROR, *reply);
  finish(*sending, REQUEST_RESULT_TOKEN_ERROR, *reply);
  autoLogout(*sending, true);
}

void Client::finish(const Sending& sending, int code, const Value& reply) {
  if (code == REQUEST_RESULT_NETWORK_ERROR && sending.request.flags & Once) {
    Fields asked = sending.fields;
    std::string number = asked.back().second;
    asked.pop_back();
    unanswered_[{sending.request.path, asked}] = number;
  }
  base::guarded("answer of the service", [&] { sending.callback(code, reply, sending); });
}

void Client::handleRequestError(const std::shared_ptr<Sending>& sending) {
  int flags = sending->request.flags;
  ++sending->failures;
  bool resentTooOften = sending->failures > 1 && sending->failures > retryLimit_;
  // The screen is blocked while this request runs. After some time, it is better to report the failure than to go on
  // retrying: players can then try again themselves.
  bool tooLate =
      flags & Retry && sending->request.patience == kPlayerWaits && Clock::now() - sending->asked >= kPlayerWaits;
  if (flags & ErrorCount) ++errors_;
  bool lineIsLost = errors_ > errorLimit_;
  if (resentTooOften || tooLate || (flags & ErrorCount && lineIsLost)) {
    finish(*sending, REQUEST_RESULT_NETWORK_ERROR, {});
    if (lineIsLost && !isBattle()) autoLogout(*sending, false);
    return;
  }
  if (!(flags & Retry)) return finish(*sending, REQUEST_RESULT_NETWORK_ERROR, {});
  resends_.add([this, sending] { sendRequest(sending); });
}

// --- session ---

// Ends the session, unless the request belongs to an earlier one.
void Client::autoLogout(const Sending& sending, bool elsewhere) {
  if (!(sending.request.flags & AutoLogout) || !isLogin() || sending.session != session_.number) return;
  forgetSession();
  loggedOut_.send(elsewhere);
}

void Client::forgetSession() {
  session_ = {.number = session_.number + 1};
  heartbeat_.stop();
}

void Client::signIn(const Request& request, const Values& values, Callback answer) {
  begin(request, values, [this, answer](int code, const Value& reply, const Sending& sending) {
    auto account = std::uint32_t(reply["account_info"]["id"].integer());
    std::string token = reply["game_info"]["login_token"].text();
    if (code > 0 && account && !token.empty()) {
      session_ = {account, token, session_.number + 1};
      syncTime(sending.begun, reply["game_info"]["login_time"].integer());
      if (heartbeat_.period() > 0) heartbeat_.start();
    }
    answer(code, reply);
  });
}

void Client::registerAccount(
    const std::string& username, const std::string& password, const std::string& email, const std::string& nickname,
    const std::string& inviteCode, Callback answer) {
  signIn(kRegister, {username, email, nickname, password, platform_, clientType_, inviteCode}, answer);
}
void Client::autologin(
    const std::string& username, const std::string& password, const std::string& email, const std::string& nickname,
    const std::string& inviteCode, Callback answer) {
  signIn(kAutologin, {username, email, nickname, password, platform_, clientType_, inviteCode}, answer);
}
void Client::login(const std::string& username, const std::string& password, Callback answer) {
  signIn(kLogin, {username, password, clientType_}, answer);
}

void Client::logout(Callback answer) {
  begin(kLogout, {}, [this, answer](int code, const Value& reply, const Sending& sending) {
    if (code == REQUEST_RESULT_TOKEN_ERROR) code = REQUEST_RESULT_SUCCESS;
    if (code > 0 && sending.session == session_.number) forgetSession();
    answer(code, reply);
  });
}

void Client::saveAccountInfo(std::optional<std::string> email, std::optional<std::string> nickname, Callback answer) {
  ask(kSaveAccountInfo, {email ? Value(*email) : Value(), nickname ? Value(*nickname) : Value()}, answer);
}

// --- heartbeat and clock ---

void Client::networkTesting() {
  begin(kTime, {}, [this](int, const Value& time, const Sending&) {
    // In a hotel's network, a login page may come instead of the time.
    network_ = networkConnected() || time.integer() > 0;
    networkTested_.send();
  });
}

// Both requests do the same on the service. But if `kCheckOnline` fails, the session ends.
void Client::heartbeat() {
  beat(heartbeatLogsOut_ ? kCheckOnline : kHeartbeat, [this](int code, const Sending& sending) {
    if (code == REQUEST_RESULT_NETWORK_ERROR && !isBattle()) autoLogout(sending, false);
  });
}
void Client::checkOnline(std::function<void(int code)> answer) {
  beat(kCheckOnline, [answer = std::move(answer)](int code, const Sending&) { answer(code); });
}

void Client::beat(const Request& request, std::function<void(int code, const Sending& sending)> answer) {
  constexpr int kNotice = 2;  // there is a new notice; the game ignores 1, which means news
  begin(request, {getCurLocalTimeSecond()}, [this, answer](int code, const Value& reply, const Sending& sending) {
    if (code > 0) {
      syncTime(sending.begun, reply["server_time"].integer());
      if (reply["app_event_flag"].integer() == kNotice) noticeCame_.send();
    }
    answer(code, sending);
  });
}

// Calculates how much the service's clock differs from the device's. The service has read its clock about halfway
// between the request (`start`) and the reply. The average of the last ten requests makes this more exact.
void Client::syncTime(std::int64_t start, std::int64_t serverTime) {
  constexpr std::int64_t kLongest = 60;  // in s; if a reply took longer, the device may have been asleep
  if (serverTime <= 0 || Clock::sinceBoot() - start > kLongest) return;
  transits_[measured_++ % std::size(transits_)] = double(Clock::sinceBoot() - start) / 2;
  double average = std::accumulate(std::begin(transits_), std::end(transits_), 0.) / double(std::size(transits_));
  profile::Calendar::setServerOffset(base::cut<std::int64_t>(double(serverTime) - (average + double(start))));
}

}  // namespace online
