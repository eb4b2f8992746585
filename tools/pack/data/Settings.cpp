#include "pack/data/Settings.h"

#include <fmt/ranges.h>

#include <algorithm>
#include <map>

#include "engine/config/Setting.h"
#include "engine/core/GameKey.h"
#include "engine/core/XXTEA.h"
#include "engine/texts/Languages.h"
#include "pack/ContentError.h"
#include "pack/data/Element.h"
#include "pack/data/Texts.h"
#include "platform/data/Archive.h"
#include "platform/files/Request.h"
#include "rules/online/LetterTable.h"

namespace pack {
namespace {

// The files of settings, and what the game reads from them.
const struct {
  std::string_view name;
  std::span<const config::Setting> (*settings)();
} kFiles[] = {
    {"config", config::configSettings},
    {"version", config::versionSettings},
    {"ratebox", config::rateBoxSettings},
    {"dynamic", config::dynamicSettings},
};

// Reports settings that the game doesn't read, and values that it would misunderstand, such as TRUE instead of true.
void checkSetting(const SourceTable::Row& row) {
  const auto file = std::ranges::find(kFiles, row["file"], [](auto& one) { return one.name; });
  if (file == std::end(kFiles)) throw ContentError(row.line, "the game doesn't read settings from " + row["file"]);
  if (row["note"] == "unused") return;
  const auto settings = file->settings();
  const auto setting = std::ranges::find(settings, row["key"], &config::Setting::key);
  if (setting == settings.end()) throw ContentError(row.line, "the game doesn't read the setting " + row["key"]);
  if (!config::isValue(*setting, row["value"]))
    throw ContentError(
        row.line,
        fmt::format(
            "{} can't be {}: write {}", row["key"], row["value"],
            std::holds_alternative<bool*>(setting->field) ? "true or false" : "a whole number up to 2147483647"));
  const bool isPackFolder = row["key"].ends_with("_PACK_URL");
  if ((!isPackFolder && row["key"] != "GAME_SERVICE_URL") || row.isNone("value")) return;
  if (!platform::isSecure(row["value"])) throw ContentError(row.line, row["key"] + " must begin with https://");
  if (isPackFolder && !row["value"].ends_with('/')) throw ContentError(row.line, row["key"] + " must end with a slash");
}

}  // namespace

void writeSettings(Package& package) {
  const SourceTable table(package, package.content / "data/config.tsv");
  std::map<std::string, pugi::xml_document> files;
  bool isEncrypted = false;
  table.forEach([&](const SourceTable::Row& row) {
    checkSetting(row);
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
