#pragma once
// The game service, without its network connection, which is in `Web`. `ask` handles a request, and calls back with the
// reply later, never immediately. By then, all changes that the request has made are saved on disk.
#include <deque>
#include <map>
#include <optional>
#include <set>

#include "platform/time/Timers.h"
#include "rules/online/Requests.h"
#include "service/Accounts.h"
#include "service/Letters.h"
#include "service/Orders.h"
#include "service/Profiles.h"
#include "service/Rankings.h"
#include "service/RateLimit.h"
#include "service/Rooms.h"

namespace service {

class Service {
 public:
  struct Options {
    std::filesystem::path data = ":memory:", tables = "content/data";
    // For games that don't send their language, and for letters that don't exist in the player's language.
    std::string language = "en";
    std::string storeKey = "";  // public key for checking the receipts of the device's app store
    Accounts::Networks networks = {};
    // On how many days an invited player must have played before the friend who sent the invitation gets an award.
    int inviteAwardDays = 0;
  };
  explicit Service(const Options& options);

  // Gets no body if the request has failed, or if its changes couldn't be saved.
  using Callback = std::function<void(std::optional<std::string> body)>;
  // `from` is the player's address, or "" for requests from this machine. These have no rate limits for addresses.
  // `receivedAt` is earlier than now if the request has waited for others.
  void ask(
      std::string_view path, const online::Fields& fields, Callback callback, const std::string& from = "",
      double receivedAt = platform::Clock::now());
  std::vector<online::Request> requests() const;  // all requests, except for `kTime` and the health check

 private:
  struct Row {
    online::Request request;
    Handler handle;
  };
  struct PendingRequest {
    online::Request request;
    Callback callback;
    std::string from;
    std::string key = {};  // for `Once` requests: their key in `rememberedReplies_`
    std::size_t language = 0;
    std::int64_t account = 0;
    double receivedAt = 0;
  };
  struct Reply {
    Callback callback;
    std::optional<std::string> body;
    double receivedAt;  // when its request came, for the statistics
  };
  struct Counts {
    int requests = 0, refusals = 0, wrongKeys = 0;
    double slowest = 0;  // ms
  };
  struct RememberedReply {  // the reply to a `Once` request; if the request is repeated, the same reply is sent
    double time;
    std::optional<std::string> body;  // none while the request is being handled
    std::vector<Callback> waiting;
    // If the request was a login: the account, and the token of the session that has begun.
    std::int64_t account = 0;
    std::string token = {};
  };

  void addRows();
  base::Value log(const Call& call);
  Call check(const online::Request& request, const online::Fields& fields, const std::string& from);
  bool replyIfRepeated(const std::string& request, Callback& callback);
  void answer(const PendingRequest& pending, const std::function<base::Value()>& work);
  void countCost(const PendingRequest& pending, double time);
  void send(const Callback& callback, std::optional<std::string> body, double receivedAt = platform::Clock::now());
  void saveAndReply();
  bool canSave();
  void report();
  void eachMinute();

  Database data_;
  std::size_t language_;
  Accounts accounts_;
  Profiles profiles_;
  Rankings rankings_;
  Letters letters_;
  Orders orders_;
  Rooms rooms_;
  std::map<std::string_view, Row> table_;
  std::map<std::string, RememberedReply> rememberedReplies_;
  std::deque<Reply> replies_;  // those that wait until all changes are saved on disk
  // Limits the requests of each account. 250 requests are enough to reply to a hundred friends in one go.
  RateLimit<std::int64_t> accountLimit_{250, 20};
  RateLimit<std::string> guestLimit_{250, 20};  // limits the requests without an account, for each address
  // Limits the processor time for each address, in ms, even if it has many accounts.
  RateLimit<std::string> processorLimit_{2000, 200};
  Counts counts_;               // statistics of the current minute, for the log
  bool hasSaveFailed_ = false;  // a save has failed, and `canSave` hasn't succeeded since
  platform::RepeatingTimer minute_{60000};
  base::Scope scope_;
};

}  // namespace service
