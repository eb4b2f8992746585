#include "rules/hazards/GemSceneAIManager.h"

#include "base/Log.h"
#include "engine/core/MathUtil.h"
#include "rules/hazards/Patient.h"
#include "rules/lane/LanxManager.h"

namespace hazards {

GemSceneAIManager::GemSceneAIManager(arena::Arena& arena, board::GemMapData& board, lane::LanxManager& lane)
    : backBoards(arena, board), afflictions(arena, board), wishes(arena), arena_(arena), scene_(arena.scene()) {
  if (!scene_.enemyTechs.empty()) setEnemyTech(scene_.enemyTechs);
  if (scene_.isOpenSun) {
    suns_.start = scene_.openSunStartTime, suns_.interval = scene_.openSunIntervalTime, suns_.ratio = 10000;
    aiTickVec_.push_back({&suns_, [&board] { board.suns.makeSlowFallSunshine(); }, false});
  }
  if (scene_.princess) addPrincess(*scene_.princess);
  auto add = [](std::vector<SceneAI>& all, const auto& data, auto befall) {
    if (data) all.push_back({&*data, [&data, befall] { befall(*data); }});
  };
  add(aiTickVec_, scene_.lovesickness, [this](const auto& data) { forbid(data); });
  add(aiTickVec_, scene_.obsession, [this](const auto& data) { obsess(data); });
  if (scene_.backBoard && !ModelBackBoard::isType(scene_.backBoard->type))
    base::log("level {}: there is no back board {}", scene_.ID, scene_.backBoard->type);
  else
    add(aiRoundVec_, scene_.backBoard, [this](const auto& data) { backBoards.makeBackBoards(data); });
  add(aiRoundVec_, scene_.influenza, [this](const auto& data) { afflictions.addInfluenza(data); });
  add(aiRoundVec_, scene_.mirage, [this](const auto& data) { afflictions.makeMirages(data); });

  backBoards.broken = [this](auto& board, int before) {
    arena_.backBoardBroken(board.type);
    if (special) special->succeeded(AISpecialmanager::Success::BackBoard, before, board.place());
  };
  if (scene_.sceneAIType < 0) return;
  special.emplace(scene_.sceneAIType, arena, lane, *this);
  using Success = AISpecialmanager::Success;
  wishes.met = [this] { special->succeeded(Success::Wish, 0, arena::Spot::Patient); };
  afflictions.cured = [this](auto& sick, int before) {
    bool isMirage = sick.kind == GemSick::Mirage;
    special->succeeded(isMirage ? Success::Mirage : Success::Influenza, before, sick.targetGem->position());
  };
}

void GemSceneAIManager::setEnemyTech(std::vector<tables::EnemyTechInfo> techs) {
  arena_.techs->sceneAddEnemyTech(std::move(techs));
  arena_.researchChanged();
}

void GemSceneAIManager::addPrincess(const tables::PrincessAIData& data) {
  auto& own = princesses_.emplace_back(data);
  aiTickVec_.push_back({&own, [this, &own] { need(own); }});
}

void GemSceneAIManager::tick(int milliseconds) {
  wishes.tick(milliseconds);
  update(aiTickVec_, milliseconds);
  if (special) special->update(milliseconds);
}

void GemSceneAIManager::turnEnded() { update(aiRoundVec_, 1); }

void GemSceneAIManager::update(std::vector<SceneAI>& all, int passed) {
  for (SceneAI& ai : all) {
    if (!ai.due.update(passed, *ai.data) || arena_.random.below(10000) >= ai.data->ratio) continue;
    if (ai.isAnnounced) {
      arena_.tell(lane::SYNC_HELL_DOOR_JOKER_ACTION, 0);
      arena_.tell(SYNC_GEM_AI_TO_PATIENT_AMAZING, int(HazardComes));
    }
    ai.befall();
  }
}

// `upperLimit` is where the range begins; `lowerLimit`, its end, is never drawn here.
void GemSceneAIManager::need(const tables::PrincessAIData& data) {
  int count = data.lowerLimit + int(std::floor(arena_.random.next() * (data.upperLimit - data.lowerLimit)));
  wishes.needCanelGemByType(arena_.random.below(6), data.time, count, Outcome(data));
}

void GemSceneAIManager::forbid(const tables::LovesicknessAIData& data) {
  int count = core::MathUtil::getRandomIntByRange(data.upperLimit, data.lowerLimit + 1, arena_.random);
  wishes.forbiddenCancelGemByType(arena_.random.below(6), data.time, count, Outcome(data));
}

void GemSceneAIManager::obsess(const tables::ObsessionAIData& data) {
  if (data.compelTypes.empty()) return;
  const std::string& kind = data.compelTypes[std::size_t(arena_.random.below(int(data.compelTypes.size())))];
  if (kind == "combos")
    wishes.needCombos(data.count, data.time, Outcome(data));
  else
    wishes.needCancelMode(kind, data.time, Outcome(data));
}

}  // namespace hazards
