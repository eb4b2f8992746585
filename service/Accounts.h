#pragma once
// The players: names, passwords, sessions, invitations.
#include "base/Scope.h"
#include "service/Allowance.h"
#include "service/Call.h"
#include "service/Database.h"
#include "service/Digests.h"

namespace service {

class Accounts {
 public:
  // Where a social network tells whose an access token is (`whose`), and for which program it was made (`forWhom`).
  // That has to be `program`, our own: otherwise any other program could sign in with the tokens of its players. The
  // network for trying things out has no programs. `whose` may end with "#" and the path of the id in the answer;
  // without one it is "id".
  struct Network {
    Network() = default;
    Network(std::string whose, std::string program = "", std::string forWhom = "")
        : whose(std::move(whose)), program(std::move(program)), forWhom(std::move(forWhom)) {}
    std::string whose, program, forWhom;
  };
  using Networks = std::map<std::string, Network>;  // by the end of the names that belong to it
  // `residents`: a file of names that `somebody` may give while there are few accounts.
  Accounts(Database& data, const std::filesystem::path& residents, Networks networks, int friendsDays);
  std::function<void(std::int64_t account)> sessionEnds;

  void registerAccount(const Call& call, const Finish& finish);
  void autologin(const Call& call, const Finish& finish);  // makes the account if there is none
  void login(const Call& call, const Finish& finish);
  base::Value logout(const Call& call);
  base::Value info(const Call& call);
  base::Value saveInfo(const Call& call);
  base::Value somebody(const Call& call);  // the nickname of any player but the one who asks

  // A player who came with a friend's code is owed an award, and so is the friend.
  base::Value inviteAwards(const Call& call);
  base::Value gainInviteAwards(const Call& call);

  // An account has one session: a new one ends the older.
  bool isSignedIn(std::int64_t account, const std::string& token);
  // Each device has a name that nobody else knows.
  bool isOwnDevice(std::int64_t account, const std::string& device);
  bool isBusy() const { return digests_.isBusy() || asking_ > 0; }
  void forget();

 private:
  void rememberDevice(std::int64_t account, const std::string& device, std::int64_t signIn);
  void enter(const Call& call, const base::Value& account, const Refusal& wrong, const Finish& finish);
  bool askNetwork(const Call& call, const Finish& finish);
  void askAbout(
      const std::string& token, const std::string& address, std::function<void(const base::Value& reply)> heard);
  std::int64_t checkInviteCode(const Call& call);
  void useInviteCode(const Call& call, std::int64_t account);
  void create(const Call& call, const Finish& finish);
  base::Value add(const Call& call, const std::string& digest);
  base::Value signIn(const Call& call, std::int64_t account);
  base::Value accountInfo(std::int64_t account);
  base::Value nicknameAfter(std::int64_t id, std::int64_t asker);

  Database& data_;
  std::vector<std::string> residents_;
  Networks networks_;
  int friendsDays_;
  Digests digests_;
  // Wrong passwords in a quarter of an hour: for an account from one place, then for an account, and from one place.
  // There tokens of networks are counted apart.
  Allowance<std::string> guesses_{10, 10 / 900.}, allGuesses_{100, 100 / 900.};
  Allowance<std::string> newAccounts_{100, 100 / 3600.};  // whole schools have one address
  int asking_ = 0;                                        // networks
  base::Scope scope_;
};

}  // namespace service
