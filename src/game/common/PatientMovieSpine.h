#pragma once
// Who is ill: in battle, on the levels' cards, in the book of what has been met.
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
