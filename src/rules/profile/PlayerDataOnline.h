#pragma once
// What the profile needs of a signed-in account. The online subsystem hands one in; until then nobody is signed in.
#include <functional>
#include <map>
#include <string>

#include "base/Value.h"
#include "engine/core/Event.h"

namespace profile {

// The account's connection to the game service.
inline constexpr core::Event<> kConnected{"NTF_PLAYER_IO_CONNECTED"}, kDisconnected{"NTF_PLAYER_IO_DISCONNECTED"};

class PlayerDataOnline : public base::Object {
 public:
  virtual std::string accountName() const = 0;
  virtual std::string userID() const = 0;
  virtual std::string nickName() const = 0;
  virtual std::string inviteCode() const { return ""; }
  virtual int socialPlatform() const = 0;
  int curDifficultyMode() const;  // -1: not chosen yet

  // The account's records, by the keys of `Player`, as `PlayerInitData::records` lists them.
  virtual base::Value record(int key) const = 0;
  // Takes the record as the account's, and uploads it when it differs from what the service has.
  virtual void save(int key, const base::Value& record) = 0;
  // Uploads all of these or none, and answers once. What the service has taken is the account's from then on.
  virtual void saveBatch(const std::map<int, base::Value>& records, std::function<void(bool taken)> answer) = 0;
  virtual void uploadScores(int board, int first, int second) = 0;
  // The service has something that the player has changed here since he signed in. So whatever waits on his other
  // devices is void, and can't take back what the service has.
  virtual bool isAhead() const { return true; }
};

}  // namespace profile
