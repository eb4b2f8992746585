#include "service/Accounts.h"

#include <cctype>
#include <fstream>
#include <span>
#include <sstream>

#include "base/Log.h"
#include "base/Random.h"
#include "engine/core/TimeUtil.h"
#include "platform/data/Json.h"
#include "platform/data/Text.h"
#include "platform/files/Request.h"
#include "service/Secrets.h"

namespace service {

using base::Value;
using core::TimeUtil::getCurLocalTimeSecond;

namespace {

constexpr Refusal kBadName = refusal("BAD_NAME"), kBadPassword = refusal("BAD_PASSWORD"),
                  kBadNickname = refusal("BAD_NICKNAME"), kBadInviteCode = refusal("BAD_INVITE_CODE"),
                  kTaken = refusal("NAME_TAKEN"), kWrongPassword = refusal("WRONG_PASSWORD"),
                  kTooManyNew = refusal("TOO_MANY_ACCOUNTS"), kTooManyWrong = refusal("TOO_MANY_GUESSES"),
                  kNetworkFailed = refusal("NETWORK_SILENT");

constexpr std::string_view kDevice = "_device";

bool isAlphanumeric(std::string_view name) {
  return std::ranges::all_of(name, [](unsigned char c) { return c < 0x80 && std::isalnum(c); });
}
bool isValidName(std::string_view name) { return name.size() >= 3 && name.size() <= 12 && isAlphanumeric(name); }
bool isDeviceName(std::string_view name) {
  return name.ends_with(kDevice) && isAlphanumeric(name.substr(0, name.size() - kDevice.size()));
}

std::string lowerCase(std::string name) {
  std::ranges::transform(name, name.begin(), [](unsigned char c) { return std::tolower(c); });
  return name;
}

// Unicode ranges of invisible or invalid characters, and of characters that look like a space.
constexpr std::pair<char32_t, char32_t> kHidden[] = {
    {0, 0x1F},        {0x7F, 0x9F},     {0xAD, 0xAD},     {0x61C, 0x61C},   {0x115F, 0x1160},
    {0x180B, 0x180F}, {0x200B, 0x200F}, {0x2028, 0x202E}, {0x2060, 0x206F}, {0x3164, 0x3164},
    {0xFE00, 0xFE0F}, {0xFEFF, 0xFEFF}, {0xFFA0, 0xFFA0}, {0xFFFD, 0xFFFD}, {0xE0000, 0xE0FFF}};
constexpr std::pair<char32_t, char32_t> kSpaces[] = {{0xA0, 0xA0},     {0x2000, 0x200A}, {0x202F, 0x202F},
                                                     {0x205F, 0x205F}, {0x2800, 0x2800}, {0x3000, 0x3000}};

bool isAmong(std::span<const std::pair<char32_t, char32_t>> ranges, char32_t c) {
  return std::ranges::any_of(ranges, [c](auto& range) { return c >= range.first && c <= range.second; });
}

// Removes invisible characters from a name, since some of them reverse the text around them. Also removes spaces at
// both ends, and limits the length.
std::string cleanedNickname(const std::string& name) {
  std::u32string characters = platform::codePoints(name);
  std::erase_if(characters, [](char32_t c) { return isAmong(kHidden, c); });
  std::ranges::replace_if(characters, [](char32_t c) { return isAmong(kSpaces, c); }, U' ');
  std::size_t first = characters.find_first_not_of(U' ');
  if (first == characters.npos) return "";
  characters = characters.substr(first, characters.find_last_not_of(U' ') + 1 - first);
  constexpr std::size_t kLongest = 128;  // in bytes; names from social networks can be longer
  characters.resize(std::min(characters.size(), kLongest));
  while (platform::utf8(characters).size() > kLongest) characters.pop_back();
  return platform::utf8(characters);
}

// Returns the nickname for players who haven't chosen one. Names that the game makes for devices and for users of
// social networks aren't fit to be shown, so these players are called "Dr." with a random number.
std::string defaultNickname(const std::string& name) {
  constexpr int kNumbers = 10000000;
  return !isValidName(name) ? "Dr." + std::to_string(base::Random::views().below(kNumbers)) : name;
}

}  // namespace

Accounts::Accounts(Database& data, const std::filesystem::path& residents, Networks networks, int inviteAwardDays)
    : data_(data), networks_(std::move(networks)), inviteAwardDays_(inviteAwardDays) {
  std::ifstream file(residents);
  std::istringstream names(platform::editedText(std::string(std::istreambuf_iterator<char>(file), {})));
  for (std::string name; std::getline(names, name);) residents_.push_back(name);
}

// --- registration and login ---

void Accounts::registerAccount(const Call& call, const Finish& finish) {
  if (!isValidName(call.text("username"))) throw kBadName;
  if (Value known = data_.row("select id, password from account where name = ?", {call.text("username")})) {
    // Even with the right password, this may be another player, who has chosen the same name and password.
    if (!call.device.empty() && !isKnownDevice(known.at(0).integer(), call.device)) throw kTaken;
    // The account was probably created on this device, and the player tries again because the reply was lost.
    return checkPassword(call, known, kTaken, finish);
  }
  if (lowerCase(call.text("username")) == "all") throw kTaken;  // the operator addresses letters to "all" players
  create(call, finish);
}

void Accounts::autologin(const Call& call, const Finish& finish) {
  if (loginByNetwork(call, finish)) return;
  if (Value known = data_.row("select id, password from account where name = ?", {call.text("username")}))
    return checkPassword(call, known, kWrongPassword, finish);
  if (!isDeviceName(call.text("username")))
    throw kNetworkFailed;  // the service has no settings for this social network
  create(call, finish);
}

void Accounts::login(const Call& call, const Finish& finish) {
  if (loginByNetwork(call, finish)) return;
  Value known = data_.row("select id, password from account where name = ?", {call.text("username")});
  if (!known) throw kWrongPassword;
  checkPassword(call, known, kWrongPassword, finish);
}

// Checks the password, and begins a session if it is right. The number of wrong passwords is limited, but nobody can
// lock a player out by guessing: each device on which the account was used has a limit of its own. That limit also
// depends on the address, since a copy of the device's data may be trying an old password elsewhere. The keys of the
// account's limits contain its password hash, so a new password starts with new limits.
void Accounts::checkPassword(const Call& call, const Value& account, const Refusal& wrong, const Finish& finish) {
  std::string expected = account.at(1).text();
  if (expected.empty()) throw kNetworkFailed;  // the service has no settings for this social network any more
  bool isKnown = isKnownDevice(account.at(0).integer(), call.device);
  std::string ownKey = expected + (isKnown ? " on " + call.device : "") + " from " + call.from;
  std::vector<std::string> sharedKeys;
  if (!isKnown) sharedKeys.push_back(expected);
  if (!isKnown && !call.from.empty()) sharedKeys.push_back("from " + call.from);
  auto hasLeft = [this](const std::string& key) { return allGuesses_.has(key); };
  if (!guesses_.has(ownKey) || !std::ranges::all_of(sharedKeys, hasLeft)) throw kTooManyWrong;
  guesses_.take(ownKey);
  for (const std::string& key : sharedKeys) allGuesses_.take(key);
  auto compare = [=, this, id = account.at(0).integer()](const std::string& found) {
    finish([&] {
      if (found != expected) throw wrong;
      guesses_.reset(ownKey);
      for (const std::string& key : sharedKeys) allGuesses_.giveBack(key);
      return beginSession(call, id);
    });
  };
  passwordHasher_.add(call.from, call.text("password"), expected, compare);
}

bool Accounts::isKnownDevice(std::int64_t account, const std::string& device) {
  return !device.empty() && data_.row("select 1 from own_device where account = ? and name = ?", {account, device});
}

void Accounts::eachMinute() {
  for (auto* limit : {&guesses_, &allGuesses_, &newAccounts_}) limit->removeFull();
}

// Handles logins of users of a social network, and returns false for other account names. The password is an access
// token, with which the service asks the network who the user is. The token isn't saved.
bool Accounts::loginByNetwork(const Call& call, const Finish& finish) {
  std::string name = lowerCase(call.text("username"));
  auto found = std::ranges::find_if(networks_, [&](auto& one) { return name.ends_with(one.first); });
  if (found == networks_.end()) return false;
  // Limit wrong tokens, since the network limits how many requests it answers.
  const std::string asker = "network from " + call.from;
  if (!allGuesses_.has(asker)) throw kTooManyWrong;
  if (!call.from.empty()) allGuesses_.take(asker);
  const Network& network = found->second;
  std::size_t separator = network.userAddress.find('#');
  std::string idPath = separator == network.userAddress.npos ? "id" : network.userAddress.substr(separator + 1);
  auto logInAs = [=, this, ending = found->first](const Value& person) {
    finish([&] {
      if (!person) throw kNetworkFailed;
      std::string id = online::find(person, idPath).text();
      if (id.empty() || lowerCase(id) + ending != name) throw kWrongPassword;
      allGuesses_.giveBack(asker);
      Value known = data_.row("select id from account where name = ?", {name});
      return known ? beginSession(call, known.at(0).integer()) : addAccount(call, "");
    });
  };
  const std::string& token = call.text("password");
  if (network.application.empty()) {
    checkToken(token, network.userAddress, logInAs);
    return true;
  }
  checkToken(token, network.applicationAddress, [=, this](const Value& tokenInfo) {
    bool isOurs = tokenInfo[tokenInfo.has("aud") ? "aud" : "id"].text() == network.application;
    if (isOurs) return checkToken(token, network.userAddress, logInAs);
    finish([&]() -> Value { throw tokenInfo ? kWrongPassword : kNetworkFailed; });
  });
  return true;
}

void Accounts::checkToken(
    const std::string& token, const std::string& address, std::function<void(const Value& reply)> callback) {
  constexpr double kTimeout = 10000;
  auto handleResponse = [callback = std::move(callback)](const platform::Response& response) {
    auto reply = response.good ? platform::parseJson(base::asText(response.body)) : std::nullopt;
    callback(reply && reply->isRecord() ? *reply : Value());
  };
  std::string page = address.substr(0, address.find('#'));
  platform::Request::start(
      scope_, page, handleResponse, {.fields = {{"access_token", token}}, .idleTimeout = kTimeout});
}

// Returns the account that has the invite code, or 0 if the player hasn't entered any. Wrong codes are refused: they
// can't be corrected once the player has started to play, and both friends would miss their awards.
std::int64_t Accounts::checkInviteCode(const Call& call) {
  std::string code = lowerCase(call.text("invite_code"));
  if (code.empty()) return 0;
  Value inviter = data_.row("select id from account where invite_code = ?", {code});
  if (!inviter) throw kBadInviteCode;
  return inviter.at(0).integer();
}

// Notes who has invited the player. Usually this happens at the registration. But if the reply to that was lost, the
// player may enter a code before trying again, when the account already exists. So this is also possible later, as long
// as the account has no saved records. The inviter must have the older account. Otherwise, two new players could invite
// each other, and both would get both awards.
void Accounts::useInviteCode(const Call& call, std::int64_t account) {
  Value isNew = data_.row(
      "select 1 from account where id = ?1 and invited_by = 0 and not exists (select 1 from record where account = ?1)",
      {account});
  if (!isNew) return;
  data_.run("update account set invited_by = ?1 where id = ?2 and id > ?1", {checkInviteCode(call), account});
}

void Accounts::create(const Call& call, const Finish& finish) {
  constexpr std::size_t kShortest = 3, kLongest = 128;
  std::size_t length = call.text("password").size();
  if (length < kShortest || length > kLongest) throw kBadPassword;
  checkInviteCode(call);  // now, so that a mistyped code doesn't count for the limit below
  if (!newAccounts_.has(call.from)) throw kTooManyNew;
  if (!call.from.empty()) newAccounts_.take(call.from);
  passwordHasher_.add(call.from + " new", call.text("password"), "", [=, this](const std::string& digest) {
    finish([&] {
      if (digest.empty()) throw std::runtime_error("the password can't be hashed");
      return addAccount(call, digest);
    });
  });
}

Value Accounts::addAccount(const Call& call, const std::string& digest) {
  const std::string &name = call.text("username"), nickname = cleanedNickname(call.text("nickname"));
  data_.run(
      "insert or ignore into account (name, password, nickname, email, invite_code, invited_by, made, days)"
      " values (?, ?, ?, ?, ?, 0, ?, 0)",
      {name, digest, nickname.empty() ? defaultNickname(name) : nickname, call.text("email"),
       online::randomId().substr(0, 12), getCurLocalTimeSecond()});
  if (!data_.changedRows()) throw kTaken;  // another player took the name while the password was being hashed
  return beginSession(call, data_.lastRowId());
}

void Accounts::rememberDevice(std::int64_t account, const std::string& device, std::int64_t login) {
  constexpr int kLogins = 100;  // after so many logins on other devices, a device is forgotten
  data_.run("insert or replace into own_device values (?, ?, ?)", {account, device, login});
  data_.run("delete from own_device where account = ? and last <= ?", {account, login - kLogins});
}

// Begins a session. Some fields of the reply show the device whether its pending changes are outdated, see
// `online::PendingUploads`: "login_words" has the account's last two revisions. "login_since" is the number of the
// first login after the newest revision was made, and "login_upload" is the number of the last upload of progress
// before that login.
Value Accounts::beginSession(const Call& call, std::int64_t account) {
  useInviteCode(call, account);
  base::log("account {} has logged in from {}", account, addressText(call.from));
  onSessionEnd(account);
  std::string token = online::randomId();
  data_.run("update account set token = ?, sign_ins = sign_ins + 1 where id = ?", {tokenHash(token), account});
  // Uploads are numbered, so that late ones don't replace newer data. Forget the numbers of earlier sessions, since a
  // game that was restarted, or that runs on another device, begins with 1 again.
  data_.run("update record set place = 0 where account = ?", {account});
  std::int64_t total = data_.row("select sign_ins from account where id = ?", {account}).at(0).integer();
  if (!call.device.empty()) rememberDevice(account, call.device, total);
  Value revisions = data_.row("select older, newer, since, upload from word where account = ?", {account});
  Value session = Value::record(
      {{"login_token", token},
       {"login_words", Value::list({revisions.at(0).text(), revisions.at(1).text()})},
       {"login_time", getCurLocalTimeSecond()},
       {"login_total", total},
       {"login_since", revisions.at(2).integer()},
       {"login_upload", revisions.at(3).integer()}});
  return Value::record({{"account_info", accountInfo(account)}, {"game_info", session}});
}

bool Accounts::isLoggedIn(std::int64_t account, const std::string& token) {
  Value found = data_.row("select token from account where id = ?", {account});
  return !token.empty() && found.at(0).text() == tokenHash(token);
}

Value Accounts::logout(const Call& call) {
  base::log("account {} has logged out from {}", call.account, addressText(call.from));
  data_.run("update account set token = '' where id = ?", {call.account});
  onSessionEnd(call.account);
  return {};
}

// --- account data ---

Value Accounts::accountInfo(std::int64_t account) {
  Value row = data_.row("select name, nickname, invite_code from account where id = ?", {account});
  return Value::record({{"id", account}, {"username", row.at(0)}, {"nickname", row.at(1)}, {"invite_code", row.at(2)}});
}

Value Accounts::info(const Call& call) { return Value::record({{"account_info", accountInfo(call.account)}}); }

Value Accounts::saveInfo(const Call& call) {
  if (call.has("email")) data_.run("update account set email = ? where id = ?", {call.text("email"), call.account});
  if (call.has("nickname")) {
    std::string nickname = cleanedNickname(call.text("nickname"));
    if (nickname.empty()) throw kBadNickname;
    data_.run("update account set nickname = ? where id = ?", {nickname, call.account});
  }
  return info(call);
}

// Returns the nickname of the next account after `id`, or of the first account if there is none. Skips `asker`.
Value Accounts::nicknameAfter(std::int64_t id, std::int64_t asker) {
  for (std::int64_t from : {id, std::int64_t(0)}) {
    Value next = data_.row("select nickname from account where id > ? and id != ? order by id limit 1", {from, asker});
    if (next) return next.at(0);
  }
  return {};
}

Value Accounts::randomNickname(const Call& call) {
  std::int64_t newest = data_.row("select max(id) from account").at(0).integer();
  std::size_t chosen = std::size_t(base::Random::main().next() * double(newest + std::int64_t(residents_.size())));
  Value nickname;
  if (chosen < residents_.size())
    nickname = residents_[chosen];
  else
    nickname = nicknameAfter(std::int64_t(chosen - residents_.size()), call.account);
  if (!nickname) throw kNotUnderstood;
  return Value::record({{"account_info", Value::record({{"nickname", nickname}})}});
}

// --- invitations ---

Value Accounts::inviteAwards(const Call& call) {
  Value own = data_.row("select id from account where id = ? and invited_by > 0 and not welcomed", {call.account});
  Value friends = data_.rows(
      "select id, name, nickname, made from account where invited_by = ? and invited_by > 0 and not thanked and days "
      ">= ?"
      " order by id limit 100",
      {call.account, inviteAwardDays_});
  return Value::record({{"regist_awards", own.at(0).integer()}, {"invite_awards", friends}});
}

// Notes that the game has given these awards to the player, so that they aren't offered again. If the request is
// repeated, the reply is the same.
Value Accounts::gainInviteAwards(const Call& call) {
  Value gained = Value::list();
  for (std::int64_t id : call.numbers("awards_ids")) {
    data_.run(
        id == call.account ? "update account set welcomed = 1 where id = ? and invited_by > 0"
                           : "update account set thanked = 1 where id = ? and invited_by = ?",
        id == call.account ? Database::Values{id} : Database::Values{id, call.account});
    if (data_.changedRows()) gained.push(id);
  }
  Value reply = inviteAwards(call);
  reply.set("success_list", gained);
  return reply;
}

}  // namespace service
