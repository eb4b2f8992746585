#pragma once
// Who plays: names, passwords, sessions, invitations.
#include "base/Scope.h"
#include "service/Allowance.h"
#include "service/Call.h"
#include "service/Database.h"

namespace service {

class Accounts {
 public:
  // By the end of the names that belong to a network: the address that tells whose an access token is.
  using Networks = std::map<std::string, std::string>;
  // `residents`: a file of names for who asks for somebody while there are few others.
  Accounts(Database& data, const std::filesystem::path& residents, Networks networks);
  std::function<void(std::int64_t account)> sessionEnds;

  void registerAccount(const Call& call, const Finish& finish);
  void autologin(const Call& call, const Finish& finish);  // makes the account if there is none
  void login(const Call& call, const Finish& finish);
  base::Value logout(const Call& call);
  base::Value info(const Call& call);
  base::Value saveInfo(const Call& call);
  base::Value somebody(const Call& call);  // but never the asker

  // Who came with a friend's code is owed an award, and so is the friend.
  base::Value inviteAwards(const Call& call);
  base::Value gainInviteAwards(const Call& call);

  // An account has one session: a new one ends the older.
  bool isSignedIn(std::int64_t account, const std::string& token);
  bool isBusy() const { return working_ > 0; }
  void forget() { wrongPasswords_.forget(); }

 private:
  void enter(const Call& call, const base::Value& account, const Refusal& wrong, const Finish& finish);
  void digest(
      const std::string& password, const std::string& setting, std::function<void(const std::string& digest)> made);
  bool askNetwork(const Call& call, const Finish& finish);
  void create(const Call& call, const Finish& finish);
  base::Value add(const Call& call, const std::string& digest);
  base::Value signIn(const Call& call, std::int64_t account);
  base::Value accountInfo(std::int64_t account);
  base::Value nicknameAfter(std::int64_t id, std::int64_t asker);

  Database& data_;
  std::vector<std::string> residents_;
  Networks networks_;
  Allowance<std::string> wrongPasswords_{10, 10 / 900.};
  int working_ = 0;  // passwords and networks
  base::Scope scope_;
};

}  // namespace service
