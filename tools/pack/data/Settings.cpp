#include "pack/data/Settings.h"

#include <map>

#include "engine/core/GameKey.h"
#include "engine/core/XXTEA.h"
#include "pack/Mistake.h"
#include "pack/data/Element.h"
#include "pack/data/Texts.h"
#include "platform/data/Archive.h"

namespace pack {

void writeSettings(Package& package) {
  const SourceTable table(package, package.content / "data/config.tsv");
  std::map<std::string, pugi::xml_document> files;
  bool secret = false;
  table.each([&](const SourceTable::Row& row) {
    auto& document = files[row["file"]];
    if (!document.first_child()) document.append_child("config");
    const std::string& key = row["key"];
    if (document.first_child().child(key.c_str())) throw Mistake(row.line, key + " stands twice");
    add(document.first_child(), key.c_str()).text() = row.none("value") ? "" : row["value"].c_str();
    if (key == "IS_DYNAMIC_ENCRYPT") secret = row["value"] == "true";
    if (key == "LANGUAGE_TYPE_PLATFORM_SUFFIX" && row["value"] != kSuffix)
      throw Mistake(row.line, std::string("the package's folders end in ") + kSuffix);
  });
  for (auto& [name, document] : files) {
    const base::Bytes text = base::asBytes(textOf(document));
    if (name == "dynamic" && secret)
      package.write("config/dynamic_enc.xml", core::XXTEA::encrypt(platform::deflateZlib(text), core::GameKey));
    else
      package.write("config/" + name + ".xml", text);
  }
}

}  // namespace pack
