#pragma once
// A patient who is healthy again, as shown in the dialog in which the patient thanks the doctor.
#include "engine/forms/View.h"

namespace common {

class WellPatient : public forms::View {
 public:
  explicit WellPatient(int patient) : patient_(patient) {}  // patients are numbered across all stages
  void onCreate() override;
  // Whether a figure in the dialogs is this patient, ill or healthy. `speaker` is the key of its image.
  static bool isSpeaker(int patient, int speaker);

 private:
  const int patient_;
};

}  // namespace common
