#pragma once
// An ill patient, as seen in battle, beside the levels, and in the Fun Book.
#include "game/common/SpineFigure.h"

namespace common {

class PatientMovieSpine : public SpineFigure {
 public:
  explicit PatientMovieSpine(std::uint32_t type) : SpineFigure(resources::DataPatientMovieResource, type) {}

  void toIdle() { loop(kIdle); }
  void toFun() { once("QuWei"); }
  void toFunLoop() { loop("QuWei"); }       // not called by the game today
  void toPleased() { once("JingXi"); }      // is pleasantly surprised
  void toFrightened() { once("JingXia"); }  // gets a fright
  void toCheer() { loop("JingXi"); }        // celebrates until another action is requested
  void toDefeat() { loop("JingXia"); }      // is sad until another action is requested
};

}  // namespace common
