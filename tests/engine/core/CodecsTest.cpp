#include <gtest/gtest.h>

#include "engine/core/Base64.h"
#include "engine/core/LZW.h"
#include "engine/core/XXTEA.h"
#include "platform/data/Text.h"

using namespace core;

TEST(XXTEA, GivesAKnownResult) {
  EXPECT_EQ(
      Base64::encodeByteArray(XXTEA::encrypt(base::asBytes("Hello World! 你好，中国！"), "1234567890")),
      "QncB1C0rHQoZ1eRiPM4dsZtRi9pNrp7sqvX76cFXvrrIHXL6");
}

TEST(XXTEA, DecryptsWhatItHasEncrypted) {
  const std::string key = "0123456789abcdefghijklmnopqrstuv";
  for (std::size_t length = 0; length < 70; ++length) {
    base::Bytes plain(length, std::uint8_t(200 + length));
    base::Bytes secret = XXTEA::encrypt(plain, key);
    EXPECT_EQ(secret.size(), length ? (length + 3) / 4 * 4 + 4 : 0);
    EXPECT_EQ(XXTEA::decrypt(secret, key), plain);
    EXPECT_EQ(XXTEA::encrypt(plain, key.substr(0, 16)), secret);
  }
}

TEST(XXTEA, RejectsDamagedData) {
  base::Bytes secret = XXTEA::encrypt(base::asBytes("some plain text"), "key");
  EXPECT_FALSE(XXTEA::decrypt(secret, "another key"));
  for (std::size_t length = 1; length < secret.size(); ++length)
    EXPECT_FALSE(XXTEA::decrypt({secret.begin(), secret.begin() + std::ptrdiff_t(length)}, "key")) << length;
}

TEST(Base64, WritesBothAlphabetsAndReadsUnusualInput) {
  for (auto [plain, text] : {std::pair{"", ""}, {"a", "YQ=="}, {"ab", "YWI="}, {"abc", "YWJj"}, {"\xFB\xFF", "+/8="}}) {
    EXPECT_EQ(Base64::encode(plain), text);
    EXPECT_EQ(Base64::decode(text), plain);
  }
  EXPECT_EQ(Base64::encodeURLSafe("\xFB\xFF"), "-_8=");
  for (auto [text, plain] :
       {std::pair{"YW Jj\n", "abc"},
        {"YWI", "ab"},
        {"YWJjZ", "abc"},
        {"YQ==YWJj", "a"},
        {"=Y=WJj", "abc"},
        {"-/8", "\xFB\xFF"}})
    EXPECT_EQ(Base64::decode(text), plain) << text;
}

TEST(LZW, WritesOneCharacterForEachCode) {
  using Codes = std::u32string;
  const std::pair<const char*, Codes> cases[] = {
      {"", {}},
      {"xx", {120, 120}},
      {"aaaa", {97, 256, 97}},
      {"abababab", {97, 98, 256, 258, 98}},
      {"TOBEORNOTTOBEORTOBEORNOT", {84, 79, 66, 69, 79, 82, 78, 79, 84, 256, 258, 260, 265, 259, 261, 263}},
      {"ÿé", {255, 233}},
  };
  for (auto& [text, codes] : cases) {
    EXPECT_EQ(platform::codePoints(LZW::compress(text)), codes) << text;
    EXPECT_EQ(LZW::decompress(platform::utf8(codes)), text);
  }
}

TEST(LZW, HandlesLongTextsAndRejectsInvalidOnes) {
  std::string longText;
  for (unsigned i = 0; i < 200000; ++i) longText += char(32 + i * i % 89);
  EXPECT_EQ(LZW::decompress(LZW::compress(longText)), longText);

  std::u32string bomb(3000, U'a');
  for (char32_t i = 1; i < bomb.size(); ++i) bomb[i] = 255 + i;
  for (const std::u32string& codes : {std::u32string{256}, {97, 300}, {97, 98, 258}, bomb})
    EXPECT_FALSE(LZW::decompress(platform::utf8(codes)));
}
