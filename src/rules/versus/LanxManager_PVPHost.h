#pragma once
// The host's lane decides. This tells the room who stands on it, and who has fallen since it told last.
#include <map>

#include "rules/lane/LanxManager.h"
#include "rules/versus/Records.h"

namespace versus {

class LanxManager_PVPHost {
 public:
  explicit LanxManager_PVPHost(lane::LanxManager& lane) : lane_(lane) {}

  base::Value snapshot();
  void born(const lane::ModelLanx& unit);  // a soldier whom the guest has, too: he may fall before the next snapshot

 private:
  base::Value tell(lane::Side side);

  lane::LanxManager& lane_;
  std::map<int, UnitRecord> known_[2];  // the units of each side that the guest knows of, by id
};

}  // namespace versus
