#pragma once
// Creates the snapshots of the host's lane, by which the guest's lane is corrected. A snapshot has the bases and all
// units on the ground, and the units that have died since the snapshot before.
#include <map>

#include "rules/lane/LanxManager.h"
#include "rules/versus/Records.h"

namespace versus {

class LanxManager_PVPHost {
 public:
  explicit LanxManager_PVPHost(lane::LanxManager& lane) : lane_(lane) {}

  base::Value snapshot();
  // Call it for each soldier that the guest's lane gets as well. Otherwise a soldier that dies before the next snapshot
  // would stay alive there.
  void registerUnit(const lane::ModelLanx& unit);

 private:
  base::Value snapshotOf(lane::Side side);

  lane::LanxManager& lane_;
  std::map<int, UnitRecord> knownUnits_[2];  // for each side, the units that the guest knows, by ID
};

}  // namespace versus
