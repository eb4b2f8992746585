#pragma once
// How the patient beside the board takes what happens.
#include "engine/core/Event.h"

namespace hazards {

enum Amazing { Combos3, Combos5, Combos10, WishMet, WishFailed, HazardComes };
inline constexpr core::Event<Amazing> SYNC_GEM_AI_TO_PATIENT_AMAZING{"syncgemaitopatientamazing"};

}  // namespace hazards
