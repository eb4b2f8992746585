/*
 * Reads the definition of a level in two phases. `read` takes everything from the level's own XML:
 * settings, win conditions, random enemies, opening gems and hazards. For the waves, it finds just
 * an id and a time, which it keeps in `waves_`. `resolve` must run after it, since it loads a file
 * for each of these entries, puts the results into `waveArr`, and reports whether the level is
 * complete.
 */
#include "rules/tables/DataLanxScene.h"

#include "base/Join.h"
#include "rules/tables/Binder.h"

namespace tables {
namespace {

using platform::Xml;

constexpr Column<XmlLanxSceneData> kScene[] = {
    {"enemyHP", &XmlLanxSceneData::enemyBaseHP},
    {"awardCP", &XmlLanxSceneData::awardCP},
    {"StarStartRound", &XmlLanxSceneData::StarStartRound},
    {"Star1ContinueRound", &XmlLanxSceneData::Star1ContinueRound},
    {"Star2ContinueRound", &XmlLanxSceneData::Star2ContinueRound},
    {"Star3ContinueRound", &XmlLanxSceneData::Star3ContinueRound},
    {"isOpenSun", &XmlLanxSceneData::isOpenSun},
    {"openSunStartTime", &XmlLanxSceneData::openSunStartTime},
    {"openSunIntervalTime", &XmlLanxSceneData::openSunIntervalTime},
    {"canHandleStep", &XmlLanxSceneData::canHandleStep},
    {"battleType", &XmlLanxSceneData::battleType},
    {"StartscriptID", &XmlLanxSceneData::startScriptID},
    {"WinscriptID", &XmlLanxSceneData::winScriptID},
    {"LosescriptID", &XmlLanxSceneData::loseScriptID},
    {"stopCreateZombie", &XmlLanxSceneData::noTroops},
    {"sceneHelpType", &XmlLanxSceneData::sceneHelpType},
    {"sceneDescription", &XmlLanxSceneData::sceneDescription},
    {"bgMusiceID", &XmlLanxSceneData::bgMusicID},
    {"winMusiceID", &XmlLanxSceneData::winMusicID},
    {"loseMusicID", &XmlLanxSceneData::loseMusicID},
    {"sceneAIType", &XmlLanxSceneData::sceneAIType},
};

// The attributes of these elements are read by their order, and their names don't matter.
constexpr Column<XmlLanxSceneData> kIdAndName[] = {{"ID", &XmlLanxSceneData::ID}, {"name", &XmlLanxSceneData::Name}};
constexpr Column<EnemyTechInfo> kTech[] = {{"type", &EnemyTechInfo::type}, {"level", &EnemyTechInfo::level}};
// Both ends of a range are separate attributes, and the ranges for time, row and flag come before
// the one for columns. Reordering the entries would mix them up without an error from the
// compiler, as the members are all of type int.
constexpr Column<EnemyRandomSchedule> kSchedule[] = {
    {"id", &EnemyRandomSchedule::id},
    {"upperTime", &EnemyRandomSchedule::upperTime},
    {"lowerTime", &EnemyRandomSchedule::lowerTime},
    {"upperRow", &EnemyRandomSchedule::upperRow},
    {"lowerRow", &EnemyRandomSchedule::lowerRow},
    {"appearCol", &EnemyRandomSchedule::appearCol},
    {"interval", &EnemyRandomSchedule::interval},
    {"flagUpper", &EnemyRandomSchedule::flagUpper},
    {"flagFloor", &EnemyRandomSchedule::flagFloor},
    {"upperCol", &EnemyRandomSchedule::upperCol},
    {"lowerCol", &EnemyRandomSchedule::lowerCol},
    {"appearType", &EnemyRandomSchedule::appearType},
};
// The entry for the name has no member, but it keeps `ratio` in third place.
constexpr Column<EnemyRandomType> kType[] = {
    {"type", &EnemyRandomType::type}, {"name"}, {"ratio", &EnemyRandomType::ratio}};

constexpr Column<WinRequirementData> kWin[] = {
    {"type", &WinRequirementData::type}, {"time", &WinRequirementData::time}};
constexpr Column<CancelGemWinData> kCells[] = {
    {"type", &CancelGemWinData::type},
    {"subType", &CancelGemWinData::subType},
    {"num", &CancelGemWinData::countRequire},
    {"description", &CancelGemWinData::description},
};
constexpr Column<CancelBackBoardWinData> kBoards[] = {
    {"type", &CancelBackBoardWinData::type}, {"num", &CancelBackBoardWinData::countRequire}};

constexpr Column<OpeningCell> kOpening[] = {
    {"row", &OpeningCell::row},
    {"col", &OpeningCell::col},
    {"type", &OpeningCell::type},
    {"subType", &OpeningCell::subType}};

constexpr Column<HazardData> kHazard[] = {
    {"start", &HazardData::start},
    {"interval", &HazardData::interval},
    {"ratio", &HazardData::ratio},
    {"damage", &HazardData::failureDamage},
    {"backHP", &HazardData::successSoldier},
    {"type", &HazardData::type},
    {"hp", &HazardData::hp},
    {"count", &HazardData::count},
    {"numMin", &HazardData::numMin},
    {"numMax", &HazardData::numMax},
    {"upperLimit", &HazardData::rangeBegin},
    {"lowerLimit", &HazardData::rangeEnd},
    {"round", &HazardData::round},
    {"time", &HazardData::time},
};
// With `flagType` 2 and `lowerFlagType` 5, the possible flags are 2, 3 and 4.
constexpr Column<EnemyRandomType> kMonster[] = {
    {"monsterType", &EnemyRandomType::type},
    {"monsterRatio", &EnemyRandomType::ratio},
    {"flagType", &EnemyRandomType::flagUpper},
    {"lowerFlagType", &EnemyRandomType::flagLower},
};
// Appends one record per element, in the order of the elements. Attributes are matched by name
// here, so their order is free.
template <class Record, std::size_t count>
void readEach(std::vector<Record>& records, const Column<Record> (&columns)[count], const std::vector<Xml>& elements) {
  for (const Xml& element : elements) readByName(records.emplace_back(), columns, element);
}

// The element of a hazard contains lists. Entries with `monsterType` are enemies, one of which comes if the player
// fails. All others are wishes, of which the patient has one.
HazardData readHazard(const Xml& block) {
  HazardData hazard;
  readByName(hazard, kHazard, block);
  // The names of the lists don't matter, because the entries themselves show what they are.
  // Enemies and wishes could even share a list.
  for (const Xml& list : block.children())
    for (const Xml& entry : list.children()) {
      if (entry.attribute("monsterType"))
        readByName(hazard.failureEnemies.emplace_back(), kMonster, entry);
      else
        hazard.compelTypes.push_back(entry.attribute("type", ""));
    }
  return hazard;
}

EnemyRandomSchedule readSchedule(const Xml& element) {
  EnemyRandomSchedule schedule;
  readInOrder(schedule, kSchedule, element.attributes());
  for (const Xml& type : element.children()) {
    readInOrder(schedule.types.emplace_back(), kType, type.attributes());
    // `kType` has no column for the level, so without this line the enemy would keep the default
    // level 0.
    schedule.types.back().level = 1;
  }
  return schedule;
}

// Every element that isn't in `kNotHazards` is a hazard. If there are two with the same name, the second is ignored.
void readHazards(XmlLanxSceneData& scene, const Xml& root) {
  // These are the elements that `read` handles itself. When it learns to handle another one, the
  // name must be added here too, or the element would also be stored as a hazard.
  static constexpr std::string_view kNotHazards[] = {
      "EnemyTechList", "WinRequirementObj", "RandomTimeObjList", "OpeningObj", "WaveObjList"};
  for (const Xml& block : root.children()) {
    const std::string name = block.localName();
    if (std::find(std::begin(kNotHazards), std::end(kNotHazards), name) != std::end(kNotHazards) ||
        scene.hazards.contains(name))
      continue;
    scene.hazards[name] = readHazard(block);
  }
}

}  // namespace

// The lists of the scene are extended, not replaced, so this should run once per object. A second
// run would double the technologies, schedules, opening gems and waves.
void XmlLanxSceneData::read(const Xml& root) {
  readInOrder(*this, kIdAndName, root.attributes());
  readByName(*this, kScene, root);
  for (const Xml& tech : root.child("EnemyTechList").children())
    readInOrder(enemyTechs.emplace_back(), kTech, tech.attributes());

  Xml win = root.child("WinRequirementObj");
  readByName(winRequirementData, kWin, win);
  // Both kinds of targets are direct children of the same element, without a list around them, so
  // they are told apart by name.
  readEach(winRequirementData.appointCellTypes, kCells, win.children("AppointCellObj"));
  readEach(winRequirementData.appointBackBoards, kBoards, win.children("AppointBoardObj"));

  for (const Xml& schedule : root.child("RandomTimeObjList").children())
    randomTimeArr.push_back(readSchedule(schedule));

  readEach(opening, kOpening, root.children("OpeningObj"));

  readHazards(*this, root);

  // Positions counted from 0: the time is the fourth attribute of a wave and the id the sixth.
  constexpr std::size_t kAppearTime = 3, kWaveId = 5;
  for (const Xml& wave : root.child("WaveObjList").children()) {
    auto attributes = wave.attributes();
    // Makes sure that the indexes 3 and 5 exist. An element with just four attributes gets two
    // blank ones, where the access to the id would otherwise go past the end.
    attributes.resize(kWaveId + 1);
    double time = 0;
    assign(time, attributes[kAppearTime].value);
    waves_.push_back({platform::wholeNumber(attributes[kWaveId].value), time});
  }
}

// Loads the level's waves. If one can't be loaded, the whole level counts as missing, since it would be too easy
// without that wave.
void XmlLanxSceneData::resolve(std::function<void(bool)> done) {
  // Gives each wave a fixed slot before loading starts. The waves thus keep the order of the file,
  // even if they finish loading in another order, and a slot is null until its wave is there.
  waveArr.resize(waves_.size());
  // The callbacks hold this reference, so the scene stays alive until they are done, even if the
  // caller drops its own.
  base::Ref<XmlLanxSceneData> self(this);
  base::Join join(base::Scope::program(), fmt::format("scene {}", ID), [self, done = std::move(done)] {
    // One null slot is enough for false: with three waves of which the second failed, the search
    // stops at index 1. A level without waves counts as complete, because there is nothing to
    // find.
    done(std::find(self->waveArr.begin(), self->waveArr.end(), nullptr) == self->waveArr.end());
  });
  for (std::size_t i = 0; i < waves_.size(); ++i)
    loadFromFile<XmlLanxWaveData>(
        waves_[i].id, [self, i, ended = join.part(fmt::format("wave {}", waves_[i].id))](auto wave) {
          // The time depends on the level and not on the wave's file, so it is added after
          // loading.
          if (wave) wave->AppearTime = self->waves_[i].time;
          // A failed wave is stored as null, which the final check looks for. The slot must be
          // filled before `ended` is called, because that call can be the one that completes the
          // join.
          self->waveArr[i] = wave;
          ended(bool(wave));
        });
  // Comes after the loop, when each wave has its part in the join.
  join.go();
}

}  // namespace tables
