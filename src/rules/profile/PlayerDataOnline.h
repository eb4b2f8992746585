#pragma once
// The interface by which the profile uses the account that is logged in. `online::OnlineProfile` implements it. After
// the login, the account is in `Player::onlineUserData`.
#include <functional>
#include <map>
#include <string>

#include "base/Value.h"
#include "engine/core/Event.h"
#include "rules/profile/Networks.h"

namespace profile {

// Sent after an account has logged in or out.
inline constexpr core::Event<> kConnected{"NTF_PLAYER_IO_CONNECTED"}, kDisconnected{"NTF_PLAYER_IO_DISCONNECTED"};

class PlayerDataOnline : public base::Object {
 public:
  virtual std::string accountName() const = 0;
  virtual std::string userID() const = 0;
  virtual std::string nickName() const = 0;
  virtual std::string inviteCode() const { return ""; }
  virtual Network socialPlatform() const = 0;
  int curDifficultyMode() const;  // -1: not chosen yet

  // Returns one of the account's records. `PlayerInitData::records` lists the keys that exist.
  virtual base::Value record(int key) const = 0;
  // Replaces one of the account's records, and uploads it if it has changed.
  virtual void save(int key, const base::Value& record) = 0;
  // Uploads several records, which the service accepts or refuses together, and then calls `answer` once. If it accepts
  // them, they replace the account's records.
  virtual void saveBatch(const std::map<int, base::Value>& records, std::function<void(bool taken)> answer) = 0;
  virtual void uploadScores(int ranking, int first, int second) = 0;
  // Whether the service has received anything that the player has won or spent here since the login. If so, changes
  // that wait for their upload on other devices will be discarded, and can't undo what was uploaded from here.
  virtual bool hasUploadedProgress() const { return true; }
  // Call this when the account logs out. Purchases that still wait for an answer fail.
  virtual void clear() {}
};

}  // namespace profile
