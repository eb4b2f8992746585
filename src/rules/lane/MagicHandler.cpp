#include "rules/lane/MagicHandler.h"

#include "engine/core/MathUtil.h"
#include "rules/lane/UnitProduceManager.h"

namespace lane {

using tables::DataLanx, tables::XmlLanxMagicData;

MagicHandler::MagicHandler(LanxManager& lane, const arena::CastRequest& request)
    : lane_(lane), request_(request), caster_(request.caster < 0 ? nullptr : lane.unit(request.caster)) {
  if (auto* definition = lane.arena.magic(request.magic)) magic_ = definition->magicData;
}

void MagicHandler::useMagicAction() {
  if (!magic_) return;
  auto target = request_.target ? request_.target : getAutoTargetPoint();
  if (!target) {
    if (caster_) caster_->ai.toDefaultAction();
    return;
  }
  if (isMagicForbidden(*target)) return;
  auto columns = getRangePts(*target);
  bool isSummoning = magic_->magicType == XmlLanxMagicData::MAGIC_TYPE_CALL;
  if (!isSummoning && request_.byUnit && caster_) addCastersStrength();
  UnitProduceManager produce(lane_);
  for (int column : columns) {
    if (!isSummoning)
      produce.createModelMagic(*magic_, arena::opposite(targetSide()), column);
    else if (!isColumnTaken(column))
      produce.createSoldier(
          magic_->summonID, request_.side, {.column = column, .appliesSpeedTwice = true, .countsAsMet = false});
  }
  bool isReported = request_.side == Side::Left || lane_.heroes.isHero(request_.caster);
  if (!columns.empty() && isReported) lane_.arena.send(SYNC_MAGIC_USED_SUCCESS, request_.magic);
}

// On the left side, summoning needs a free column. Attacks need a unit in the target's column, unless
// `isNoMansLandValid` is set.
bool MagicHandler::isMagicForbidden(Cell target) const {
  if (magic_->magicType == XmlLanxMagicData::MAGIC_TYPE_CALL) return isColumnTaken(target.col);
  if (magic_->magicType != XmlLanxMagicData::MAGIC_TYPE_ATTACK) return true;
  return !magic_->isNoMansLandValid && !lane_.isOccupied(targetSide(), target.col);
}

bool MagicHandler::isColumnTaken(int column) const {
  return request_.side == Side::Left && lane_.isOccupied(Side::Left, column);
}

// The range types for single cells and for columns are the same here, since the lane has only one row. A square becomes
// a row of areas side by side.
std::vector<int> MagicHandler::getRangePts(Cell target) const {
  constexpr int kSquare = 2;
  int size = magic_->magicRangeType == kSquare ? magic_->magicRangeSize : 0;
  std::vector<int> columns;
  for (int column = target.col - size; column <= target.col + size; ++column)
    if (LanxCoord::isCellValid({target.row, column})) columns.push_back(column);
  return columns;
}

std::optional<Cell> MagicHandler::getAutoTargetPoint() const {
  using enum tables::MagicData::Aim;
  if (!caster_) return {};
  int type = magic_->magicAutoTargetType;
  if (type == Summon)
    return LanxCoord::getCellCoordFromXY(caster_->position() + base::Point{50. * LanxCoord::ahead(caster_->side()), 0});
  if (type != LessHp && type != LessBuff) return LanxCoord::getCellCoordFromXY(caster_->position());
  if (lane_.units(targetSide()).empty()) return {};
  if (type == LessHp) return LanxCoord::getCellCoordFromXY(mostDamaged()->position());
  return LanxCoord::getCellCoordFromXY(leastBuffed()->position() + base::Point{3, 0});
}

// `mostDamaged` and `leastBuffed` choose from the units in the caster's reach. If they find none, they return the
// foremost unit.
ModelLanx* MagicHandler::mostDamaged() const {
  const auto& units = lane_.units(targetSide());
  ModelLanx* chosen = units.front().get();
  int most = 0;
  for (const auto& unit : units) {
    int damage = base::truncate(unit->data->maxHp_final() - unit->hp());
    if (damage > most && isInReach(*unit)) {
      chosen = unit.get();
      most = damage;
    }
  }
  return chosen;
}

ModelLanx* MagicHandler::leastBuffed() const {
  const auto& units = lane_.units(targetSide());
  ModelLanx* chosen = nullptr;
  for (const auto& unit : units)
    if (isInReach(*unit) && (!chosen || unit->buffs.buffCount() < chosen->buffs.buffCount())) chosen = unit.get();
  return chosen ? chosen : units.front().get();
}

bool MagicHandler::isInReach(const ModelLanx& unit) const {
  return !unit.isBase() && base::truncate(std::abs(unit.x() - caster_->x())) <= caster_->data->atkRangeSize;
}

// Adds the caster's attack and defense to the magic's stats. All casts of a magic share one record of stats, so the
// values stay until another unit casts it.
void MagicHandler::addCastersStrength() {
  struct Row {
    int caster, tech;
    double effect;
  };
  static constexpr Row kStrongerByTech[] = {{9, 6, 1}, {24, 6, 1.5}, {30, 8, 1.6}};

  DataLanx& area = *magic_->data;
  const DataLanx& caster = *caster_->data;
  area.gains[DataLanx::AtkPhys].hero = caster.atkPhys_final();
  area.gains[DataLanx::DefPhys].hero = caster.defPhys_final();
  area.gains[DataLanx::AtkMagic].hero = caster.atkMagic_final();
  area.gains[DataLanx::DefMagic].hero = caster.defMagic_final();
  for (const Row& row : kStrongerByTech) {
    int level = lane_.arena.mode.research ? lane_.arena.techs->getTechLevel(row.tech) : -1;
    if (row.caster != caster.type || level < 0) continue;
    for (auto& buff : area.atkBuffs) buff.effect = row.effect + (level + 1) * .1;
  }
}

const tables::MagicDataAuto* MagicHandler::selectAutoMagicRandom(
    const std::vector<tables::MagicDataAuto>& magics, base::Random& random) {
  int drawn = core::MathUtil::RandomRelativeRatio(magics, &tables::MagicDataAuto::probability, random);
  return drawn < 0 ? nullptr : &magics[std::size_t(drawn)];
}

}  // namespace lane
