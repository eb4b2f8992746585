#include "pack/ContentError.h"
#include "pack/data/Definitions.h"
#include "pack/data/Element.h"

namespace pack {

void writeHeroes(Package& package, const BattleTables& tables) {
  pugi::xml_document document;
  auto heroes = add(document, "Heroes");
  int last = 0;
  tables.heroes.forEach([&](const SourceTable::Row& row) {
    const int id = row.number("id"), kind = row.number("kind"), magic = row.number("magic");
    if (id != ++last) throw ContentError(row.line, "the ids of heroes must count up from 1 without a gap");
    tables.requireUnit(kSoldier, kind, row.line);
    if (!tables.magics.has(magic)) throw ContentError(row.line, "there is no magic " + row["magic"]);
    add(heroes, "Hero",
        {{"id", id},
         {"level", row.number("level")},
         {"modelType", kind},
         {"magicID", magic},
         {"magicCoolTime", row.number("cools", 1) * 1000},
         {"maxHp", row.number("hp")},
         {"atkPhys", row.number("attack")},
         {"defPhys", 0},
         {"atkMagic", row.number("heal")},
         {"defMagic", 0}});
  });
  package.write("xml/xmlfile/Heroes.xml", textOf(document));
}

}  // namespace pack
