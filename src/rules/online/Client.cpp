#include "rules/online/Client.h"

#include <algorithm>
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

constexpr std::string_view kRequestId = "_request";  // name of the field with a request's ID

base::Ref<Client> client;

}  // namespace

struct Client::PendingRequest {
  Request request;
  Fields fields;
  RequestCallback callback;
  int session;
  double firstSentAt = platform::Clock::now();  // ms
  int failures = 0;
  std::int64_t sentAt = 0;  // when the current attempt was sent, in s since the device was switched on
};

Client& Client::getInstance() {
  if (!client) {
    core::atGameEnd(&Client::destroy);
    client = base::make<Client>(gameTransport());
  }
  return *client;
}
Client::Transport& Client::gameTransport() {
  static Transport transport = sendByHttp;
  return transport;
}
void Client::sendByHttp(const Request& request, const Fields& fields, TransportCallback callback) {
  const std::string& service = config::ConfigDynamic::GAME_SERVICE_URL;
  if (service.empty()) throw std::invalid_argument("this game has no service");
  if (!platform::isSecure(service))
    throw std::invalid_argument("the address of the game service must begin with https");
  platform::Request::start(
      base::Scope::program(), service + std::string(request.path),
      [request, callback = std::move(callback)](const platform::Response& response) {
        if (!response.good) base::log("{}: {}", request.path, response.error);
        callback(response.good ? std::optional(std::string(base::asText(response.body))) : std::nullopt);
      },
      {.fields = fields, .post = !(request.flags & Plain), .idleTimeout = request.timeout});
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
  retryQueue_.setPeriod(retryTime);
}
void Client::heartbeatConfig(double time, bool autoLogout) {
  heartbeat_.setPeriod(time);
  heartbeatLogsOut_ = autoLogout;
}

// --- sending ---

void Client::ask(const Request& request, const Values& values, Callback callback) {
  startRequest(
      request, values, [callback](int code, const Value& reply, const PendingRequest&) { callback(code, reply); });
}

void Client::askWithList(const Request& request, const Value& data, Callback callback) {
  auto text = platform::writeJson(data);
  if (!text) return callback(REQUEST_RESULT_INTERNAL_ERROR, {});
  ask(request, {*text}, callback);
}

void Client::startRequest(const Request& request, const Values& values, RequestCallback callback) {
  auto pending = std::make_shared<PendingRequest>(PendingRequest{request, {}, std::move(callback), session_.number});
  Fields& fields = pending->fields;
  // While the player is a guest, an account may still be logged in on this device. Requests that guests can send must
  // not use that account.
  bool isGuest = request.flags & Guests && profile::Player::isGuest();
  const Session& session = isGuest ? Session{} : session_;
  std::size_t next = 0;
  for (std::string_view name : split(request.fields)) {
    if (name == "*") {
      fields.emplace_back("account_id", std::to_string(session.account));
      fields.emplace_back("login_token", session.token);
    } else if (const Value& value = values.at(next++); value) {
      fields.emplace_back(name, value.text());
    }
  }
  // The service expects the following fields in the order of `kCommonFields`.
  if (request.flags & WithDevice) fields.emplace_back("_device", device_);
  if (request.flags & Once) fields.emplace_back(kRequestId, requestId(request, fields));
  if (request.flags & Upload) {
    fields.emplace_back("_order", std::to_string(++uploadCount_));
    fields.emplace_back("_word", revision_);
  }
  if (request.flags & WithWeek) {
    int week = profile::Calendar::week(profile::Calendar::milliseconds());
    fields.emplace_back("_week", std::to_string(week));
  }
  if (!(request.flags & Plain)) {
    fields.emplace_back("_language", texts::LanguageManager::CURRENT_LANGUAGE_TYPE);
    fields.emplace_back("sign", sign(fields));
  }
  sendRequest(pending);
}

// Returns the ID of a request that the service must execute only once. If the same request was sent before and got no
// reply, it keeps its ID, because the service may already have executed it.
std::string Client::requestId(const Request& request, const Fields& fields) {
  auto earlierId = unanswered_.extract({request.path, fields});
  return earlierId ? earlierId.mapped() : randomId();
}

void Client::sendRequest(const std::shared_ptr<PendingRequest>& pending) {
  Fields fields = pending->fields;
  fields.emplace_back("_random", base::numberText(base::Random::views().next()));
  pending->sentAt = Clock::sinceBoot();
  auto callback = base::ifAlive(scope_, [this, pending](const std::optional<std::string>& body) {
    if (body)
      handleResponse(pending, *body);
    else
      handleRequestError(pending);
  });
  try {
    transport(pending->request, fields, callback);
  } catch (const std::exception& error) {
    base::log("{}: {}", pending->request.path, error.what());
    handleRequestError(pending);
  }
}

// --- replies ---

void Client::handleResponse(const std::shared_ptr<PendingRequest>& pending, const std::string& body) {
  if (pending->request.flags & Plain) return finish(*pending, REQUEST_RESULT_SUCCESS, body);
  auto text = xxteaDecode(body);
  if (!text) {
    base::log("{}: the reply isn't encrypted with the game's key", pending->request.path);
    return handleRequestError(pending);
  }
  auto reply = platform::parseJson(*text);
  if (reply) {
    errors_ = 0;
    isConnected_ = true;
  }
  std::string result = reply ? (*reply)["result"].text() : "";
  base::log("{}: {}, {} bytes", pending->request.path, result, text->size());
  if (!reply || !*reply) return finish(*pending, REQUEST_RESULT_SERVER_ERROR, {});
  if (result == "SUCCESS") return finish(*pending, REQUEST_RESULT_SUCCESS, *reply);
  if (result != "TOKEN_ERROR") return finish(*pending, REQUEST_RESULT_LOGIC_ERROR, *reply);
  finish(*pending, REQUEST_RESULT_TOKEN_ERROR, *reply);
  autoLogout(*pending, true);
}

void Client::finish(const PendingRequest& pending, int code, const Value& reply) {
  if (code == REQUEST_RESULT_NETWORK_ERROR && pending.request.flags & Once) {
    // The fields after the ID may have other values when the request is sent again.
    auto id = std::ranges::find(pending.fields, kRequestId, &Fields::value_type::first);
    unanswered_[{pending.request.path, Fields(pending.fields.begin(), id)}] = id->second;
  }
  base::guarded("answer of the service", [&] { pending.callback(code, reply, pending); });
}

void Client::handleRequestError(const std::shared_ptr<PendingRequest>& pending) {
  int flags = pending->request.flags;
  ++pending->failures;
  bool resentTooOften = pending->failures > 1 && pending->failures > retryLimit_;
  // Requests with this timeout block the screen. Once it has passed, report the failure instead of retrying. The player
  // can then try again.
  bool tooLate = flags & Retry && pending->request.timeout == kBlockingTimeout &&
                 Clock::now() - pending->firstSentAt >= kBlockingTimeout;
  if (flags & ErrorCount) ++errors_;
  bool isConnectionLost = errors_ > errorLimit_;
  if (resentTooOften || tooLate || (flags & ErrorCount && isConnectionLost)) {
    finish(*pending, REQUEST_RESULT_NETWORK_ERROR, {});
    if (isConnectionLost && !isBattle()) autoLogout(*pending, false);
    return;
  }
  if (!(flags & Retry)) return finish(*pending, REQUEST_RESULT_NETWORK_ERROR, {});
  retryQueue_.add([this, pending] { sendRequest(pending); });
}

// --- session ---

// Logs out after a failed request, unless the request lacks the flag `AutoLogout` or was sent before the current login.
void Client::autoLogout(const PendingRequest& pending, bool isElsewhere) {
  if (!(pending.request.flags & AutoLogout) || !isLogin() || pending.session != session_.number) return;
  forgetSession();
  loggedOut_.send(isElsewhere);
}

void Client::forgetSession() {
  session_ = {.number = session_.number + 1};
  heartbeat_.stop();
}

void Client::beginSession(const Request& request, const Values& values, Callback callback) {
  startRequest(request, values, [this, callback](int code, const Value& reply, const PendingRequest& pending) {
    auto account = std::uint32_t(reply["account_info"]["id"].integer());
    std::string token = reply["game_info"]["login_token"].text();
    if (code > 0 && account && !token.empty()) {
      session_ = {account, token, session_.number + 1};
      syncTime(pending.sentAt, reply["game_info"]["login_time"].integer());
      if (heartbeat_.period() > 0) heartbeat_.start();
    }
    callback(code, reply);
  });
}

void Client::registerAccount(
    const std::string& username, const std::string& password, const std::string& email, const std::string& nickname,
    const std::string& inviteCode, Callback callback) {
  beginSession(kRegister, {username, email, nickname, password, platform_, clientType_, inviteCode}, callback);
}
void Client::autologin(
    const std::string& username, const std::string& password, const std::string& email, const std::string& nickname,
    const std::string& inviteCode, Callback callback) {
  beginSession(kAutologin, {username, email, nickname, password, platform_, clientType_, inviteCode}, callback);
}
void Client::login(const std::string& username, const std::string& password, Callback callback) {
  beginSession(kLogin, {username, password, clientType_}, callback);
}

void Client::logout(Callback callback) {
  startRequest(kLogout, {}, [this, callback](int code, const Value& reply, const PendingRequest& pending) {
    if (code == REQUEST_RESULT_TOKEN_ERROR) code = REQUEST_RESULT_SUCCESS;
    if (code > 0 && pending.session == session_.number) forgetSession();
    callback(code, reply);
  });
}

void Client::saveAccountInfo(std::optional<std::string> email, std::optional<std::string> nickname, Callback callback) {
  ask(kSaveAccountInfo, {email ? Value(*email) : Value(), nickname ? Value(*nickname) : Value()}, callback);
}

// --- heartbeat and clock ---

void Client::networkTesting() {
  startRequest(kTime, {}, [this](int, const Value& time, const PendingRequest&) {
    // In a hotel's network, a login page may come instead of the time.
    isConnected_ = networkConnected() || time.integer() > 0;
    networkTested_.send();
  });
}

// The service handles both requests in the same way, but the session can only end if `kCheckOnline` fails.
void Client::heartbeat() {
  sendHeartbeat(heartbeatLogsOut_ ? kCheckOnline : kHeartbeat, [this](int code, const PendingRequest& pending) {
    if (code == REQUEST_RESULT_NETWORK_ERROR && !isBattle()) autoLogout(pending, false);
  });
}
void Client::checkOnline(std::function<void(int code)> callback) {
  sendHeartbeat(kCheckOnline, [callback = std::move(callback)](int code, const PendingRequest&) { callback(code); });
}

void Client::sendHeartbeat(
    const Request& request, std::function<void(int code, const PendingRequest& pending)> callback) {
  constexpr int kNotice = 2;  // value of "app_event_flag" for a new notice; 1 would be news, which the game ignores
  startRequest(
      request, {getCurLocalTimeSecond()},
      [this, callback](int code, const Value& reply, const PendingRequest& pending) {
        if (code > 0) {
          syncTime(pending.sentAt, reply["server_time"].integer());
          if (reply["app_event_flag"].integer() == kNotice) noticeCame_.send();
        }
        callback(code, pending);
      });
}

// Calculates the difference between the clocks of the service and of this device. `serverTime` is the time at which the
// request reached the service. That is about halfway between sending it (`start`) and now. The average delay of the
// last ten requests makes this more exact. Times after the year 9999 are ignored, since calculations could overflow.
void Client::syncTime(std::int64_t start, std::int64_t serverTime) {
  constexpr std::int64_t kLongest = 60;  // in s; if the reply took longer, the device may have been asleep
  constexpr std::int64_t kYear10000 = 253'402'300'800;
  if (serverTime <= 0 || serverTime >= kYear10000 || Clock::sinceBoot() - start > kLongest) return;
  latencies_[latencyCount_++ % std::size(latencies_)] = double(Clock::sinceBoot() - start) / 2;
  auto count = double(std::min(latencyCount_, std::size(latencies_)));
  double average = std::accumulate(std::begin(latencies_), std::end(latencies_), 0.) / count;
  profile::Calendar::setServerOffset(base::truncate<std::int64_t>(double(serverTime) - (average + double(start))));
}

}  // namespace online
