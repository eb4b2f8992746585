#pragma once
// Speaks with this network through the device's extension. Of each kind of request only one can wait for its answer: a
// second one takes the place of the first, which is told so. Events don't say which request they answer; their subject
// tells the kind.
#include <array>

#include "game/social/FacebookExtension.h"
#include "game/social/ISns.h"

namespace social {

class Facebook : public ISns {
 public:
  static constexpr int ERROR_CODE_CALLBACK_INTERRUPTED = -100000, kNobody = -2;
  explicit Facebook(base::Ref<FacebookExtension> device) : device_(std::move(device)) {}
  ~Facebook() override { Facebook::clear(); }
  void onCreate() override;
  void clear() override;

  void login(Told told) override;
  bool remembers() const override { return device_ && device_->remembers(); }
  bool isLoggedIn() const override { return device_ && device_->isLoggedIn(); }
  std::string getAccessToken() const override { return device_ ? device_->accessToken() : ""; }
  void logout(Told told) override;
  void getProfile(Told told) override;
  void getFriends(Told told) override;  // those who play the game

  void requestNewPermissions(bool publish, const std::string& permissions, Told told);  // not called by the game today
  void showFeedDialog(const FacebookExtension::Feed& feed, Told told);
  void showRequestDialog(const FacebookExtension::Requests& requests, Told told);
  void getAppRequests(Told told);  // `kNobody`: the player's id isn't known
  void deleteAppRequest(const std::string& request, Told told);
  void postPhoto(const std::string& message, const platform::Picture& picture, Told told);

  // Not called by the game today.
  void requestGraphPath(
      const std::string& path, const std::string& method, const base::Value& parameters, const std::string& permissions,
      Told told);
  void postScore(int score, Told told);
  void deleteScore(Told told) { requestGraphPath("/me/scores", "DELETE", {}, "publish_actions", std::move(told)); }
  void getScore(Told told);

 private:
  enum Slot {
    Login,
    Logout,
    ReadPermissions,
    PublishPermissions,
    UserId,
    Profile,
    FeedDialog,
    RequestDialog,
    Photo,
    Graph,
    kSlots
  };
  using Event = FacebookExtension::Event;
  bool hold(Slot slot, Told told);  // false: the device has no extension
  void heard(const Event& event);
  static std::vector<Slot> slotsOf(const Event& event);
  void askMe();

  base::Ref<FacebookExtension> device_;
  std::array<Told, kSlots> held_;
  base::Value profile_;
};

}  // namespace social
