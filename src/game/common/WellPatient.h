#pragma once
// A patient who is well again, as he looked when he thanked the doctor.
#include "engine/forms/View.h"

namespace common {

class WellPatient : public forms::View {
 public:
  explicit WellPatient(int patient) : patient_(patient) {}  // counted through all stages
  void onCreate() override;

 private:
  const int patient_;
};

}  // namespace common
