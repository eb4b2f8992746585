#include "game/social/FriendLetters.h"

#include "base/Join.h"
#include "engine/config/Config.h"
#include "engine/core/Base64.h"
#include "engine/core/LZW.h"
#include "engine/forms/LoadingAction.h"
#include "engine/forms/Toast.h"
#include "engine/texts/Text.h"
#include "platform/data/Json.h"
#include "rules/online/Client.h"
#include "rules/profile/Player.h"
#include "rules/profile/Ui.h"

namespace social {

using base::Value;
using online::Client;
using texts::Text;

namespace {

constexpr std::string_view kDataMark = " gift://";

bool isGood(int code) { return code == Client::REQUEST_RESULT_SUCCESS; }

// Reads a gift or a gift request. Returns nothing if the letter is neither. The service has filled in the sender's
// account, so it can't be faked. The photo stays empty: a sender could choose an address that records the player's IP
// address.
std::optional<FriendsRequestInfo> read(const Value& letter) {
  auto message = platform::parseJson(letter.at(2).text());
  if (!message) return std::nullopt;
  GiftText gift = GiftText::read((*message)["data"].text(), core::Base64::decode);
  std::string account = (*message)["from_account_name"].text();
  if (gift.data.empty() || account.empty()) return std::nullopt;
  return FriendsRequestInfo{letter.at(0).text(), gift.data, {account, (*message)["from_nick_name"].text(), ""}};
}

}  // namespace

std::string giftData(GiftType type) { return *platform::writeJson(Value::record({{"type", int(type)}})); }

std::string GiftText::write(const GiftText& gift, Codec encode) {
  return gift.words + std::string(kDataMark) + encode(core::LZW::compress(gift.data));
}

GiftText GiftText::read(const std::string& message, Codec decode) {
  constexpr std::size_t kMaxDataSize = 64;  // in bytes; a longer text could become huge when it is decompressed
  std::size_t mark = message.find(kDataMark);
  if (mark == message.npos || message.size() - mark > kMaxDataSize) return {message, ""};
  return {message.substr(0, mark), core::LZW::decompress(decode(message.substr(mark + kDataMark.size()))).value_or("")};
}

void FriendLetters::logUsage(UsageKind kind) const { profile::logUsage(profile::Usage::Networks, kind, network_); }

bool FriendLetters::hasAccount() { return !profile::Player::isGuest() && Client::getInstance().isLogin(); }

std::string FriendLetters::letterText(const std::string& words) const {
  const std::string page = pageInLetters();
  return config::Config::APP_NAME + ": " + words + (page.empty() ? "" : " " + page);
}

void FriendLetters::getFriendsAppRequests(
    std::function<void(bool good, const FriendsRequests& requests)> callback, bool waits) {
  constexpr int kMaxLetters = 100;
  if (!isLoggedIn() || !hasAccount()) return callback(isLoggedIn(), {});  // guests get no letters
  auto wait = waits ? forms::LoadingAction::start(0) : forms::LoadingAction();
  auto handleLetters = [=](int code, const Value& reply) {
    FriendsRequests requests;
    for (const Value& letter : reply["messages_list"].items()) {
      if (auto request = read(letter))
        requests.push_back(std::move(*request));
      else  // Delete other letters: a hundred of them would hide all newer letters.
        Client::getInstance().deleteMessage(std::uint32_t(letter.at(0).integer()), {});
    }
    wait.end();
    callback(isGood(code), requests);
  };
  Client::getInstance().receiveMessage(Client::PROGRAM, 0, kMaxLetters, {base::Scope::program(), handleLetters});
}

void FriendLetters::deleteFriendsAppRequests(const std::string& request, std::function<void(bool deleted)> callback) {
  if (!isLoggedIn()) return callback(false);
  Client::getInstance().deleteMessage(
      std::uint32_t(Value(request).integer()),
      {base::Scope::program(), [=](int code, const Value&) { callback(isGood(code)); }});
}

void FriendLetters::send(
    GiftType type, const std::string& words, const std::vector<std::string>& accounts,
    std::function<void(int sent)> callback) {
  std::string text = GiftText::write({words, giftData(type)}, core::Base64::encode);
  std::string letter = *platform::writeJson(Value::record({{"data", text}}));
  auto sent = std::make_shared<int>(0);
  base::Join join(base::Scope::program(), "gift letters", [=] { callback(*sent); });
  for (const std::string& account : accounts)
    Client::getInstance().sendMessage(
        0, account, Client::PROGRAM, letter,
        {base::Scope::program(), [sent, end = join.part(account)](int code, const Value&) {
           *sent += isGood(code);
           end(isGood(code));
         }});
  join.go();
}

void FriendLetters::meetFriendsGiftRequest(const FriendsRequests& requests, Done done) {
  auto sent = std::make_shared<int>(0);
  base::Join join(base::Scope::program(), "gifts for friends", [=, self = base::Ref<FriendLetters>(this)] {
    forms::toast(*sent ? Text::TEXT_REPLY_FRIENDS_REQUST_SUCCESS : Text::TEXT_REPLY_FRIENDS_REQUST_FAILED);
    if (*sent) self->logUsage(kGiven);
    done();
  });
  for (const FriendsRequestInfo& request : requests)
    send(
        Gift, letterText(Text::TEXT_REPLY_FOR_GIFT_DESCIPTION), {request.from.id},
        [=, self = base::Ref<FriendLetters>(this), end = join.part(request.id)](int delivered) {
          *sent += delivered;
          if (!delivered) return end(false);  // the request stays, so that the player can answer it again
          self->deleteFriendsAppRequests(request.id, end);
        });
  join.go();
}

}  // namespace social
