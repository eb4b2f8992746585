#pragma once
// A patient, as he is seen in battle, on the levels' cards and in the book of germs and patients.
#include "game/common/SpineFigure.h"

namespace common {

class PatientMovieSpine : public SpineFigure {
 public:
  explicit PatientMovieSpine(std::uint32_t type) : SpineFigure(resources::DataPatientMovieResource, type) {}

  void toDaiJi() { loop(kIdle); }
  void toQuWei() { once("QuWei"); }  // has fun
  void toQuWeiLoop() { loop("QuWei"); }
  void toJingXi() { once("JingXi"); }    // is pleased
  void toJingXia() { once("JingXia"); }  // takes fright
  void toQingZhu() { loop("JingXi"); }   // celebrates
  void toShiBai() { loop("JingXia"); }   // has lost
};

}  // namespace common
