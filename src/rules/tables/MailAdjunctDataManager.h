#pragma once
// What comes with a mail or a push message, as the game service writes it.
#include <optional>
#include <string>
#include <string_view>

#include "rules/tables/Awards.h"

namespace tables {

struct MailAdjunctData : Awards {
  std::string pushResUrl, pushTagUrl;  // a picture, and the page that a tap opens
};

struct MailAdjunctDataManager {
  static constexpr const char *MAIL_ADJUNCT_OBJECT_KEY_CP = "cp", *MAIL_ADJUNCT_OBJECT_KEY_ELIXIR = "elixir",
                              *MAIL_ADJUNCT_OBJECT_KEY_ENERGY = "energy", *MAIL_ADJUNCT_OBJECT_KEY_GIFTS = "gift",
                              *MAIL_ADJUNCT_OBJECT_KEY_ITEMS = "items",
                              *MAIL_ADJUNCT_OBJECT_KEY_PUSH_RES_URL = "resUrl",
                              *MAIL_ADJUNCT_OBJECT_KEY_PUSH_TAG_URL = "tagUrl";

  // Nothing when the text is no record, or an empty one.
  static std::optional<MailAdjunctData> transformJsonObjToAdjunctData(std::string_view json);
};

}  // namespace tables
