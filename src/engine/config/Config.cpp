/*
 * Connects the keys of three XML files to the static fields that they fill. Each table holds
 * pointers to the fields, so applying a document writes straight into the classes. The tables are
 * static because the returned spans only refer to them.
 */
#include "engine/config/Config.h"

#include "engine/config/Setting.h"

namespace config {

// The rule decides what a missing element does: without MUSIC_PATH the field keeps "music/", but
// without XML_PATH it becomes "". A missing IOS_MODE sets the flag to true, although it starts as
// false.
std::span<const Setting> configSettings() {
  static const Setting all[] = {
      {"APP_NAME", &Config::APP_NAME},
      {"DYNAMIC_CONFIG_URL", &Config::DYNAMIC_CONFIG_URL},
      {"VERSION_CONFIG_URL", &Config::VERSION_CONFIG_URL},
      {"RATEBOX_CONFIG_URL", &Config::RATEBOX_CONFIG_URL},
      {"IS_DYNAMIC_ENCRYPT", &Config::IS_DYNAMIC_ENCRYPT, Rule::TrueUnlessFalse},
      {"IOS_MODE", &Config::IOS_MODE, Rule::TrueUnlessFalse},
      {"CLIENT_TERMINAL", &Config::CLIENT_TERMINAL, Rule::Always},
      {"PLATFORM_TERMINAL", &Config::PLATFORM_TERMINAL, Rule::Always},
      {"RES_ROOT", &Config::RES_ROOT, Rule::Always},
      {"XML_PATH", &Config::XML_PATH, Rule::Always},
      {"SCRIPT_PATH", &Config::SCRIPT_PATH},
      {"ASSETS_PATH", &Config::ASSETS_PATH},
      {"MUSIC_PATH", &Config::MUSIC_PATH},
  };
  return all;
}

std::span<const Setting> versionSettings() {
  static const Setting all[] = {{"GAME_VERSION", &ConfigVersion::GAME_VERSION, Rule::Always}};
  return all;
}

std::span<const Setting> rateBoxSettings() {
  static const Setting all[] = {
      {"MIN_LAUNCHES_TIL_PROMPT", &ConfigRateBox::MIN_LAUNCHES_TIL_PROMPT},
      {"MIN_EVENTS_TIL_PROMPT", &ConfigRateBox::MIN_EVENTS_TIL_PROMPT},
      {"MIN_DAYS_TIL_PROMPT", &ConfigRateBox::MIN_DAYS_TIL_PROMPT},
      {"COOL_DOWN_DAYS", &ConfigRateBox::COOL_DOWN_DAYS},
      {"RATE_PAGE_URL", &ConfigRateBox::RATE_PAGE_URL},
  };
  return all;
}

// The `config::` is needed here, since a plain `apply` would find only the member function itself.
void Config::apply(const platform::Xml& document) { config::apply(configSettings(), document); }
void ConfigVersion::apply(const platform::Xml& document) { config::apply(versionSettings(), document); }
void ConfigRateBox::apply(const platform::Xml& document) { config::apply(rateBoxSettings(), document); }

}  // namespace config
