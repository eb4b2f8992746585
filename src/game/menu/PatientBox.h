#pragma once
// Who is ill in five levels of a stage: a silhouette until these levels are reached.
#include "game/common/PatientMovieSpine.h"

namespace menu {

class PatientBox : public forms::View {
 public:
  PatientBox(int stage, int patient) : stage_(stage), patient_(patient) {}
  void onCreate() override;
  void patientRandomAction();

 private:
  bool isReached() const;
  void ended() override;

  const int stage_, patient_;
  base::Ref<common::PatientMovieSpine> movie_;
};

}  // namespace menu
