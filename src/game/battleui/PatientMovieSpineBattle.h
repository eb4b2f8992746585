#pragma once
// The patient beside the board: idles, has fun now and then, and takes part in what happens.
#include "base/Value.h"
#include "game/common/PatientMovieSpine.h"

namespace battleui {

class PatientMovieSpineBattle : public common::PatientMovieSpine {
 public:
  using PatientMovieSpine::PatientMovieSpine;
  void onCreate() override;

 private:
  void hearCombos(const base::Value& count);
  void displayEffectAmazing(const base::Value& kind);
  void showWord(int kind);
  void addStars();
  void removeStars();

  bool isAmazing_ = false;  // a word is on
  base::Ref<platform::DisplayObject> stars_;
};

}  // namespace battleui
