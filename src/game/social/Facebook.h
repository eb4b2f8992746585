#pragma once
// The client for Facebook, which works through a `FacebookExtension`. Events of the extension only tell which kind of
// request they answer, so only one request of each kind can be pending. A second one replaces the first, whose callback
// gets `ERROR_CODE_CALLBACK_INTERRUPTED`.
#include <array>

#include "game/social/FacebookExtension.h"
#include "game/social/ISns.h"

namespace social {

class Facebook : public ISns {
 public:
  static constexpr int ERROR_CODE_CALLBACK_INTERRUPTED = -100000, kUnknownPlayer = -2;
  explicit Facebook(base::Ref<FacebookExtension> extension) : extension_(std::move(extension)) {}
  ~Facebook() override {
    if (extension_) extension_->eventHandler = nullptr;
  }
  void onCreate() override;

  void login(Callback callback) override;
  bool remembersLogin() const override { return extension_ && extension_->remembersLogin(); }
  bool isLoggedIn() const override { return extension_ && extension_->isLoggedIn(); }
  std::string getAccessToken() const override { return extension_ ? extension_->accessToken() : ""; }
  void logout(Callback callback) override;
  void getProfile(Callback callback) override;
  void getFriends(Callback callback) override;  // only friends who have the game

  void requestNewPermissions(
      bool publish, const std::string& permissions, Callback callback);  // not called by the game today
  void showFeedDialog(const FacebookExtension::Feed& feed, Callback callback);
  void showRequestDialog(const FacebookExtension::Requests& requests, Callback callback);
  void getAppRequests(Callback callback);  // fails with `kUnknownPlayer` if the player's id isn't known
  void deleteAppRequest(const std::string& request, Callback callback);

  // The functions from here on aren't called by the game today.
  void postPhoto(const std::string& message, const platform::Picture& picture, Callback callback);
  void requestGraphPath(
      const std::string& path, const std::string& method, const base::Value& parameters, const std::string& permissions,
      Callback callback);
  void postScore(int score, Callback callback);
  void deleteScore(Callback callback) {
    requestGraphPath("/me/scores", "DELETE", {}, "publish_actions", std::move(callback));
  }
  void getScore(Callback callback);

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
  // Stores the callback until the extension sends the event that answers it. If there is no extension, the callback
  // gets an error, and the function returns false.
  bool storeCallback(Slot slot, Callback callback);
  void handleEvent(const Event& event);
  static std::vector<Slot> slotsOf(const Event& event);
  void requestProfile();

  base::Ref<FacebookExtension> extension_;
  std::array<Callback, kSlots> callbacks_;
  base::Value profile_;
};

}  // namespace social
