#pragma once
// Sends gift requests and gifts as letters between accounts of the game service. `SnsManager` adds the login and the
// list of friends. Networks that have requests of their own override these functions.
#include "game/social/Friends.h"

namespace social {

// A gift, or a request for one, as plain text that any kind of message can carry. Its data is compressed, encoded and
// appended:
//
//   A gift for you! gift://eyJ0eXBlIjoxfQ==
struct GiftText {
  std::string words, data;
  using Codec = std::string (*)(std::string_view);
  static std::string write(const GiftText& gift, Codec encode);
  static GiftText read(const std::string& message, Codec decode);  // `data` is "" if it is an ordinary message
};
enum GiftType { Ask, Gift };
std::string giftData(GiftType type);  // as JSON, {"type":0}

class FriendLetters : public IAppRequestHelper {
 public:
  explicit FriendLetters(Network network) : network_(network) {}
  void getFriendsAppRequests(
      std::function<void(bool good, const FriendsRequests& requests)> callback, bool waits = true) override;
  void deleteFriendsAppRequests(const std::string& request, std::function<void(bool deleted)> callback) override;
  void meetFriendsGiftRequest(const FriendsRequests& requests, Done done) override;

 protected:
  static bool hasAccount();  // whether the player has an account that can send and receive letters
  // Puts the game's name before these words, and the address of its page behind them, since friends may read them
  // outside the game.
  std::string letterText(const std::string& words) const;
  virtual std::string pageInLetters() const { return ""; }
  // Sends a letter to each of `accounts`, which are account names, or user ids on Twitter. `sent`: how many were
  // delivered.
  virtual void send(
      GiftType type, const std::string& words, const std::vector<std::string>& accounts,
      std::function<void(int sent)> callback);
  enum UsageKind { kInvited = 1, kAsked = 2, kGiven = 3 };
  void logUsage(UsageKind kind) const;

  const Network network_;
};

}  // namespace social
