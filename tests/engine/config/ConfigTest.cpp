/*
 * Applies small XML documents to the static settings and checks how missing, empty and unusual
 * values are read. The settings persist from one `apply` to the next, so the order of the calls
 * matters, and some checks expect a value that was there before.
 */
#include <gtest/gtest.h>

#include "engine/config/Config.h"
#include "engine/config/ConfigDynamic.h"

using config::Config;
using config::ConfigDynamic;

TEST(Config, ReadsEachKeyByItsRule) {
  auto read = [](const char* text) { return *platform::Xml::parse(text); };
  Config::apply(
      read("<config><CLIENT_TERMINAL>-1</CLIENT_TERMINAL><IS_DYNAMIC_ENCRYPT> 0 </IS_DYNAMIC_ENCRYPT></config>"));
  EXPECT_EQ(Config::SCRIPT_PATH, "script/");  // keeps its value if the key is missing
  EXPECT_EQ(Config::XML_PATH, "");            // becomes empty if the key is missing
  // The -1 wraps around to the largest unsigned 32-bit number.
  EXPECT_EQ(Config::CLIENT_TERMINAL, 4294967295u);
  EXPECT_FALSE(Config::IS_DYNAMIC_ENCRYPT);
  // A missing key and the word "False" both count as true here; the 0 above counts as false even
  // with spaces around it.
  for (const char* settings : {"<config/>", "<config><IS_DYNAMIC_ENCRYPT>False</IS_DYNAMIC_ENCRYPT></config>"}) {
    Config::apply(read(settings));
    EXPECT_TRUE(Config::IS_DYNAMIC_ENCRYPT) << settings;
  }
  Config::apply(read("<config><IS_DYNAMIC_ENCRYPT/></config>"));
  EXPECT_FALSE(Config::IS_DYNAMIC_ENCRYPT);

  ConfigDynamic::apply(
      read("<config><LANGUAGE_TYPES>en, cn</LANGUAGE_TYPES><IS_OPENING_MOVIE_OPEN>1</IS_OPENING_MOVIE_OPEN>"
           "<CLIENT_REQUEST_RETRY_TIME>12.9</CLIENT_REQUEST_RETRY_TIME></config>"));
  // The text is split at the comma alone, so the space stays in " cn".
  EXPECT_EQ(ConfigDynamic::LANGUAGE_TYPES, (std::vector<std::string>{"en", " cn"}));
  EXPECT_FALSE(ConfigDynamic::IS_OPENING_MOVIE_OPEN);
  EXPECT_TRUE(ConfigDynamic::IS_NEWER_GUIDE_OPEN);
  EXPECT_EQ(ConfigDynamic::CLIENT_REQUEST_RETRY_TIME, 12u);
  EXPECT_EQ(ConfigDynamic::SNS_TIMEOUT_LIMIT, 0);
  EXPECT_EQ(ConfigDynamic::CLIENT_DATA_CACHE_SIZE, 0);
  EXPECT_EQ(ConfigDynamic::LANGUAGE_TYPE_PLATFORM_SUFFIX, "desktop");  // must not become empty, so it keeps its value
  EXPECT_FALSE(ConfigDynamic::CLIENT_HEARTBEAT_AUTO_LOGOUT);
  ConfigDynamic::apply(read("<config><LANGUAGE_TYPES/><CLIENT_DATA_CACHE_SIZE>50</CLIENT_DATA_CACHE_SIZE></config>"));
  // An empty element leaves the two languages from the previous call in place.
  EXPECT_EQ(ConfigDynamic::LANGUAGE_TYPES.size(), 2u);
}
