#pragma once
// The game's connection to its service. It signs and sends requests, resends them if no reply comes, decodes the
// replies, and keeps the login session and the service's time. Each request has a callback, which is called once, with
// a result code and the reply:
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
#include "rules/online/Resends.h"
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
  // Sends a request to the service, and then calls `answered` with the body of the response, or with nothing if none
  // came. Tests replace it to use a service in the same process.
  using TransportCallback = std::function<void(std::optional<std::string> body)>;
  using Transport = std::function<void(const Request& request, const Fields& fields, TransportCallback answered)>;

  explicit Client(Transport transport) : transport(std::move(transport)) {}
  static Client& getInstance();       // the client of the game; tests make several of their own
  static Transport& gameTransport();  // the transport of `getInstance`; sends HTTP requests by default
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
    int number = 0;  // counts the sessions, since two may belong to the same account
  };
  const Session& session() const { return session_; }
  bool isLogin() const { return session_.account > 0; }
  std::uint32_t accountID() const { return session_.account; }
  void forgetSession();  // ends the session without informing the service
  // Sets the revision that the next upload sends, see `Waiting`.
  void setWord(const std::string& word) { word_ = word; }
  int uploads() const { return order_; }  // number of uploads so far

  // Whether the first test of the connection has ended. Until then, `networkConnected` returns false.
  bool initialized() const { return network_.has_value(); }
  bool networkConnected() const { return network_.value_or(false); }
  base::Signal<>& networkTested() { return networkTested_; }
  base::Signal<>& noticeCame() { return noticeCame_; }  // the service has a new notice for this player

  // --- accounts ---
  void registerAccount(
      const std::string& username, const std::string& password, const std::string& email, const std::string& nickname,
      const std::string& inviteCode, Callback answer);
  void autologin(
      const std::string& username, const std::string& password, const std::string& email, const std::string& nickname,
      const std::string& inviteCode, Callback answer);
  void login(const std::string& username, const std::string& password, Callback answer);
  void logout(Callback answer);  // also succeeds if the service has already ended the session
  void checkOnline(std::function<void(int code)> answer);
  void getAccountRand(Callback answer) { ask(kAccountRand, {}, answer); }
  void saveAccountInfo(std::optional<std::string> email, std::optional<std::string> nickname, Callback answer);
  void dailySignIn(int year, int month, int day, Callback answer) { ask(kDailySignIn, {year, month, day}, answer); }
  void getDailySignIn(int year, int month, Callback answer) { ask(kGetDailySignIn, {year, month}, answer); }

  // --- invitations and awards; `ids` are separated by commas ---
  void getInviteAwardsInfo(Callback answer) { ask(kInviteAwardsInfo, {}, answer); }
  void gainInviteAwards(const std::string& ids, Callback answer) { ask(kGainInviteAwards, {ids}, answer); }
  void getAwards(std::uint32_t type, Callback answer) { ask(kGetAwards, {type}, answer); }

  // --- friends' letters, news, mail ---
  void sendMessage(
      std::uint32_t receiver, const std::string& name, std::uint32_t type, const std::string& message,
      Callback answer) {
    ask(kSendMessage, {receiver, name, type, message}, answer);
  }
  void receiveMessage(std::uint32_t type, std::uint32_t offset, int count, Callback answer) {
    ask(kReceiveMessage, {type, offset, count}, answer);
  }
  void deleteMessage(std::uint32_t message, Callback answer) { ask(kDeleteMessage, {message}, answer); }
  void getBroadcastList(int type, int subType, std::uint32_t offset, int count, std::uint32_t flag, Callback answer) {
    ask(kBroadcastList, {type, subType, offset, count, flag}, answer);
  }
  void getBroadcastInfo(std::uint32_t message, Callback answer) { ask(kBroadcastInfo, {message}, answer); }
  void saveBroadcastFlag(std::uint32_t message, std::uint32_t flag, Callback answer) {
    ask(kBroadcastFlag, {message, flag}, answer);
  }
  void getMailList(int type, int subType, std::uint32_t offset, int count, std::uint32_t flag, Callback answer) {
    ask(kMailList, {type, subType, offset, count, flag}, answer);
  }
  void getMailInfo(std::uint32_t message, Callback answer) { ask(kMailInfo, {message}, answer); }
  void saveMailFlag(std::uint32_t message, std::uint32_t flag, Callback answer) {
    ask(kMailFlag, {message, flag}, answer);
  }
  void sendMail(
      const std::string& receivers, int type, int subType, const std::string& topic, const std::string& adjunct,
      const std::string& message, std::uint32_t flag, Callback answer) {
    ask(kSendMail, {receivers, type, subType, topic, adjunct, message, flag}, answer);
  }

  // --- profile and rankings; `data` contains a text for each key ---
  void saveData(int key, const std::string& value, Callback answer) { ask(kSaveData, {key, value}, answer); }
  void saveDataList(const base::Value& data, Callback answer, double patience = kSavePatience) {
    Request request = kSaveDataList;
    request.patience = patience;
    askWithList(request, data, answer);
  }
  void loadData(const std::string& keys, Callback answer) { ask(kLoadData, {keys}, answer); }
  void saveNumeric(int key, const std::string& value, Callback answer) { ask(kSaveNumeric, {key, value}, answer); }
  void getRanking(int key, int index, int offset, int count, Callback answer) {
    ask(kRanking, {key, index, offset, count}, answer);
  }
  void getRankingUser(int key, int index, int count, Callback answer) {
    ask(kRankingUser, {key, index, count}, answer);
  }
  void getRankingUserList(int key, int index, const std::string& users, Callback answer) {
    ask(kRankingUserList, {key, index, users}, answer);
  }

  void saveLog(int type, int subType, int number = 0, const std::string& text = "", Callback answer = {}) {
    ask(kSaveLog, {type, subType, session_.account, number, text}, answer);
  }

  // --- Not called by the game today ---
  void getAccountInfo(Callback answer) { ask(kAccountInfo, {}, answer); }
  void getInviteCode(Callback answer) { ask(kInviteCode, {}, answer); }
  void gainAwards(const std::string& ids, Callback answer) { ask(kGainAwards, {ids}, answer); }
  void deleteMail(std::uint32_t message, Callback answer) { ask(kDeleteMail, {message}, answer); }
  void sendGifting(const std::string& receiver, const std::string& gift, Callback answer) {
    ask(kSendGift, {receiver, gift}, answer);
  }
  void gainGifting(std::uint32_t gift, Callback answer) { ask(kGainGift, {gift}, answer); }
  void handselGifting(const std::string& gifts, Callback answer) { ask(kHandselGift, {gifts}, answer); }
  void cancelGifting(std::uint32_t gift, Callback answer) { ask(kCancelGift, {gift}, answer); }
  void getGiftListGifting(Callback answer) { ask(kGiftList, {}, answer); }
  void getReceiveListGifting(Callback answer) { ask(kReceivedGifts, {}, answer); }
  void saveNumericList(const base::Value& data, Callback answer) { askWithList(kSaveNumericList, data, answer); }
  void loadNumeric(const std::string& keys, Callback answer) { ask(kLoadNumeric, {keys}, answer); }
  void getProfileItem(const std::string& item, Callback answer) { ask(kProfileItem, {item}, answer); }

  // Sends any request from `Requests.h`. `values` are the values of its fields in their order, without those of the
  // account and its token. If a value is none, its field isn't sent.
  using Values = std::vector<base::Value>;
  void ask(const Request& request, const Values& values, Callback answer);

 private:
  struct Sending;
  using Outcome = std::function<void(int code, const base::Value& reply, const Sending& sending)>;
  void begin(const Request& request, const Values& values, Outcome callback);
  std::string numberOf(const Request& request, const Fields& fields);
  void askWithList(const Request& request, const base::Value& data, Callback answer);
  void sendRequest(const std::shared_ptr<Sending>& sending);
  void read(const std::shared_ptr<Sending>& sending, const std::string& body);
  void handleRequestError(const std::shared_ptr<Sending>& sending);
  void finish(const Sending& sending, int code, const base::Value& reply);

  void signIn(const Request& request, const Values& values, Callback answer);
  void autoLogout(const Sending& sending, bool elsewhere);
  void networkTesting();
  void heartbeat();
  void beat(const Request& request, std::function<void(int code, const Sending& sending)> answer);
  void syncTime(std::int64_t start, std::int64_t serverTime);

  std::uint32_t platform_ = 0, clientType_ = 0;
  std::string device_;
  Session session_;
  std::optional<bool> network_;
  int errorLimit_ = 5, retryLimit_ = 5, errors_ = 0;
  Resends resends_{1000};
  // The IDs of `Once` requests that got no reply. The same request, if sent again, must have the same ID.
  std::map<std::pair<std::string_view, Fields>, std::string> unanswered_;
  int order_ = 0;
  std::string word_;
  platform::RepeatingTimer heartbeat_{60000};
  bool heartbeatLogsOut_ = false;
  base::Signal<bool> loggedOut_;
  base::Signal<> networkTested_, noticeCame_;
  double transits_[10] = {};  // how long the last requests took to reach the service, in s
  std::size_t measured_ = 0;
  base::Scope scope_;
};

}  // namespace online
