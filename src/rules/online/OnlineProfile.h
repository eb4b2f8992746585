#pragma once
// The profile of the account that is signed in, as the game service has it: the text of each record. What the player
// changes is noted and goes up within a second; without a line it waits, and he plays on.
#include <set>

#include "engine/core/Event.h"
#include "rules/online/Purchases.h"
#include "rules/online/Scores.h"
#include "rules/profile/PlayerDataOnline.h"

namespace online {

class OnlineProfile : public profile::PlayerDataOnline {
 public:
  static constexpr int SAVE_FAILED_TOLERATE_COUNTS_MAX = 60;
  // Sent on the event bus when the service has refused one record too often. The payload is a sentence for the player.
  static constexpr core::Event<const std::string&> SYNC_SAVE_FAILED_LOGOUT{"syncsavefailedlogout"};

  // `signedIn`: the answer to signing in. The client's present session is the mirror's, and when that ends, nothing
  // goes up any more.
  OnlineProfile(base::Ref<Client> client, const base::Value& signedIn, int socialPlatform);
  void onCreate() override;
  void clear() override;
  // Fetches all records; call it before anything else. If one is missing, or another device has signed in meanwhile,
  // there is no profile to play with.
  void load(std::function<void(bool good)> answer);
  // What waited here for its upload is void, as `Waiting` tells.
  bool hasDropped() const { return waiting_.hasDropped(); }
  void dropIsTold() { waiting_.dropIsTold(); }

  std::string accountName() const override { return account_["username"].text(); }
  std::string userID() const override { return account_["id"].text(); }
  std::string nickName() const override { return account_["nickname"].text(); }
  std::string inviteCode() const override { return account_["invite_code"].text("-2147483648"); }
  int socialPlatform() const override { return socialPlatform_; }
  void setNickName(const std::string& name) { account_.set("nickname", name); }

  base::Value record(int key) const override;
  void save(int key, const base::Value& record) override;
  void saveBatch(const std::map<int, base::Value>& records, std::function<void(bool taken)> answer) override;
  void uploadScores(int board, int first, int second) override;
  bool isAhead() const override { return isAhead_; }

  // Something is not up yet that the service would take.
  bool isWaiting() const;
  // Uploads every noted change at once, and calls `done` when each upload has had an answer.
  void saveAllChangedData(std::function<void()> done = {});

 private:
  struct Record {
    std::string text;
    std::map<Waiting::Reason, int> changes = {};  // the number of the newest for each reason
    int up = 0;                                   // of the newest that the service has
    int refusals = 0;                             // since the last good upload
    Waiting::Reason reason() const;               // the weightiest of those for which it waits
    bool waits() const { return reason() != Waiting::None; }
  };
  using Callback = Scores::Callback;

  bool signedIn() const { return client_->session().number == session_; }
  bool take(const base::Value& rows);
  void note(int key, Waiting::Reason reason);
  void keep(int key);
  std::set<int> changed() const;
  void tick();
  void next();
  void rest(bool goesOn);
  void uploadChanges(Callback callback);
  void uploadEach(std::set<int> keys, Callback callback, int worst = Client::REQUEST_RESULT_SUCCESS);
  void upload(const std::set<int>& keys, Callback callback);
  void send(const base::Value& records, bool plays, std::function<void(int code, const base::Value& reply)> answer);
  void uploaded(const std::set<int>& keys, int changes);
  void refused(int key);
  void nextPurchase();
  void sendPurchase();
  void end(Purchases::Fate fate);
  void tellRefusal(const std::function<void(bool)>& answer) const;

  base::Ref<Client> client_;
  int session_;
  base::Value account_;
  bool isAhead_ = false;
  int socialPlatform_;
  Waiting waiting_;
  Silence silence_;
  Scores scores_;
  std::map<int, Record> records_;
  int changes_ = 0;             // so far, of all records
  bool areChangesDue_ = false;  // they go up once a second
  Purchases purchases_;
  bool busy_ = false;
  int skipped_ = 0;  // ticks while the game is minimised and the line away
  platform::RepeatingTimer timer_{1000};
  base::Scope scope_;
};

}  // namespace online
