#pragma once
// Friends' requests as letters of the game's own service, from account to account. A network whose players have such
// accounts derives from it, and adds its sign-in and whom to ask.
#include "game/social/Friends.h"

namespace social {

// What a request is about stands behind its words, shortened, so that any message that carries text can carry it:
// "A gift for you! gift://eyJ0eXBlIjoxfQ=="
struct GiftText {
  std::string words, data;
  using Codec = std::string (*)(std::string_view);
  static std::string write(const GiftText& gift, Codec encode);
  static GiftText read(const std::string& message, Codec decode);  // without data: the message isn't a request
};
enum GiftType { Ask, Gift };
std::string giftData(GiftType type);  // {"type":0}

class FriendLetters : public IAppRequestHelper {
 public:
  explicit FriendLetters(int network) : network_(network) {}
  void getFriendsAppRequests(
      std::function<void(bool good, const FriendsRequests& requests)> answer, bool waits = true) override;
  void deleteFriendsAppRequests(const std::string& request, std::function<void(bool deleted)> answer) override;
  void meetFriendsGiftRequest(const FriendsRequests& asks, Done answered) override;

 protected:
  static bool hasAccount();  // whether the player can write and be written to
  // Writes to accounts, by their names. The answer is how many letters have arrived.
  virtual void send(
      GiftType type, const std::string& words, const std::vector<std::string>& accounts,
      std::function<void(int sent)> answer);

 private:
  const int network_;
};

}  // namespace social
