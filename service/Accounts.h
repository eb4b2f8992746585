#pragma once
// The players' accounts: registration, login sessions, nicknames and invitations.
#include "base/Scope.h"
#include "service/Allowance.h"
#include "service/Call.h"
#include "service/Database.h"
#include "service/Digests.h"

namespace service {

class Accounts {
 public:
  // A social network whose users can log in. For each access token, the service asks it at the address `whose` to which
  // user the token belongs, and at `forWhom` for which application it was made. That must be `program`, our own
  // application: otherwise, other applications could log in with the tokens of their users.
  //
  // A fake network for tests knows no applications, and has only `whose`. That may end with "#" and the path of the
  // user's ID in the reply, if the path isn't "id".
  struct Network {
    Network() = default;
    Network(std::string whose, std::string program = "", std::string forWhom = "")
        : whose(std::move(whose)), program(std::move(program)), forWhom(std::move(forWhom)) {}
    std::string whose, program, forWhom;
  };
  using Networks = std::map<std::string, Network>;  // by the suffix of the users' account names, such as "_google"
  // `residents` is a file with invented names. `somebody` also returns these, so that there is a choice even if only
  // few accounts exist.
  Accounts(Database& data, const std::filesystem::path& residents, Networks networks, int friendsDays);
  std::function<void(std::int64_t account)> sessionEnds;

  void registerAccount(const Call& call, const Finish& finish);
  void autologin(const Call& call, const Finish& finish);  // creates the account if it doesn't exist
  void login(const Call& call, const Finish& finish);
  base::Value logout(const Call& call);
  base::Value info(const Call& call);
  base::Value saveInfo(const Call& call);
  base::Value somebody(const Call& call);  // returns the nickname of a random other player

  // A player who has registered with a friend's invite code gets an award, and so does the friend.
  base::Value inviteAwards(const Call& call);
  base::Value gainInviteAwards(const Call& call);

  // An account can only have one session. A new login ends the older one.
  bool isSignedIn(std::int64_t account, const std::string& token);
  // Whether the account was used on this device lately. Nobody else knows the random text that identifies the device.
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
  // Limits for wrong passwords. `guesses_` is for one account from one address: 10 in a quarter of an hour.
  // `allGuesses_` is for one account from all addresses, and for one address with all accounts: 100 in a quarter of an
  // hour. It also limits the wrong access tokens from each address, which are counted separately.
  Allowance<std::string> guesses_{10, 10 / 900.}, allGuesses_{100, 100 / 900.};
  Allowance<std::string> newAccounts_{100, 100 / 3600.};  // for each address, which a whole school may share
  int asking_ = 0;                                        // number of open requests to social networks
  base::Scope scope_;
};

}  // namespace service
