#pragma once
// The patient beside the board: idles, has fun now and then, and takes part in what happens.
#include "base/Value.h"
#include "game/common/PatientMovieSpine.h"

namespace battleui {

class PatientMovieSpineBattle : public common::PatientMovieSpine {
 public:
  using PatientMovieSpine::PatientMovieSpine;
  void onCreate() override;
  void rejoice();  // the patient celebrates until the battle's scene ends

 protected:
  virtual void displayEffectAmazing(const base::Value& kind);
  bool isAmazing_ = false;  // a word of praise is on the screen

 private:
  void hearCombos(const base::Value& count);
  void showWord(int kind);
  void addStars();
  void removeStars();

  base::Ref<platform::DisplayObject> stars_;
};

// The referee of a versus battle: cheers at all that happens, and takes the result to heart.
class PatientMovieSpineBattle_PVP : public PatientMovieSpineBattle {
 public:
  using PatientMovieSpineBattle::PatientMovieSpineBattle;
  void onCreate() override;

 private:
  void displayEffectAmazing(const base::Value&) override { toCheer(); }
  void hearResult(const base::Value& result);
};

}  // namespace battleui
