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
                  kTaken = refusal("NAME_TAKEN"), kWrong = refusal("WRONG_PASSWORD"),
                  kTooManyNew = refusal("TOO_MANY_ACCOUNTS"), kTooManyWrong = refusal("TOO_MANY_GUESSES"),
                  kSilent = refusal("NETWORK_SILENT");

constexpr std::string_view kDevice = "_device";

bool isPlain(std::string_view name) {
  return std::ranges::all_of(name, [](unsigned char c) { return c < 0x80 && std::isalnum(c); });
}
bool isOwnName(std::string_view name) { return name.size() >= 3 && name.size() <= 12 && isPlain(name); }
bool isDeviceName(std::string_view name) {
  return name.ends_with(kDevice) && isPlain(name.substr(0, name.size() - kDevice.size()));
}

std::string lowered(std::string name) {
  std::ranges::transform(name, name.begin(), [](unsigned char c) { return std::tolower(c); });
  return name;
}

// Characters that nobody sees, and others that are only a gap.
constexpr std::pair<char32_t, char32_t> kHidden[] = {
    {0, 0x1F},        {0x7F, 0x9F},     {0xAD, 0xAD},     {0x61C, 0x61C},   {0x115F, 0x1160},
    {0x180B, 0x180F}, {0x200B, 0x200F}, {0x2028, 0x202E}, {0x2060, 0x206F}, {0x3164, 0x3164},
    {0xFE00, 0xFE0F}, {0xFEFF, 0xFEFF}, {0xFFA0, 0xFFA0}, {0xFFFD, 0xFFFD}, {0xE0000, 0xE0FFF}};
constexpr std::pair<char32_t, char32_t> kGaps[] = {{0xA0, 0xA0},     {0x2000, 0x200A}, {0x202F, 0x202F},
                                                   {0x205F, 0x205F}, {0x2800, 0x2800}, {0x3000, 0x3000}};

bool isAmong(std::span<const std::pair<char32_t, char32_t>> ranges, char32_t c) {
  return std::ranges::any_of(ranges, [c](auto& range) { return c >= range.first && c <= range.second; });
}

// The name without invisible characters, some of which would turn the text around them.
std::string visible(const std::string& name) {
  std::u32string characters = platform::codePoints(name);
  std::erase_if(characters, [](char32_t c) { return isAmong(kHidden, c); });
  std::ranges::replace_if(characters, [](char32_t c) { return isAmong(kGaps, c); }, U' ');
  std::size_t first = characters.find_first_not_of(U' ');
  if (first == characters.npos) return "";
  characters = characters.substr(first, characters.find_last_not_of(U' ') + 1 - first);
  constexpr std::size_t kLongest = 128;  // bytes; networks give longer ones
  characters.resize(std::min(characters.size(), kLongest));
  while (platform::utf8(characters).size() > kLongest) characters.pop_back();
  return platform::utf8(characters);
}

// For players who have chosen no nickname. The names of their devices and networks aren't fit to be shown.
std::string proposedNickname(const std::string& name) {
  constexpr int kNumbers = 10000000;
  return !isOwnName(name) ? "Dr." + std::to_string(base::Random::views().below(kNumbers)) : name;
}

}  // namespace

Accounts::Accounts(Database& data, const std::filesystem::path& residents, Networks networks, int friendsDays)
    : data_(data), networks_(std::move(networks)), friendsDays_(friendsDays) {
  std::ifstream file(residents);
  std::istringstream names(platform::editedText(std::string(std::istreambuf_iterator<char>(file), {})));
  for (std::string name; std::getline(names, name);) residents_.push_back(name);
}

// --- into an account ---

void Accounts::registerAccount(const Call& call, const Finish& finish) {
  if (!isOwnName(call.text("username"))) throw kBadName;
  if (Value known = data_.row("select id, password from account where name = ?", {call.text("username")})) {
    // Somebody else may have thought of the same name and password.
    if (!call.device.empty() && !isOwnDevice(known.at(0).integer(), call.device)) throw kTaken;
    // On the device that made the account this is no mistake: the answer to the first request may have been lost.
    return enter(call, known, kTaken, finish);
  }
  if (lowered(call.text("username")) == "all") throw kTaken;  // the operator's letters to "all" go to everybody
  create(call, finish);
}

void Accounts::autologin(const Call& call, const Finish& finish) {
  if (askNetwork(call, finish)) return;
  if (Value known = data_.row("select id, password from account where name = ?", {call.text("username")}))
    return enter(call, known, kWrong, finish);
  if (!isDeviceName(call.text("username"))) throw kSilent;  // its network isn't set up
  create(call, finish);
}

void Accounts::login(const Call& call, const Finish& finish) {
  if (askNetwork(call, finish)) return;
  Value known = data_.row("select id, password from account where name = ?", {call.text("username")});
  if (!known) throw kWrong;
  enter(call, known, kWrong, finish);
}

// Wrong passwords are counted, anew for each new one that the account gets. Those from a device that it has used before
// have a count of their own, so that a stranger who guesses can't lock the player out, nor a copy of the device's
// folder that goes on elsewhere with an older password.
void Accounts::enter(const Call& call, const Value& account, const Refusal& wrong, const Finish& finish) {
  std::string expected = account.at(1).text();
  if (expected.empty()) throw kSilent;  // its network is no longer set up
  bool isKnown = isOwnDevice(account.at(0).integer(), call.device);
  std::string own = expected + (isKnown ? " on " + call.device : "") + " from " + call.from;
  std::vector<std::string> shared;
  if (!isKnown) shared.push_back(expected);
  if (!isKnown && !call.from.empty()) shared.push_back("from " + call.from);
  auto hasLeft = [this](const std::string& whose) { return allGuesses_.has(whose); };
  if (!guesses_.has(own) || !std::ranges::all_of(shared, hasLeft)) throw kTooManyWrong;
  guesses_.take(own);
  for (const std::string& whose : shared) allGuesses_.take(whose);
  auto compare = [=, this, id = account.at(0).integer()](const std::string& found) {
    finish([&] {
      if (found != expected) throw wrong;
      guesses_.restore(own);
      for (const std::string& whose : shared) allGuesses_.giveBack(whose);
      return signIn(call, id);
    });
  };
  digests_.add(call.from, call.text("password"), expected, compare);
}

bool Accounts::isOwnDevice(std::int64_t account, const std::string& device) {
  return !device.empty() && data_.row("select 1 from own_device where account = ? and name = ?", {account, device});
}

void Accounts::forget() {
  for (auto* allowance : {&guesses_, &allGuesses_, &newAccounts_}) allowance->forget();
}

// For names that belong to a social network. Their password is an access token, with which the network is asked who the
// player is; it isn't kept.
bool Accounts::askNetwork(const Call& call, const Finish& finish) {
  std::string name = lowered(call.text("username"));
  auto found = std::ranges::find_if(networks_, [&](auto& one) { return name.ends_with(one.first); });
  if (found == networks_.end()) return false;
  // A stranger's made-up tokens would use up what the network answers to us.
  const std::string asker = "network from " + call.from;
  if (!allGuesses_.has(asker)) throw kTooManyWrong;
  if (!call.from.empty()) allGuesses_.take(asker);
  const Network& network = found->second;
  std::size_t mark = network.whose.find('#');
  std::string place = mark == network.whose.npos ? "id" : network.whose.substr(mark + 1);
  auto enter = [=, this, ending = found->first](const Value& person) {
    finish([&] {
      if (!person) throw kSilent;
      std::string id = online::find(person, place).text();
      if (id.empty() || lowered(id) + ending != name) throw kWrong;
      allGuesses_.giveBack(asker);
      Value known = data_.row("select id from account where name = ?", {name});
      return known ? signIn(call, known.at(0).integer()) : add(call, "");
    });
  };
  const std::string& token = call.text("password");
  if (network.program.empty()) {
    askAbout(token, network.whose, enter);
    return true;
  }
  askAbout(token, network.forWhom, [=, this](const Value& made) {
    bool isOurs = made[made.has("aud") ? "aud" : "id"].text() == network.program;
    if (isOurs) return askAbout(token, network.whose, enter);
    finish([&]() -> Value { throw made ? kWrong : kSilent; });
  });
  return true;
}

void Accounts::askAbout(
    const std::string& token, const std::string& address, std::function<void(const Value& reply)> heard) {
  constexpr double kPatience = 10000;
  ++asking_;
  auto told = [this, heard = std::move(heard)](const platform::Response& answer) {
    --asking_;
    auto reply = answer.good ? platform::parseJson(base::asText(answer.body)) : std::nullopt;
    heard(reply && reply->isRecord() ? *reply : Value());
  };
  std::string page = address.substr(0, address.find('#'));
  platform::Request::start(scope_, page, told, {.fields = {{"access_token", token}}, .idleTimeout = kPatience});
}

// The account that has the invite code; 0: the player gives none. A slip would cost both friends their gifts, and
// nobody can type the code again later.
std::int64_t Accounts::checkInviteCode(const Call& call) {
  std::string code = lowered(call.text("invite_code"));
  if (code.empty()) return 0;
  Value inviter = data_.row("select id from account where invite_code = ?", {code});
  if (!inviter) throw kBadInviteCode;
  return inviter.at(0).integer();
}

// The answer to a registration may be lost, and the player may add a code before trying again. So a code also counts
// with a later login, as long as the account has no saved record.
void Accounts::useInviteCode(const Call& call, std::int64_t account) {
  Value isNew = data_.row(
      "select 1 from account where id = ?1 and invited_by = 0 and not exists (select 1 from record where account = ?1)",
      {account});
  if (!isNew) return;
  data_.run("update account set invited_by = ?1 where id = ?2 and id != ?1", {checkInviteCode(call), account});
}

void Accounts::create(const Call& call, const Finish& finish) {
  constexpr std::size_t kShortest = 3, kLongest = 128;
  std::size_t length = call.text("password").size();
  if (length < kShortest || length > kLongest) throw kBadPassword;
  checkInviteCode(call);
  if (!newAccounts_.has(call.from)) throw kTooManyNew;
  if (!call.from.empty()) newAccounts_.take(call.from);
  digests_.add(call.from + " new", call.text("password"), "", [=, this](const std::string& digest) {
    finish([&] {
      if (digest.empty()) throw std::runtime_error("no digest of a password");
      return add(call, digest);
    });
  });
}

Value Accounts::add(const Call& call, const std::string& digest) {
  const std::string &name = call.text("username"), nickname = visible(call.text("nickname"));
  data_.run(
      "insert or ignore into account (name, password, nickname, email, invite_code, invited_by, made, days)"
      " values (?, ?, ?, ?, ?, 0, ?, 0)",
      {name, digest, nickname.empty() ? proposedNickname(name) : nickname, call.text("email"),
       online::uniqueNumber().substr(0, 12), getCurLocalTimeSecond()});
  if (!data_.changed()) throw kTaken;  // while the password was being digested
  return signIn(call, data_.newest());
}

void Accounts::rememberDevice(std::int64_t account, const std::string& device, std::int64_t signIn) {
  constexpr int kSignIns = 100;  // so long a device is known that isn't used any more
  data_.run("insert or replace into own_device values (?, ?, ?)", {account, device, signIn});
  data_.run("delete from own_device where account = ? and last <= ?", {account, signIn - kSignIns});
}

// Besides the account, the answer tells what a device needs to know whether its own unsaved records are still the
// newest. `login_words`: the words with which the last two uploads were answered. `login_since` and `login_upload`: the
// number of the first sign-in after them, and that of the last upload before it.
Value Accounts::signIn(const Call& call, std::int64_t account) {
  useInviteCode(call, account);
  base::log("account {} signs in from {}", account, placeName(call.from));
  sessionEnds(account);
  std::string token = online::uniqueNumber();
  data_.run("update account set token = ?, sign_ins = sign_ins + 1 where id = ?", {digestToken(token), account});
  // Another device may have counted fewer uploads.
  data_.run("update record set place = 0 where account = ?", {account});
  std::int64_t total = data_.row("select sign_ins from account where id = ?", {account}).at(0).integer();
  if (!call.device.empty()) rememberDevice(account, call.device, total);
  Value words = data_.row("select older, newer, since, upload from word where account = ?", {account});
  Value session = Value::record(
      {{"login_token", token},
       {"login_words", Value::list({words.at(0).text(), words.at(1).text()})},
       {"login_time", getCurLocalTimeSecond()},
       {"login_total", total},
       {"login_since", words.at(2).integer()},
       {"login_upload", words.at(3).integer()}});
  return Value::record({{"account_info", accountInfo(account)}, {"game_info", session}});
}

bool Accounts::isSignedIn(std::int64_t account, const std::string& token) {
  Value found = data_.row("select token from account where id = ?", {account});
  return !token.empty() && found.at(0).text() == digestToken(token);
}

Value Accounts::logout(const Call& call) {
  base::log("account {} signs out from {}", call.account, placeName(call.from));
  data_.run("update account set token = '' where id = ?", {call.account});
  sessionEnds(call.account);
  return {};
}

// --- what others see ---

Value Accounts::accountInfo(std::int64_t account) {
  Value row = data_.row("select name, nickname, invite_code from account where id = ?", {account});
  return Value::record({{"id", account}, {"username", row.at(0)}, {"nickname", row.at(1)}, {"invite_code", row.at(2)}});
}

Value Accounts::info(const Call& call) { return Value::record({{"account_info", accountInfo(call.account)}}); }

Value Accounts::saveInfo(const Call& call) {
  if (call.has("email")) data_.run("update account set email = ? where id = ?", {call.text("email"), call.account});
  if (call.has("nickname")) {
    std::string nickname = visible(call.text("nickname"));
    if (nickname.empty()) throw kBadNickname;
    data_.run("update account set nickname = ? where id = ?", {nickname, call.account});
  }
  return info(call);
}

// The nickname of the next account after `id`; the first one comes after the last.
Value Accounts::nicknameAfter(std::int64_t id, std::int64_t asker) {
  for (std::int64_t from : {id, std::int64_t(0)}) {
    Value next = data_.row("select nickname from account where id > ? and id != ? order by id limit 1", {from, asker});
    if (next) return next.at(0);
  }
  return {};
}

Value Accounts::somebody(const Call& call) {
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
      {call.account, friendsDays_});
  return Value::record({{"regist_awards", own.at(0).integer()}, {"invite_awards", friends}});
}

// Notes awards that the game has already given. If it is asked again for the same ones, the answer is yes again.
Value Accounts::gainInviteAwards(const Call& call) {
  Value gained = Value::list();
  for (std::int64_t id : call.numbers("awards_ids")) {
    data_.run(
        id == call.account ? "update account set welcomed = 1 where id = ? and invited_by > 0"
                           : "update account set thanked = 1 where id = ? and invited_by = ?",
        id == call.account ? Database::Values{id} : Database::Values{id, call.account});
    if (data_.changed()) gained.push(id);
  }
  Value reply = inviteAwards(call);
  reply.set("success_list", gained);
  return reply;
}

}  // namespace service
