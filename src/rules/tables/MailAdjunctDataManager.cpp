/*
 * Converts the JSON of an attachment into awards and two addresses. Items arrive as a record from
 * ID to count and leave as a list sorted by ID.
 */
#include "rules/tables/MailAdjunctDataManager.h"

#include <algorithm>

#include "base/Numbers.h"
#include "platform/data/Json.h"
#include "platform/data/Xml.h"

namespace tables {

std::optional<MailAdjunctData> MailAdjunctDataManager::transformJsonObjToAdjunctData(std::string_view json) {
  auto record = platform::parseJson(json);
  if (!record || !record->isRecord() || record->size() == 0) return std::nullopt;
  // Amounts are read as real numbers and lose their fraction, so 2.9 becomes 2.
  auto number = [](const base::Value& value) { return base::truncate(value.real()); };
  MailAdjunctData data;
  data.awardsCP = number((*record)[MAIL_ADJUNCT_OBJECT_KEY_CP]);
  data.awardsElixir = number((*record)[MAIL_ADJUNCT_OBJECT_KEY_ELIXIR]);
  data.awardsEnergy = number((*record)[MAIL_ADJUNCT_OBJECT_KEY_ENERGY]);
  data.awardsGifts = number((*record)[MAIL_ADJUNCT_OBJECT_KEY_GIFTS]);
  data.pushResUrl = (*record)[MAIL_ADJUNCT_OBJECT_KEY_PUSH_RES_URL].text();
  data.pushTagUrl = (*record)[MAIL_ADJUNCT_OBJECT_KEY_PUSH_TAG_URL].text();
  // For example, `{"12": 3}` gives three of item 12.
  for (auto& [id, count] : (*record)[MAIL_ADJUNCT_OBJECT_KEY_ITEMS].fields())
    data.awardsItems.push_back({platform::wholeNumber(id), number(count)});
  // Compares the IDs as numbers, so 9 comes before 10; as text, "10" would come first.
  std::sort(data.awardsItems.begin(), data.awardsItems.end(), [](auto& a, auto& b) { return a.ID < b.ID; });
  return data;
}

}  // namespace tables
