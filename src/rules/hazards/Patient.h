#pragma once
// Events to which the patient beside the board reacts.
#include "engine/core/Event.h"

namespace hazards {

enum PatientEvent { Combos3, Combos5, Combos10, WishMet, WishFailed, HazardComes };
inline constexpr core::Event<PatientEvent> SYNC_GEM_AI_TO_PATIENT_AMAZING{"syncgemaitopatientamazing"};

}  // namespace hazards
