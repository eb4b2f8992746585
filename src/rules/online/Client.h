#pragma once
// The game's connection to its service. It signs and sends requests, resends most of them if no reply comes, decodes
// the replies, and keeps the login session and the service's time. Each request has a callback, which is called once,
// with a result code and the reply:
//
//   Client::getInstance().getMailList(0, 0, 0, 99, Client::MAIL_LIST_TYPE_UNREAD, {scope_, [this](int code,
//       const base::Value& reply) { … }});
#include <functional>
#include <map>
#include <memory>
#include <optional>

#include "base/Handler.h"
#include "base/Value.h"
#include "rules/online/Requests.h"
#include "rules/online/RetryQueue.h"
#include "rules/online/Wire.h"

namespace online {

class Client : public base::Object {
 public:
  static constexpr int REQUEST_RESULT_SUCCESS = 1, REQUEST_RESULT_TOKEN_ERROR = -1, REQUEST_RESULT_LOGIC_ERROR = -2,
                       REQUEST_RESULT_SERVER_ERROR = -3, REQUEST_RESULT_NETWORK_ERROR = -4,
                       REQUEST_RESULT_INTERNAL_ERROR = -5;
  enum MailFlag { MAIL_FLAG_NONE = 0, MAIL_FLAG_READ = 1, MAIL_FLAG_DOWNLOAD = 2, MAIL_FLAG_ADJUNCT = 4 };
  enum MailList { MAIL_LIST_TYPE_NORMAL = 0, MAIL_LIST_TYPE_UNREAD = 2 };
  enum MessageType { SYSTEM = 1, LETTER = 2, PROGRAM = 16 };

  using Callback = base::Handler<int, const base::Value&>;
  // A `Transport` sends a request to the service, and calls `callback` with the body of the response, or with nothing
  // if the request failed. Tests have their own, which calls a service in the same process.
  using TransportCallback = std::function<void(std::optional<std::string> body)>;
  using Transport = std::function<void(const Request& request, const Fields& fields, TransportCallback callback)>;

  explicit Client(Transport transport) : transport(std::move(transport)) {}
  static Client& getInstance();       // the client of the game; tests make several of their own
  static Transport& gameTransport();  // the transport of `getInstance`; `sendByHttp` by default
  // Sends the request to `GAME_SERVICE_URL`.
  static void sendByHttp(const Request& request, const Fields& fields, TransportCallback callback);
  static void destroy();
  void onCreate() override;
  Transport transport;

  // `device` is a random text that identifies this device. It is saved with the game's data, and never changes.
  void initClient(std::uint32_t platform, std::uint32_t clientType, const std::string& device) {
    platform_ = platform;
    clientType_ = clientType;
    device_ = device;
  }
  const std::string& device() const { return device_; }
  void requestConfig(int errorCountLimit, int retryLimit, double retryTime);
  void heartbeatConfig(double time, bool autoLogout);
  // Sent when the session has ended, but not if the player has logged out. The argument is true if the service no
  // longer accepts the session, usually because the account has logged in on another device. It is false if the
  // connection was lost.
  base::Signal<bool>& loggedOut() { return loggedOut_; }
  // While this returns true, a lost connection doesn't end the session.
  std::function<bool()> isBattle = [] { return false; };

  // --- session ---
  struct Session {
    std::uint32_t account = 0;  // 0: logged out
    std::string token;
    int number = 0;  // differs for each session, even of the same account
  };
  const Session& session() const { return session_; }
  bool isLogin() const { return session_.account > 0; }
  std::uint32_t accountID() const { return session_.account; }
  void forgetSession();  // ends the session without informing the service
  // Sets the revision that the next upload sends, see `PendingUploads`.
  void setRevision(const std::string& revision) { revision_ = revision; }
  int uploadCount() const { return uploadCount_; }  // number of uploads so far

  // `networkConnected`: whether the service has replied since the game was started. Until this is known, `initialized`
  // returns false.
  bool initialized() const { return isConnected_.has_value(); }
  bool networkConnected() const { return isConnected_.value_or(false); }
  base::Signal<>& networkTested() { return networkTested_; }
  base::Signal<>& noticeCame() { return noticeCame_; }  // the service has a new notice for this player

  // --- accounts ---
  void registerAccount(
      const std::string& username, const std::string& password, const std::string& email, const std::string& nickname,
      const std::string& inviteCode, Callback callback);
  void autologin(
      const std::string& username, const std::string& password, const std::string& email, const std::string& nickname,
      const std::string& inviteCode, Callback callback);
  void login(const std::string& username, const std::string& password, Callback callback);
  void logout(Callback callback);  // also succeeds if the service has already ended the session
  void checkOnline(std::function<void(int code)> callback);
  void getAccountRand(Callback callback) { ask(kAccountRand, {}, callback); }
  void saveAccountInfo(std::optional<std::string> email, std::optional<std::string> nickname, Callback callback);
  void dailySignIn(int year, int month, int day, Callback callback) { ask(kDailySignIn, {year, month, day}, callback); }
  void getDailySignIn(int year, int month, Callback callback) { ask(kGetDailySignIn, {year, month}, callback); }

  // --- invitations and awards; `ids` are separated by commas ---
  void getInviteAwardsInfo(Callback callback) { ask(kInviteAwardsInfo, {}, callback); }
  void gainInviteAwards(const std::string& ids, Callback callback) { ask(kGainInviteAwards, {ids}, callback); }

  // --- friends' letters, news, mail ---
  void sendMessage(
      std::uint32_t receiver, const std::string& name, std::uint32_t type, const std::string& message,
      Callback callback) {
    ask(kSendMessage, {receiver, name, type, message}, callback);
  }
  void receiveMessage(std::uint32_t type, std::uint32_t offset, int count, Callback callback) {
    ask(kReceiveMessage, {type, offset, count}, callback);
  }
  void deleteMessage(std::uint32_t message, Callback callback) { ask(kDeleteMessage, {message}, callback); }
  void getBroadcastList(int type, int subType, std::uint32_t offset, int count, std::uint32_t flag, Callback callback) {
    ask(kBroadcastList, {type, subType, offset, count, flag}, callback);
  }
  void getBroadcastInfo(std::uint32_t message, Callback callback) { ask(kBroadcastInfo, {message}, callback); }
  void saveBroadcastFlag(std::uint32_t message, std::uint32_t flag, Callback callback) {
    ask(kBroadcastFlag, {message, flag}, callback);
  }
  void getMailList(int type, int subType, std::uint32_t offset, int count, std::uint32_t flag, Callback callback) {
    ask(kMailList, {type, subType, offset, count, flag}, callback);
  }
  void getMailInfo(std::uint32_t message, Callback callback) { ask(kMailInfo, {message}, callback); }
  void saveMailFlag(std::uint32_t message, std::uint32_t flag, Callback callback) {
    ask(kMailFlag, {message, flag}, callback);
  }

  // --- profile and rankings; `data` contains a text for each key ---
  void saveDataList(const base::Value& data, Callback callback, double timeout = kUploadTimeout) {
    Request request = kSaveDataList;
    request.timeout = timeout;
    askWithList(request, data, callback);
  }
  void loadData(const std::string& keys, Callback callback) { ask(kLoadData, {keys}, callback); }
  void saveNumeric(int key, const std::string& value, Callback callback) { ask(kSaveNumeric, {key, value}, callback); }
  void getRanking(int key, int index, int offset, int count, Callback callback) {
    ask(kRanking, {key, index, offset, count}, callback);
  }
  void getRankingUser(int key, int index, int count, Callback callback) {
    ask(kRankingUser, {key, index, count}, callback);
  }
  void getRankingUserList(int key, int index, const std::string& users, Callback callback) {
    ask(kRankingUserList, {key, index, users}, callback);
  }

  void saveLog(int type, int subType, int number = 0, const std::string& text = "", Callback callback = {}) {
    ask(kSaveLog, {type, subType, session_.account, number, text}, callback);
  }

  // --- Not called by the game today ---
  void getAwards(std::uint32_t type, Callback callback) { ask(kGetAwards, {type}, callback); }
  void sendMail(
      const std::string& receivers, int type, int subType, const std::string& topic, const std::string& adjunct,
      const std::string& message, std::uint32_t flag, Callback callback) {
    ask(kSendMail, {receivers, type, subType, topic, adjunct, message, flag}, callback);
  }
  void saveData(int key, const std::string& value, Callback callback) { ask(kSaveData, {key, value}, callback); }
  void getAccountInfo(Callback callback) { ask(kAccountInfo, {}, callback); }
  void getInviteCode(Callback callback) { ask(kInviteCode, {}, callback); }
  void gainAwards(const std::string& ids, Callback callback) { ask(kGainAwards, {ids}, callback); }
  void deleteMail(std::uint32_t message, Callback callback) { ask(kDeleteMail, {message}, callback); }
  void sendGifting(const std::string& receiver, const std::string& gift, Callback callback) {
    ask(kSendGift, {receiver, gift}, callback);
  }
  void gainGifting(std::uint32_t gift, Callback callback) { ask(kGainGift, {gift}, callback); }
  void handselGifting(const std::string& gifts, Callback callback) { ask(kHandselGift, {gifts}, callback); }
  void cancelGifting(std::uint32_t gift, Callback callback) { ask(kCancelGift, {gift}, callback); }
  void getGiftListGifting(Callback callback) { ask(kGiftList, {}, callback); }
  void getReceiveListGifting(Callback callback) { ask(kReceivedGifts, {}, callback); }
  void saveNumericList(const base::Value& data, Callback callback) { askWithList(kSaveNumericList, data, callback); }
  void loadNumeric(const std::string& keys, Callback callback) { ask(kLoadNumeric, {keys}, callback); }
  void getProfileItem(const std::string& item, Callback callback) { ask(kProfileItem, {item}, callback); }

  // Sends any request from `Requests.h`. `values` are the values of its fields in their order, except for "*". Fields
  // whose value is none aren't sent.
  using Values = std::vector<base::Value>;
  void ask(const Request& request, const Values& values, Callback callback);

 private:
  struct PendingRequest;
  using RequestCallback = std::function<void(int code, const base::Value& reply, const PendingRequest& pending)>;
  void startRequest(const Request& request, const Values& values, RequestCallback callback);
  std::string requestId(const Request& request, const Fields& fields);
  void askWithList(const Request& request, const base::Value& data, Callback callback);
  void sendRequest(const std::shared_ptr<PendingRequest>& pending);
  void handleResponse(const std::shared_ptr<PendingRequest>& pending, const std::string& body);
  void handleRequestError(const std::shared_ptr<PendingRequest>& pending);
  void finish(const PendingRequest& pending, int code, const base::Value& reply);

  void beginSession(const Request& request, const Values& values, Callback callback);
  void autoLogout(const PendingRequest& pending, bool isElsewhere);
  void networkTesting();
  void heartbeat();
  void sendHeartbeat(const Request& request, std::function<void(int code, const PendingRequest& pending)> callback);
  void syncTime(std::int64_t start, std::int64_t serverTime);

  std::uint32_t platform_ = 0, clientType_ = 0;
  std::string device_;
  Session session_;
  std::optional<bool> isConnected_;
  int errorLimit_ = 5, retryLimit_ = 5, errors_ = 0;
  RetryQueue retryQueue_{1000};
  // The IDs of `Once` requests that got no reply. The same request, if sent again, must have the same ID.
  std::map<std::pair<std::string_view, Fields>, std::string> unanswered_;
  int uploadCount_ = 0;
  std::string revision_;
  platform::RepeatingTimer heartbeat_{60000};
  bool heartbeatLogsOut_ = false;
  base::Signal<bool> loggedOut_;
  base::Signal<> networkTested_, noticeCame_;
  double latencies_[10] = {};  // how long the last requests took to reach the service, in s
  std::size_t latencyCount_ = 0;
  base::Scope scope_;
};

}  // namespace online
