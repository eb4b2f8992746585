#pragma once
// Shows the patient who belongs to a row of five levels, but only as a silhouette until the player reaches the level
// before this row. The patient is cured when the last level of the row is won.
#include "engine/resources/Drawing.h"
#include "game/common/PatientMovieSpine.h"
#include "game/common/WellPatient.h"

namespace menu {

class PatientBox : public forms::View {
 public:
  PatientBox(int stage, int patient) : stage_(stage), patient_(patient) {}
  void onCreate() override;
  void patientRandomAction();
  // Stamps the photo when the player sees the cured patient for the first time. Otherwise it does nothing and returns
  // false.
  bool stamp();

 private:
  bool isReached() const;
  bool isCured() const;
  std::string stampHint() const;
  void showIll(const resources::Drawing& drawing, bool reached);
  void showWell(const resources::Drawing& drawing);
  void onDisposed() override;

  const int stage_, patient_;
  base::Ref<common::PatientMovieSpine> movie_;  // the figure of a patient who isn't cured
  base::Ref<common::WellPatient> well_;         // the picture of a cured patient
  base::Ref<platform::DisplayObject> stamp_;
};

}  // namespace menu
