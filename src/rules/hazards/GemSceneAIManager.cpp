/*
 * Creates the hazards and triggers them when their time or turn has come. The constructor makes
 * one schedule for each kind that the level's data contains, and `update` runs the schedules of
 * one clock. Special rules, if the level has them, hear of each success through `onMastered`, and
 * can change the wishes through `princess`.
 */
#include "rules/hazards/GemSceneAIManager.h"

#include "rules/hazards/All.h"
#include "rules/hazards/Patient.h"
#include "rules/lane/LanxManager.h"

namespace hazards {

namespace {

std::vector<std::unique_ptr<Hazard>> makeAll(arena::Arena& arena, board::GemMapData& board) {
  std::vector<std::unique_ptr<Hazard>> made;
  for (const Entry& entry : entries()) made.push_back(entry.make(arena, board));
  return made;
}

// Requires that `entries()` lists a hazard of this type, since the result of the search is used
// without a check.
template <class Type>
Type& find(const std::vector<std::unique_ptr<Hazard>>& all) {
  auto found = std::find_if(all.begin(), all.end(), [](auto& hazard) { return dynamic_cast<Type*>(hazard.get()); });
  return dynamic_cast<Type&>(**found);
}

const Hazard::Kind& princessKind() { return CancelRequireManager::kinds().front(); }

}  // namespace

GemSceneAIManager::GemSceneAIManager(arena::Arena& arena, board::GemMapData& board, lane::LanxManager& lane)
    : all(makeAll(arena, board)),
      wishes(find<CancelRequireManager>(all)),
      backBoards(find<BackBoardManager>(all)),
      afflictions(find<InfluenzaAndMirageManager>(all)),
      arena_(arena),
      scene_(arena.scene()) {
  if (!scene_.enemyTechs.empty()) setEnemyTech(scene_.enemyTechs);
  if (scene_.isOpenSun) {
    // With a ratio of 10000, the draw in `update` always succeeds, so no sun is left out.
    const tables::HazardData suns{
        .start = scene_.openSunStartTime, .interval = scene_.openSunIntervalTime, .ratio = 10000};
    aiTickVec_.push_back({suns, [&board](const auto&) { board.suns.makeSlowFallSunshine(); }});
  }
  // Index `i` fits both lists because `makeAll` keeps the order of `entries()`.
  for (std::size_t i = 0; i < all.size(); ++i)
    for (const Hazard::Kind& kind : entries()[i].kinds)
      if (auto data = scene_.hazards.find(kind.element); data != scene_.hazards.end()) add(kind, *all[i], data->second);

  if (scene_.sceneAIType < 0) return;
  special.emplace(scene_.sceneAIType, arena, lane, *this);
  for (const auto& hazard : all)
    hazard->onMastered = [this](Success what, int before, arena::Spot at) { special->onMastered(what, before, at); };
}

void GemSceneAIManager::add(const Hazard::Kind& kind, Hazard& hazard, const tables::HazardData& data) {
  // The trigger gets the schedule's own data at the time of the call, so changes made through
  // `princess` take effect.
  auto& clock = kind.clock == Hazard::Kind::Time ? aiTickVec_ : aiRoundVec_;
  clock.push_back({data, [&kind, &hazard](const tables::HazardData& now) { kind.trigger(hazard, now); }, &kind});
}

void GemSceneAIManager::setEnemyTech(std::vector<tables::EnemyTechInfo> techs) {
  arena_.techs->sceneAddEnemyTech(std::move(techs));
  arena_.applyResearch();
}

// Must not be called from a scheduled trigger: it can reallocate the vector over which `update` is
// looping.
void GemSceneAIManager::addPrincess(const tables::HazardData& data) { add(princessKind(), wishes, data); }

// The pointer is valid only until another schedule by time is added.
tables::HazardData* GemSceneAIManager::princess() {
  for (ScheduledHazard& scheduled : aiTickVec_)
    if (scheduled.kind == &princessKind()) return &scheduled.data;
  return nullptr;
}

void GemSceneAIManager::tick(int milliseconds) {
  // Hazards advance before new ones start, so a new wish doesn't lose the time of this step.
  for (const auto& hazard : all) hazard->tick(milliseconds);
  update(aiTickVec_, milliseconds);
  if (special) special->update(milliseconds);
}

void GemSceneAIManager::onTurnEnded() { update(aiRoundVec_, 1); }

void GemSceneAIManager::update(std::vector<ScheduledHazard>& all, int passed) {
  for (ScheduledHazard& scheduled : all) {
    // The timer moves on even if the draw fails, so that occurrence is lost until the next
    // interval. A ratio of 2500 means 25%.
    if (!scheduled.timer.update(passed, scheduled.data) || arena_.random.below(10000) >= scheduled.data.ratio) continue;
    if (scheduled.kind) {
      arena_.send(lane::SYNC_HELL_DOOR_JOKER_ACTION, lane::Joker::Casts);
      arena_.send(SYNC_GEM_AI_TO_PATIENT_AMAZING, HazardComes);
    }
    scheduled.trigger(scheduled.data);
  }
}

}  // namespace hazards
