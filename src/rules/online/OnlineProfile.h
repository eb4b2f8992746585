#pragma once
// The profile of the account that is logged in. The game service has the profile's records, and this class keeps a copy
// of them, as texts. Each change is saved on this device and uploaded within a second. While the game is offline, the
// player can go on playing, and changes wait on the device for their upload, see `PendingUploads`.
#include <set>

#include "engine/core/Event.h"
#include "rules/online/Purchases.h"
#include "rules/online/Scores.h"
#include "rules/profile/PlayerDataOnline.h"

namespace online {

class OnlineProfile : public profile::PlayerDataOnline {
 public:
  static constexpr int SAVE_FAILED_TOLERATE_COUNTS_MAX = 60;
  // Sent if the service has refused a record too often. The argument is a message for the player.
  static constexpr core::Event<const std::string&> SYNC_SAVE_FAILED_LOGOUT{"syncsavefailedlogout"};

  // `loginReply` is the service's reply to the login. Changes are uploaded until this login session ends.
  OnlineProfile(
      base::Ref<Client> client, const base::Value& loginReply, profile::Network socialPlatform = profile::SNS_LOCAL);
  void onCreate() override;
  void clear() override;
  // Downloads all records. Call this first. It fails if a record is unreadable, if the service doesn't reply, or if
  // another device has logged in meanwhile.
  void load(std::function<void(bool isLoaded)> callback);
  // Whether progress was discarded, see `PendingUploads`.
  bool hasDiscardedProgress() const { return pending_.hasDiscardedProgress(); }
  void clearDiscardNotice() { pending_.clearDiscardNotice(); }

  std::string accountName() const override { return account_["username"].text(); }
  std::string userID() const override { return account_["id"].text(); }
  std::string nickName() const override { return account_["nickname"].text(); }
  std::string inviteCode() const override { return account_["invite_code"].text("-2147483648"); }
  profile::Network socialPlatform() const override { return socialPlatform_; }
  void setNickName(const std::string& name) { account_.set("nickname", name); }

  base::Value record(int key) const override;
  void save(int key, const base::Value& record) override;
  void saveBatch(const std::map<int, base::Value>& records, std::function<void(bool isAccepted)> callback) override;
  void uploadScores(int ranking, int first, int second) override;
  bool hasUploadedProgress() const override { return hasUploadedProgress_; }

  // Whether there are changes that the service hasn't confirmed yet. Records that it has refused don't count.
  bool hasPendingChanges() const;
  // Uploads all changed records and scores now, but no purchases. Calls `done` when each of these uploads has succeeded
  // or failed.
  void saveAllChangedData(std::function<void()> done = {});

 private:
  struct Record {
    std::string text;
    // For each reason, the number of the latest change. `changeCount_` numbers the changes of all records.
    std::map<PendingUploads::Reason, int> latestChanges = {};
    int confirmedChange = 0;                // number of the latest change that the service has confirmed
    int refusals = 0;                       // how often the service has refused it since the last successful upload
    PendingUploads::Reason reason() const;  // the most important reason of the unconfirmed changes
    bool isPending() const { return reason() != PendingUploads::None; }
  };
  using Callback = Scores::Callback;

  bool isLoggedIn() const { return client_->session().number == session_; }
  bool readRecords(const base::Value& rows);
  void noteChange(int key, PendingUploads::Reason reason);
  void savePending(int key);
  std::set<int> changedRecords() const;
  void tick();
  void startNextUpload();
  void endUpload(bool startsNext);
  void uploadChanges(Callback callback);
  void uploadEach(std::set<int> keys, Callback callback, int worstCode = Client::REQUEST_RESULT_SUCCESS);
  void upload(const std::set<int>& keys, Callback callback);
  void sendUpload(
      const base::Value& records, bool hasProgress, std::function<void(int code, const base::Value& reply)> callback);
  void markConfirmed(const std::set<int>& keys, int latestChange);
  void countRefusal(int key);
  void startPurchase();
  void sendPurchase();
  void endPurchase(Purchases::State state);
  void handleLostConnection() const;
  void failPurchase(const std::function<void(bool)>& callback) const;

  base::Ref<Client> client_;
  int session_;
  base::Value account_;
  bool hasUploadedProgress_ = false;
  profile::Network socialPlatform_;
  PendingUploads pending_;
  ConnectionMonitor connection_{[this] { handleLostConnection(); }};
  Scores scores_;
  std::map<int, Record> records_;
  int changeCount_ = 0;         // number of changes so far, to all records
  bool areChangesDue_ = false;  // whether changed records may be uploaded; set once per second
  Purchases purchases_;
  bool isUploading_ = false;
  int minimizedTicks_ = 0;  // number of calls of `tick` while the game was offline and in the background
  platform::RepeatingTimer timer_{1000};
  base::Scope scope_;
};

}  // namespace online
