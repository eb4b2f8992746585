#pragma once
// What the profile needs of a signed-in account. The online subsystem hands one in; until then nobody is signed in.
#include <string>

#include "base/Value.h"
#include "engine/core/Event.h"

namespace profile {

// The account's connection to the game service.
inline constexpr core::Event kConnected{"NTF_PLAYER_IO_CONNECTED"}, kDisconnected{"NTF_PLAYER_IO_DISCONNECTED"};

class PlayerDataOnline : public base::Object {
 public:
  virtual std::string accountName() const = 0;
  virtual std::string userID() const = 0;
  virtual std::string nickName() const = 0;
  virtual int socialPlatform() const = 0;
  virtual int curDifficultyMode() const = 0;  // -1: not chosen yet

  virtual base::Value record(int key) const = 0;  // a copy of its own
  // Takes the value as the account's; uploads it when it changed, unless the service has it already.
  virtual void save(int key, const base::Value& record, bool upload) = 0;
  virtual void uploadScores(int board, int first, int second) = 0;
};

}  // namespace profile
