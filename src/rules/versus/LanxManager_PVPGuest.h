#pragma once
// Keeps the guest's lane in line with the host's. The guest's device simulates the battle as well, and this class
// corrects it with each snapshot of the host's lane. Both players see their own side on the right, so positions are
// mirrored.
#include <map>
#include <set>

#include "rules/lane/LanxManager.h"
#include "rules/versus/Records.h"

namespace versus {

class LanxManager_PVPGuest {
 public:
  // How many snapshots in a row a unit can be on only one of the two lanes before it is added or removed here.
  static constexpr int DIFF_TOLERANCE_COUNT = 3;

  explicit LanxManager_PVPGuest(lane::LanxManager& lane) : lane_(lane) {}

  // These two functions apply a snapshot to the units of one player. Call `killDeadUnits` for both players before
  // `correct`.
  void killDeadUnits(const base::Value& player, lane::Side side);
  void correct(const base::Value& player, lane::Side side);
  bool isKnownDead(int index) const { return deadIds_.contains(index); }

 private:
  lane::ModelLanx* find(int index, lane::Side side) const;
  void correct(lane::ModelLanx& unit, const UnitRecord& reported);
  void add(const UnitRecord& reported, lane::Side side);
  void removeSurplus(const std::vector<UnitRecord>& reported, lane::Side side);

  lane::LanxManager& lane_;
  // For each unit that is on only one of the two lanes, by ID: for how many snapshots in a row this has been so.
  std::map<int, int> onlyOnHost_, onlyOnGuest_;
  // IDs of the dead units, including those that haven't entered this lane yet.
  std::set<int> deadIds_;
};

}  // namespace versus
