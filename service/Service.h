#pragma once
// The game service, as an object without sockets: a request comes in, and goes out again with its answer in a later
// turn of the main loop. Nothing is confirmed before it lies safely on the disk.
#include <deque>
#include <map>
#include <optional>
#include <set>

#include "platform/time/Timers.h"
#include "rules/online/Requests.h"
#include "service/Accounts.h"
#include "service/Allowance.h"
#include "service/Boards.h"
#include "service/Letters.h"
#include "service/Orders.h"
#include "service/Profiles.h"
#include "service/Rooms.h"

namespace service {

class Service {
 public:
  struct Options {
    std::filesystem::path data = ":memory:", tables = "content/data";
    std::string language = "en";  // the language of answers to games that do not tell theirs
    std::string storeKey = "";    // the key with which the device's store signs its receipts
    Accounts::Networks networks = {};
    // On how many days an invited player must have played before the friend who invited him is thanked.
    int friendsDays = 0;
  };
  explicit Service(const Options& options);

  // No body: the request has failed, or what it has changed could not be kept.
  using Callback = std::function<void(std::optional<std::string> body)>;
  // `from`: the address whence it comes; none: this machine, where only accounts have limits.
  void ask(std::string_view path, const online::Fields& fields, Callback answered, const std::string& from = "");
  std::vector<online::Request> requests() const;      // all that it knows
  bool isBusy() const { return accounts_.isBusy(); }  // passwords are being digested, or a network is being asked

 private:
  struct Row {
    online::Request request;
    Handler handle;
  };
  struct Asked {  // a request, with what is needed to answer it
    online::Request request;
    Callback answered;
    std::string from;
    std::string number = {};  // by which its answer is remembered
    std::size_t language = 0;
    std::int64_t account = 0;
    double at = platform::Clock::now();
  };
  struct Counts {
    int requests = 0, refusals = 0, otherKeys = 0;
    double slowest = 0;  // ms
  };
  struct Remembered {  // the answer to a request, so that one that arrives twice acts once
    double time;
    std::optional<std::string> body;  // none yet: it is being answered
    std::vector<Callback> waiting;
    bool isOver = false;  // it began a session that has ended since
  };

  void addRows();
  base::Value log(const Call& call);
  Call check(const online::Request& request, const online::Fields& fields, const std::string& from);
  bool isKnown(const std::string& request, Callback& answered);
  void sessionEnds(std::int64_t account);
  void answer(const Asked& asked, const std::function<base::Value()>& work);
  void charge(const Asked& asked, double time);
  void count(const Asked& asked, bool isRefused);
  void send(const Callback& answered, std::optional<std::string> body);
  void settle();
  bool isWell();
  void report();
  void eachMinute();

  Database data_;
  std::size_t language_;
  Accounts accounts_;
  Profiles profiles_;
  Boards boards_;
  Letters letters_;
  Orders orders_;
  Rooms rooms_;
  std::map<std::string_view, Row> table_;
  std::map<std::string, Remembered> remembered_;
  std::map<std::int64_t, std::string> signIns_;  // for each account, the request that began its session
  // Answers that wait until all changes are safe on disk.
  std::deque<std::pair<Callback, std::optional<std::string>>> answers_;
  Allowance<std::int64_t> allowance_{250, 20};  // a player who answers a hundred friends at once needs all of it
  Allowance<std::string> strangers_{250, 20};   // the allowance of each address, for all requests without an account
  // How many ms the requests of an address may keep the service busy, for all of its accounts together.
  Allowance<std::string> work_{10000, 200};
  Counts counts_;         // the counts of this minute
  bool hasLost_ = false;  // the last changes could not be kept
  platform::RepeatingTimer minute_{60000};
  base::Scope scope_;
};

}  // namespace service
