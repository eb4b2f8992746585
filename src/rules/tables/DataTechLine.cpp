#include "rules/tables/DataTechLine.h"

#include "rules/tables/Binder.h"

namespace tables {
namespace {

constexpr Column<XMLTechLineData> kLine[] = {
    {"type", &XMLTechLineData::type},
    {"name", &XMLTechLineData::name},
    {"maxLevel", &XMLTechLineData::maxLevel},
    {"baseDescription", &XMLTechLineData::baseDecription},
};
constexpr Column<TechlInfoDetail> kLevel[] = {
    {"type", &TechlInfoDetail::type},
    {"level", &TechlInfoDetail::level},
    {"description", &TechlInfoDetail::description},
    {"gold_required", &TechlInfoDetail::gold_required},
    {"diamond_required", &TechlInfoDetail::diamond_required},
    {"playerHpMaxStrengthen", &TechlInfoDetail::playerMaxHpStrengthen},
};
constexpr Column<SoldierStrengthernInfo> kSoldier[] = {
    {"soldierType", &SoldierStrengthernInfo::soldierType},
    {"propType", &SoldierStrengthernInfo::propType},
    {"isRatio", TrueUnlessFalse<SoldierStrengthernInfo>{&SoldierStrengthernInfo::isRatio}},
    {"value", &SoldierStrengthernInfo::value},
};
constexpr Column<MagicStrengthenInfo> kMagic[] = {
    {"magicType", &MagicStrengthenInfo::magicType},
    {"magicLevel", &MagicStrengthenInfo::magicLevel},
};

template <class Info, std::size_t count>
void readList(std::vector<Info>& list, const Column<Info> (&columns)[count], const platform::Xml& element) {
  for (const platform::Xml& child : element.children()) {
    Info& info = list.emplace_back();
    readByName(info, columns, child);
    info.id = int(list.size()) - 1;
  }
}

}  // namespace

void XMLTechLineData::read(const platform::Xml& root) {
  readByName(*this, kLine, root);
  for (const platform::Xml& entry : root.children()) {
    TechlInfoDetail level;
    readByName(level, kLevel, entry);
    readList(level.soldierStrengthenInfos, kSoldier, entry.child("SoldierStrengthenList"));
    readList(level.magicStrenghten, kMagic, entry.child("MagicStrengthenList"));
    for (const platform::Xml& soldier : entry.child("OpenSoldierList").children())
      level.open_soldiers.push_back(platform::wholeNumber(soldier.attribute("type", "")));
    infos[level.level] = std::move(level);
  }
}

}  // namespace tables
