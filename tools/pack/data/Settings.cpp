#include "pack/data/Settings.h"

#include <fmt/ranges.h>

#include <map>

#include "engine/core/GameKey.h"
#include "engine/core/XXTEA.h"
#include "engine/texts/Languages.h"
#include "pack/ContentError.h"
#include "pack/data/Element.h"
#include "pack/data/Texts.h"
#include "platform/data/Archive.h"
#include "rules/online/LetterTable.h"

namespace pack {

void writeSettings(Package& package) {
  const SourceTable table(package, package.content / "data/config.tsv");
  std::map<std::string, pugi::xml_document> files;
  bool isEncrypted = false;
  table.forEach([&](const SourceTable::Row& row) {
    auto& document = files[row["file"]];
    if (!document.first_child()) document.append_child("config");
    const std::string& key = row["key"];
    pugi::xml_node setting = document.first_child().child(key.c_str());
    if (!setting) setting = add(document.first_child(), key.c_str());
    // An empty setting can be filled by a later row, for example one that `service --try-network` has printed.
    if (*setting.text().get()) throw ContentError(row.line, key + " has two values");
    setting.text() = row.isNone("value") ? "" : row["value"].c_str();
    if (key == "IS_DYNAMIC_ENCRYPT") isEncrypted = row["value"] == "true";
    if (key == "LANGUAGE_TYPE_PLATFORM_SUFFIX" && row["value"] != kPlatformSuffix)
      throw ContentError(
          row.line, std::string("the value must be as in the names of the package's folders: ") + kPlatformSuffix);
    const std::string languages = fmt::format("{}", fmt::join(kLanguages, ","));
    if (key == "LANGUAGE_TYPES" && row["value"] != languages)
      throw ContentError(row.line, "LANGUAGE_TYPES must be " + languages + ", the languages of the game");
  });
  for (auto& [name, document] : files) {
    const base::Bytes text = base::asBytes(textOf(document));
    if (name == "dynamic" && isEncrypted)
      package.write("config/dynamic_enc.xml", core::XXTEA::encrypt(platform::deflateZlib(text), core::GameKey));
    else
      package.write("config/" + name + ".xml", text);
  }
}

void checkLetters(Package& package) {
  const fs::path file = package.content / "data/letters.tsv";
  const online::LetterTable table(
      readText(file), {std::begin(kLanguages), std::end(kLanguages)},
      online::LetterTable::itemNumbers(readText(package.content / "data/items.tsv")));
  for (auto& [line, what] : table.errors) package.reportError(file, line, what);
}

}  // namespace pack
