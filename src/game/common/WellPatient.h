#pragma once
// A patient who is well again, as he looked when he thanked the doctor.
#include "engine/forms/View.h"

namespace common {

class WellPatient : public forms::View {
 public:
  explicit WellPatient(int patient) : patient_(patient) {}  // counted through all stages
  void onCreate() override;
  static bool isSpeaker(int patient, int speaker);  // whether it is this patient who speaks, ill or well

 private:
  const int patient_;
};

}  // namespace common
