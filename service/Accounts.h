#pragma once
// The players' accounts: registration, login sessions, nicknames and invitations.
#include "base/Scope.h"
#include "service/Call.h"
#include "service/Database.h"
#include "service/PasswordHasher.h"
#include "service/RateLimit.h"

namespace service {

class Accounts {
 public:
  // A social network whose users can log in to the game with an access token. The service asks the network at
  // `userAddress` which user the token belongs to, and at `applicationAddress` which application it was made for. Only
  // tokens for our own `application` are accepted. Otherwise, the makers of other applications could log in as their
  // users.
  //
  // If the user's ID isn't in the field "id" of the reply, `userAddress` ends with "#" and the path of the ID. The fake
  // network for tests has only a `userAddress`.
  struct Network {
    std::string userAddress, application = "", applicationAddress = "";
  };
  using Networks = std::map<std::string, Network>;  // by the suffix of the users' account names, such as "_google"
  // `residents` is a file with invented names. `randomNickname` also returns these, so that there is a choice even if
  // only few accounts exist.
  Accounts(Database& data, const std::filesystem::path& residents, Networks networks, int inviteAwardDays);
  std::function<void(std::int64_t account)> onSessionEnd;

  void registerAccount(const Call& call, const Finish& finish);
  // For accounts of devices and of users of social networks. Creates the account if it doesn't exist.
  void autologin(const Call& call, const Finish& finish);
  void login(const Call& call, const Finish& finish);
  base::Value logout(const Call& call);
  base::Value info(const Call& call);
  base::Value saveInfo(const Call& call);
  base::Value randomNickname(const Call& call);  // returns the nickname of another player, or one of `residents`

  // A player who has registered with a friend's invite code gets an award. The friend also gets one, as soon as the
  // player has played on `inviteAwardDays` days.
  base::Value inviteAwards(const Call& call);
  base::Value gainInviteAwards(const Call& call);

  // Whether `token` belongs to the account's current session. Each login ends the session before it.
  bool isLoggedIn(std::int64_t account, const std::string& token);
  // Whether the account was used on this device lately. `device` is the secret random text that identifies the device.
  bool isKnownDevice(std::int64_t account, const std::string& device);
  void eachMinute();

 private:
  void rememberDevice(std::int64_t account, const std::string& device, std::int64_t login);
  void checkPassword(const Call& call, const base::Value& account, const Refusal& wrong, const Finish& finish);
  bool loginByNetwork(const Call& call, const Finish& finish);
  void checkToken(
      const std::string& token, const std::string& address, std::function<void(const base::Value& reply)> callback);
  std::int64_t checkInviteCode(const Call& call);
  void useInviteCode(const Call& call, std::int64_t account);
  void create(const Call& call, const Finish& finish);
  base::Value addAccount(const Call& call, const std::string& digest);
  base::Value beginSession(const Call& call, std::int64_t account);
  base::Value accountInfo(std::int64_t account);
  base::Value nicknameAfter(std::int64_t id, std::int64_t asker);

  Database& data_;
  std::vector<std::string> residents_;
  Networks networks_;
  int inviteAwardDays_;
  PasswordHasher passwordHasher_;
  // Limits for wrong passwords, which are refilled within a quarter of an hour. For each account, `guesses_` allows 10
  // per address, and a separate 10 per address for each device on which the account was used. Guesses from all other
  // devices also count in `allGuesses_`, which allows 100 per account and 100 per address. It also allows 100 wrong
  // access tokens per address.
  RateLimit<std::string> guesses_{10, 10 / 900.}, allGuesses_{100, 100 / 900.};
  RateLimit<std::string> newAccounts_{100, 100 / 3600.};  // for each address, which a whole school may share
  base::Scope scope_;
};

}  // namespace service
