/*
 * Turns the XML of a research line into an `XMLTechLineData`. The root element fills the line
 * itself, and each of its children becomes one level with its improvements and the soldiers it
 * opens. The column lists pair the names in the file with the fields, and `priceAfter` later
 * answers from the finished map.
 */
#include "rules/tables/DataTechLine.h"

#include "rules/tables/Binder.h"

namespace tables {
namespace {

constexpr Column<XMLTechLineData> kLine[] = {
    {"type", &XMLTechLineData::type},
    {"name", &XMLTechLineData::name},
    {"maxLevel", &XMLTechLineData::maxLevel},
    {"baseDescription", &XMLTechLineData::baseDescription},
};
// The file spells the last name `playerHpMaxStrengthen`, unlike the field, so the two can't be
// made equal on one side only.
constexpr Column<TechInfoDetail> kLevel[] = {
    {"type", &TechInfoDetail::type},
    {"level", &TechInfoDetail::level},
    {"description", &TechInfoDetail::description},
    {"gold_required", &TechInfoDetail::gold_required},
    {"diamond_required", &TechInfoDetail::diamond_required},
    {"playerHpMaxStrengthen", &TechInfoDetail::playerMaxHpStrengthen},
};
constexpr Column<SoldierStrengthenInfo> kSoldier[] = {
    {"soldierType", &SoldierStrengthenInfo::soldierType},
    {"propType", &SoldierStrengthenInfo::propType},
    {"isRatio", TrueUnlessFalse<SoldierStrengthenInfo>{&SoldierStrengthenInfo::isRatio}},
    {"value", &SoldierStrengthenInfo::value},
};
constexpr Column<MagicStrengthenInfo> kMagic[] = {
    {"magicType", &MagicStrengthenInfo::magicType},
    {"magicLevel", &MagicStrengthenInfo::magicLevel},
};

// The `id` isn't read from the file: it is the entry's position in the list, so the first child
// gets 0 and the third gets 2.
template <class Info, std::size_t count>
void readList(std::vector<Info>& list, const Column<Info> (&columns)[count], const platform::Xml& element) {
  for (const platform::Xml& child : element.children()) {
    Info& info = list.emplace_back();
    readByName(info, columns, child);
    info.id = int(list.size()) - 1;
  }
}

}  // namespace

// Looks for exactly `level + 1`, not for the next key in the map, so a gap in the levels gives -1
// even if higher levels exist.
int XMLTechLineData::priceAfter(int level) const {
  auto next = infos.find(level + 1);
  return next == infos.end() || level + 1 >= maxLevel ? -1 : next->second.gold_required;
}

void XMLTechLineData::read(const platform::Xml& root) {
  readByName(*this, kLine, root);
  for (const platform::Xml& entry : root.children()) {
    TechInfoDetail level;
    readByName(level, kLevel, entry);
    readList(level.soldierStrengthenInfos, kSoldier, entry.child("SoldierStrengthenList"));
    readList(level.magicStrengthenInfos, kMagic, entry.child("MagicStrengthenList"));
    for (const platform::Xml& soldier : entry.child("OpenSoldierList").children())
      level.open_soldiers.push_back(platform::wholeNumber(soldier.attribute("type", "")));
    // If two entries have the same level, the later one replaces the earlier one.
    infos[level.level] = std::move(level);
  }
}

}  // namespace tables
