#include "engine/config/Config.h"

#include "engine/config/Setting.h"

namespace config {

void Config::apply(const platform::Xml& document) {
  static const Setting settings[] = {
      {"APP_NAME", &APP_NAME},
      {"DYNAMIC_CONFIG_URL", &DYNAMIC_CONFIG_URL},
      {"VERSION_CONFIG_URL", &VERSION_CONFIG_URL},
      {"RATEBOX_CONFIG_URL", &RATEBOX_CONFIG_URL},
      {"IS_DYNAMIC_ENCRYPT", &IS_DYNAMIC_ENCRYPT, Rule::TrueUnlessFalse},
      {"IOS_MODE", &IOS_MODE, Rule::TrueUnlessFalse},
      {"CLIENT_TERMINAL", &CLIENT_TERMINAL, Rule::Always},
      {"PLATFORM_TERMINAL", &PLATFORM_TERMINAL, Rule::Always},
      {"RES_ROOT", &RES_ROOT, Rule::Always},
      {"XML_PATH", &XML_PATH, Rule::Always},
      {"SCRIPT_PATH", &SCRIPT_PATH},
      {"ASSETS_PATH", &ASSETS_PATH},
      {"MUSIC_PATH", &MUSIC_PATH},
  };
  config::apply(settings, document);
}

void ConfigVersion::apply(const platform::Xml& document) {
  static const Setting settings[] = {{"GAME_VERSION", &GAME_VERSION, Rule::Always}};
  config::apply(settings, document);
}

void ConfigRateBox::apply(const platform::Xml& document) {
  static const Setting settings[] = {
      {"MIN_LAUNCHES_TIL_PROMPT", &MIN_LAUNCHES_TIL_PROMPT},
      {"MIN_EVENTS_TIL_PROMPT", &MIN_EVENTS_TIL_PROMPT},
      {"MIN_DAYS_TIL_PROMPT", &MIN_DAYS_TIL_PROMPT},
      {"COOL_DOWN_DAYS", &COOL_DOWN_DAYS},
      {"RATE_PAGE_URL", &RATE_PAGE_URL},
  };
  config::apply(settings, document);
}

}  // namespace config
