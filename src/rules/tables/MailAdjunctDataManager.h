#pragma once
// The attachment of a mail or of a notice from the operator, which the game service sends as JSON.
#include <optional>
#include <string>
#include <string_view>

#include "rules/tables/Awards.h"

namespace tables {

struct MailAdjunctData : Awards {
  std::string pushResUrl, pushTagUrl;  // an image, and the page that opens on a tap
};

struct MailAdjunctDataManager {
  static constexpr const char *MAIL_ADJUNCT_OBJECT_KEY_CP = "cp", *MAIL_ADJUNCT_OBJECT_KEY_ELIXIR = "elixir",
                              *MAIL_ADJUNCT_OBJECT_KEY_ENERGY = "energy", *MAIL_ADJUNCT_OBJECT_KEY_GIFTS = "gift",
                              *MAIL_ADJUNCT_OBJECT_KEY_ITEMS = "items",
                              *MAIL_ADJUNCT_OBJECT_KEY_PUSH_RES_URL = "resUrl",
                              *MAIL_ADJUNCT_OBJECT_KEY_PUSH_TAG_URL = "tagUrl";

  // Returns nothing if the text isn't a JSON object, or if the object is empty.
  static std::optional<MailAdjunctData> transformJsonObjToAdjunctData(std::string_view json);
};

}  // namespace tables
