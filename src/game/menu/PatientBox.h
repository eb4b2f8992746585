#pragma once
// The patient of five levels of a stage: a silhouette until the level before them is open, and well once the last of
// them is won.
#include "engine/resources/Drawing.h"
#include "game/common/PatientMovieSpine.h"

namespace menu {

class PatientBox : public forms::View {
 public:
  PatientBox(int stage, int patient) : stage_(stage), patient_(patient) {}
  void onCreate() override;
  void patientRandomAction();
  // When the patient is seen well for the first time, a stamp falls on his photo. False when there is nothing to stamp.
  bool stamp();

 private:
  bool isReached() const;
  bool isCured() const;
  std::string stampSeen() const;
  void showIll(const resources::Drawing& drawing, bool reached);
  void showWell(const resources::Drawing& drawing);
  void ended() override;

  const int stage_, patient_;
  base::Ref<common::PatientMovieSpine> movie_;  // the patient's figure, while he is ill
  base::Ref<platform::DisplayObject> stamp_;
};

}  // namespace menu
