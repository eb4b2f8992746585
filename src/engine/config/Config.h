#pragma once
// Settings that belong to a build, loaded from one XML file per class when the program starts. Code reads the fields
// directly. `Config` and `ConfigVersion` are complete before the game is created; `ConfigRateBox` may load a bit later.
#include <cstdint>
#include <string>

#include "platform/data/Xml.h"

namespace config {

struct Config {
  inline static std::string APP_NAME = "Velbrook";
  inline static std::string DYNAMIC_CONFIG_URL = "./config/dynamic.xml";
  inline static std::string VERSION_CONFIG_URL = "./config/version.xml";
  inline static std::string RATEBOX_CONFIG_URL = "./config/ratebox.xml";
  inline static bool IS_DYNAMIC_ENCRYPT = true;
  inline static bool IOS_MODE = false;
  inline static std::uint32_t CLIENT_TERMINAL = 0, PLATFORM_TERMINAL = 0;  // sent to the game service
  inline static std::string RES_ROOT;
  inline static std::string XML_PATH = "xml/xmlfile/", SCRIPT_PATH = "script/", ASSETS_PATH = "assets/",
                            MUSIC_PATH = "music/";

  // Not read from any file.
  inline static std::string EXCEL_PATH = "xml/excelfile/", LANGUAGE_PREFIX = "language";
  inline static bool IS_DEBUGGING = false;

  static void apply(const platform::Xml& document);
};

struct ConfigVersion {
  inline static std::string GAME_VERSION;
  static void apply(const platform::Xml& document);
};

struct ConfigRateBox {
  inline static std::int32_t MIN_LAUNCHES_TIL_PROMPT = 0, MIN_EVENTS_TIL_PROMPT = 2, MIN_DAYS_TIL_PROMPT = 0,
                             COOL_DOWN_DAYS = 1;
  inline static std::string RATE_PAGE_URL;  // page where players rate the game; if empty, they are never asked
  static void apply(const platform::Xml& document);
};

}  // namespace config
