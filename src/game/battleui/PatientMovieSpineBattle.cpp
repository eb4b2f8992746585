/*
 * Connects the patient's animations to events on the global bus. Combos and amazing moments lead
 * to a word of praise in the effect layer, and super time adds and removes a cloud of stars. The
 * flags isAmazing_ and isOver_ are shared between these paths and hold back the fun that the timer
 * starts. The versus variant overrides how praise is displayed and also reacts to the battle's
 * result.
 */
#include "game/battleui/PatientMovieSpineBattle.h"

#include "engine/core/GlobalEventManager.h"
#include "engine/core/TickManager.h"
#include "engine/core/Util.h"
#include "engine/forms/Layers.h"
#include "game/effects/EffectAmazingCombos.h"
#include "platform/display/Particles.h"
#include "rules/battle/Battle.h"
#include "rules/board/CombosManager.h"
#include "rules/hazards/Patient.h"

namespace battleui {

void PatientMovieSpineBattle::onCreate() {
  PatientMovieSpine::onCreate();
  setTouchable(false);
  using Bus = core::GlobalEventManager;
  using SuperTime = battle::TickSuperManTimeManager;
  Bus::add(
      this, board::CombosManager::SYNC_COMBOS_VIEW_CHANGED,
      base::handler(this, &PatientMovieSpineBattle::handleCombos));
  // The pointer is to a virtual method, so in a versus battle this same registration ends in
  // toCheer().
  Bus::add(
      this, hazards::SYNC_GEM_AI_TO_PATIENT_AMAZING,
      base::handler(this, &PatientMovieSpineBattle::displayEffectAmazing));
  Bus::add(this, SuperTime::EVENT_ADD_SUPER_MAN_TIME_PARTICLE, base::handler(this, &PatientMovieSpineBattle::addStars));
  Bus::add(
      this, SuperTime::EVENT_REMOVE_SUPER_MAN_TIME_PARTICLE,
      base::handler(this, &PatientMovieSpineBattle::removeStars));
  core::TickTimerManager::add(
      {scope_,
       [this] {
         // Both flags are read when the timer fires, so a turn that falls during praise or after
         // handleResult is skipped, not postponed.
         if (!isAmazing_ && !isOver_) toFun();
       }},
      10000);
}

void PatientMovieSpineBattle::handleCombos(int count) {
  static constexpr std::pair<int, hazards::PatientEvent> kPraised[] = {
      {3, hazards::Combos3}, {5, hazards::Combos5}, {10, hazards::Combos10}};
  // Only an exact match counts: 5 brings Combos5, while 4 or 6 brings nothing.
  for (auto [combos, word] : kPraised)
    if (count == combos) {
      toPleased();
      displayEffectAmazing(word);
    }
}

// If a word of praise is already visible, the next one appears half a second later.
void PatientMovieSpineBattle::displayEffectAmazing(hazards::PatientEvent word) {
  if (!isAmazing_) return showPraise(word);
  // The delayed call goes straight to showPraise without testing isAmazing_ again, so a word is
  // put off once at most.
  core::Util::callFunctionDelay(scope_, 500, [this, word] { showPraise(word); });
}

void PatientMovieSpineBattle::showPraise(hazards::PatientEvent word) {
  auto* above = forms::Layers::of(forms::Layer::Effect);
  // Leave before the flag is set: the callback that clears it is passed on only further down, so a
  // flag set here would stay true.
  if (!above || !stage()) return;
  isAmazing_ = true;
  // Words with a value above WishMet start 150 units lower than the others.
  base::Point head = toStage({-55, word > hazards::WishMet ? -40. : -190.});
  effects::showAmazingCombos(scope_, base::Ref<platform::Container>(above), word, head, [this] { isAmazing_ = false; });
}

void PatientMovieSpineBattle_PVP::onCreate() {
  PatientMovieSpineBattle::onCreate();
  core::GlobalEventManager::add(
      this, battle::Battle::SYNC_OPEN_FORM_BATTLE_RESULT,
      base::handler(this, &PatientMovieSpineBattle_PVP::handleResult));
}

void PatientMovieSpineBattle_PVP::handleResult(battle::Result result) {
  if (result == battle::Result::Won) {
    toCheer();
  } else {
    toDefeat();
  }
  // Any result other than Won has led to defeat above; in both cases the timer must no longer
  // interrupt that pose with toFun().
  isOver_ = true;
}

void PatientMovieSpineBattle::addStars() {
  constexpr std::uint32_t kStars = 3;
  if (stars_) return;
  resources::DataParticleEffectResource.getSingleData(scope_, kStars, [this](const resources::ParticleEffect* effect) {
    // Tested again because another request may have delivered its stars before this callback runs.
    if (!effect || stars_) return;
    auto stars = base::make<platform::ParticleSystem>(effect->texture, effect->definition);
    stars->setEmitterY(-80);
    stars->start();
    platform::AnimationClock::add(stars.get());
    // Index 0 puts the stars behind the patient's other children.
    addChildAt(stars, 0);
    stars_ = stars;
  });
}

void PatientMovieSpineBattle::removeStars() {
  if (stars_) stars_->removeFromParent(true);
  // Clearing the reference lets the next addStars() through, which does nothing while stars_ is
  // set.
  stars_ = nullptr;
}

}  // namespace battleui
