#pragma once
// The guest's lane plays along, and is put right by what the host's last said. Both see their own side on the right, so
// places are mirrored.
#include <map>
#include <set>

#include "rules/lane/LanxManager.h"
#include "rules/versus/Records.h"

namespace versus {

class LanxManager_PVPGuest {
 public:
  // In how many snapshots a unit may stand on only one of the two lanes.
  static constexpr int DIFF_TOLERANCE_COUNT = 3;

  explicit LanxManager_PVPGuest(lane::LanxManager& lane) : lane_(lane) {}

  // These take over what the room tells of one player; the dead of both players come first. The news is `age` ms old,
  // and walking units have gone on since.
  void bury(const base::Value& player, lane::Side side);
  void correct(const base::Value& player, lane::Side side, int age);
  bool isBuried(int index) const { return buried_.contains(index); }

 private:
  lane::ModelLanx* find(int index, lane::Side side) const;
  void correct(lane::ModelLanx& unit, const UnitRecord& told, int age);
  void add(const UnitRecord& told, lane::Side side);
  void removeSurplus(const std::vector<UnitRecord>& told, lane::Side side);

  lane::LanxManager& lane_;
  // For each unit on only one lane, in how many snapshots that was so; by id.
  std::map<int, int> onlyOnHost_, onlyOnGuest_;
  // Ids of the fallen, also of those who have not come onto this lane yet.
  std::set<int> buried_;
};

}  // namespace versus
