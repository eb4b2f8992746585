#pragma once
// A patient, as he is seen in battle, on the levels' cards and in the book of germs and patients.
#include "game/common/SpineFigure.h"

namespace common {

class PatientMovieSpine : public SpineFigure {
 public:
  explicit PatientMovieSpine(std::uint32_t type) : SpineFigure(resources::DataPatientMovieResource, type) {}

  void toIdle() { loop(kIdle); }
  void toFun() { once("QuWei"); }           // has fun
  void toFunLoop() { loop("QuWei"); }       // not called by the game today
  void toPleased() { once("JingXi"); }      // is pleased
  void toFrightened() { once("JingXia"); }  // takes fright
  void toCheer() { loop("JingXi"); }        // celebrates
  void toDefeat() { loop("JingXia"); }      // has lost
};

}  // namespace common
