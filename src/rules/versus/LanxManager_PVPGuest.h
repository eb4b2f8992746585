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
  static constexpr int DIFF_TOLERANCE_COUNT = 3;  // snapshots in which somebody may be on one lane alone

  explicit LanxManager_PVPGuest(lane::LanxManager& lane) : lane_(lane) {}

  // What the room tells of one player, all dead first. It is some ms old: who walks has gone on since.
  void bury(const base::Value& player, lane::Side side);
  void correct(const base::Value& player, lane::Side side, int age);
  bool isBuried(int index) const { return buried_.contains(index); }

 private:
  lane::ModelLanx* find(int index, lane::Side side) const;
  void correct(lane::ModelLanx& unit, const UnitRecord& told, int age);
  void add(const UnitRecord& told, lane::Side side);
  void removeSurplus(const std::vector<UnitRecord>& told, lane::Side side);

  lane::LanxManager& lane_;
  std::map<int, int> hostHaveGuestNoDict_, hostNoGuestHaveDict_;  // in how many snapshots, by id
  std::set<int> buried_;                                          // also who has not come here yet
};

}  // namespace versus
