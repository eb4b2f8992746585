/*
 * Checks readers and writers of JSON, XML, text encodings, archives and pictures against small
 * inputs whose results are known. The tests go through tables of cases, or make a file in memory,
 * read it back and compare. Several files are also cut off or changed byte by byte, and must then
 * be refused or at least not crash the program. Only the unpacking test writes to disk, in a
 * temporary folder of its own.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <filesystem>

#include <jpeglib.h>  // included after cstdio, which it needs

#include "Archives.h"
#include "platform/data/Archive.h"
#include "platform/data/Json.h"
#include "platform/data/Picture.h"
#include "platform/data/Text.h"
#include "platform/data/Xml.h"

using namespace platform;
using base::Value;

TEST(Json, WritesWhatItHasReadAndRejectsErrors) {
  struct Case {
    const char* text;
    const char* written;  // null: the text isn't JSON
  } cases[] = {
      {"null", "null"},
      {"nul", nullptr},
      {"", nullptr},
      {" 7 ", "7"},
      {R"({"z":1,"a":[3,2,10],"n":null})", R"({"z":1,"a":[3,2,10],"n":null})"},
      {"9007199254740993", "9007199254740993"},
      {"[1.0, 2.50, 1e2]", "[1,2.5,100]"},
      {R"("ä\n\u0001")", R"("ä\n\u0001")"},
      {R"({"a":1)", nullptr}};
  for (auto& c : cases) {
    // 9007199254740993 is 2^53 + 1, which a double can't hold, so it comes back unchanged only if
    // whole numbers aren't kept as doubles.
    auto value = parseJson(c.text);
    ASSERT_EQ(value.has_value(), c.written != nullptr) << c.text;
    if (value) EXPECT_EQ(writeJson(*value), c.written);
  }
  // Besides being unfinished, this is nested 100000 levels deep. A parser that called itself for
  // each bracket could run out of stack before it noticed the end.
  EXPECT_FALSE(parseJson(std::string(100000, '[')));
  EXPECT_FALSE(writeJson(Value(std::nan(""))));
}

TEST(Xml, ReadsInDocumentOrder) {
  auto xml = Xml::parse(
      "\xEF\xBB\xBF<!-- first --><w:Book xmlns:w='urn:x'><w:Row b='2' a=''>  some <i>x</i> text </w:Row>"
      "<In><Row>two</Row></In></w:Book>");
  ASSERT_TRUE(xml);
  EXPECT_EQ(xml->localName(), "Book");
  EXPECT_EQ(xml->namespaceUri(), "urn:x");
  Xml row = xml->child("Row");
  EXPECT_EQ(row.attributes()[0].name, "b");
  EXPECT_EQ(row.attribute("a"), "");
  EXPECT_FALSE(row.attribute("c"));
  // Only the element's own text counts, not that of <i>. The ends are trimmed, but the spaces on
  // both sides of <i> stay.
  EXPECT_EQ(row.text(), "some  text");
  EXPECT_EQ(xml->descendants("Row").size(), 2u);
  EXPECT_EQ(xml->descendants("Row")[1].text(), "two");
  // A child that doesn't exist acts as an empty element, so calls can be chained without checks.
  EXPECT_EQ(xml->child("Nobody").child("at").text(), "");
}

TEST(Xml, ReportsErrorLinesAndLimitsDepthAndEntities) {
  std::string error;
  EXPECT_FALSE(Xml::parse("<a>\n<b></a>", &error));
  EXPECT_NE(error.find("line 2"), error.npos) << error;
  auto nested = [](int levels) {
    std::string text;
    for (int i = 0; i < levels; ++i) text += "<a>";
    for (int i = 0; i < levels; ++i) text += "</a>";
    return Xml::parse(text).has_value();
  };
  EXPECT_TRUE(nested(200));
  EXPECT_FALSE(nested(100000));  // refused, since functions that read the tree are recursive
  // Entities aren't expanded, so a small file can't become a huge text.
  auto bomb = Xml::parse("<!DOCTYPE a [<!ENTITY b 'xxxxxxxxxx'><!ENTITY c '&b;&b;&b;'>]><a>&c;</a>");
  // Expanded, `c` would have 30 characters, three times the ten of `b`. Refusing the whole
  // document is fine too, and counts as 0.
  EXPECT_LT(bomb ? bomb->text().size() : 0, 10u);
}

TEST(Xml, ReadsWholeNumbers) {
  struct Case {
    const char* text;
    int whole, leading;
  } cases[] = {
      {"007", 7, 7},
      {"-3.9", -3, -3},
      {" 12 ", 12, 12},
      {"12px", 0, 12},
      {"", 0, 0},
      {"1e3", 1000, 1},
      {"99999999999", 2147483647, 0}};
  // `wholeNumber` needs the whole text to be a number, drops the fraction and stops at the largest
  // int: "12px" gives 0 and "1e3" gives 1000. `leadingNumber` takes the digits at the start, so
  // these give 12 and 1, and digits that don't fit an int give 0.
  for (auto& c : cases) {
    EXPECT_EQ(wholeNumber(c.text), c.whole) << c.text;
    EXPECT_EQ(leadingNumber(c.text), c.leading) << c.text;
  }
  EXPECT_TRUE(std::isnan(realNumber("")));
}

TEST(Text, ConvertsEncodingsHashesAndColors) {
  // Characters below 256 become % with two digits, higher ones %u with four for each UTF-16 unit,
  // so the emoji needs two. A + stays as it is, unlike in form encoding, where it stands for a
  // space.
  EXPECT_EQ(escape("a b+ü中😀"), "a%20b+%FC%u4E2D%uD83D%uDE00");
  EXPECT_EQ(unescape("a%20b+%FC%u4E2D%uD83D%uDE00%zz%"), "a b+ü中😀%zz%");
  EXPECT_EQ(formEncode("a b&c=ü"), "a+b%26c%3D%C3%BC");
  EXPECT_EQ(formDecode("a+b%26c%3D%C3%BC%"), "a b&c=ü%");
  // FF FE marks little-endian UTF-16, so 2D 4E is read as 4E2D.
  EXPECT_EQ(decodeText({0xFF, 0xFE, 0x2D, 0x4E}), "中");
  EXPECT_EQ(
      decodeText({'a', 0xFF, 'b'}),
      "a\uFFFD"
      "b");
  EXPECT_EQ(md5(""), "d41d8cd98f00b204e9800998ecf8427e");
  EXPECT_EQ(md5("The quick brown fox jumps over the lazy dog"), "9e107d9d372bb6826bd81d3542a419d6");
  EXPECT_EQ(colorNumber("4a1f42"), 0x4A1F42u);
  // Three digits are short for six, with each one doubled: f08 means ff0088.
  EXPECT_EQ(colorNumber("#f08"), 0xFF0088u);
}

TEST(Text, LineBreaksRespectPunctuation) {
  // A line may break between two parts. Opening marks stay with what follows and closing marks
  // with what precedes them, so a line can't begin with a closing mark.
  std::vector<std::u32string> expected = {U"他",  U"说：", U"“好！”", U"（1）", U" ",
                                          U"two", U" ",    U"(of",    U" ",     U"them)"};
  EXPECT_EQ(splitForWrapping(U"他说：“好！”（1） two (of them)"), expected);
  for (char32_t closing : std::u32string_view(U"》」』】’…)"))
    EXPECT_EQ(splitForWrapping(std::u32string{U'好', closing, closing, U'的'}).size(), 2u) << std::uint32_t(closing);
}

TEST(Archive, IsRejectedIfAnEntryLeavesTheFolder) {
  auto folder = std::filesystem::temp_directory_path() / ("velbrook-unzip-" + std::to_string(getpid()));
  std::filesystem::remove_all(folder);  // a killed run may have left it
  std::string error;
  for (const char* bad : {"../out.txt", "/out.txt", "a/../../out.txt", "..\\out.txt", "c:out.txt"}) {
    // The good entry comes first, so the folder would already exist if names were checked only
    // while unpacking.
    auto zip = Zip::open(zipOf({{"good.txt", "1"}, {bad, "2"}}));
    ASSERT_TRUE(zip);
    EXPECT_FALSE(zip->unpack(folder, &error)) << bad;
    EXPECT_FALSE(std::filesystem::exists(folder)) << bad;
  }
  auto zip = Zip::open(zipOf({{"b/one.txt", "1"}, {"a.txt", "two"}}));
  EXPECT_EQ(zip->entries()[0].name, "b/one.txt");
  EXPECT_EQ(base::asText(*zip->read("a.txt")), "two");
  EXPECT_FALSE(zip->read("A.TXT"));
  EXPECT_TRUE(zip->unpack(folder));
  EXPECT_EQ(std::filesystem::file_size(folder / "b/one.txt"), 1u);
  std::filesystem::remove_all(folder);
}

// Archives are cut off at every length and changed at every byte. None may crash the program, or be read with other
// content.
TEST(Archive, IsRejectedIfDamaged) {
  std::string text = "the same words, the same words, the same words";
  base::Bytes packed = deflateZlib(base::asBytes(text)), zip = zipOf({{"a.txt", text}});
  EXPECT_EQ(inflateZlib(packed), base::asBytes(text));
  EXPECT_EQ(inflateRaw(deflateRaw(base::asBytes(text))), base::asBytes(text));
  for (std::size_t i = 0; i < packed.size(); ++i) {
    EXPECT_FALSE(inflateZlib({packed.begin(), packed.begin() + std::ptrdiff_t(i)}));
    base::Bytes damaged = packed;
    damaged[i] ^= 0x55;
    EXPECT_FALSE(inflateZlib(damaged)) << i;
  }
  for (std::size_t i = 0; i < zip.size(); ++i) {
    EXPECT_FALSE(Zip::open({zip.begin(), zip.begin() + std::ptrdiff_t(i)}));
    base::Bytes damaged = zip;
    damaged[i] ^= 0x55;
    // The changed byte may be in a field that doesn't affect the content, so the archive may still
    // open. Whatever can be read must then be the old text.
    if (auto opened = Zip::open(damaged))
      if (auto content = opened->read("a.txt")) EXPECT_EQ(base::asText(*content), text) << i;
  }
  base::Bytes bomb = deflateZlib(base::Bytes(10 << 20));
  EXPECT_FALSE(inflateZlib(bomb, 1 << 20));
}

TEST(Picture, IsTheFirstFrameOfAGif) {
  // An interlaced image of 2 x 9 pixels. Their color is (x + y) % 4, where 0 is transparent. After it, the file claims
  // to have another frame of 65535 x 65535.
  constexpr char kFile[] =
      "\x47\x49\x46\x38\x39\x61\x02\x00\x09\x00\x81\x00\x00\x00\x00\x00\xFF\x00\x00\x00\xFF\x00\x00\x00"
      "\xFF\x21\xF9\x04\x01\x00\x00\x00\x00\x2C\x00\x00\x00\x00\x02\x00\x09\x00\x40\x02\x0B\x44\x88\x10"
      "\xA1\x46\x8D\x11\x07\x46\x1C\x0A\x00\x2C\x00\x00\x00\x00\xFF\xFF\xFF\xFF\x00\x02";
  constexpr std::uint32_t kColors[] = {0, 0xFFFF0000, 0xFF00FF00, 0xFF0000FF};
  std::string file(kFile, sizeof kFile - 1);
  auto picture = decodePicture(base::asBytes(file));
  ASSERT_TRUE(picture);
  ASSERT_EQ(picture->pixels.size(), 18u);
  // i % 2 is x and i / 2 is y. Pixel 7 is at (1, 3), so its color number is 4 % 4 = 0, which is
  // transparent.
  for (std::size_t i = 0; i < 18; ++i) EXPECT_EQ(picture->pixels[i], kColors[(i % 2 + i / 2) % 4]) << i;
  for (std::size_t i = 0; i < 50; ++i) EXPECT_FALSE(decodePicture(base::asBytes(file.substr(0, i)))) << i;
}

TEST(Picture, IsNotReadFromATruncatedJpeg) {
  jpeg_compress_struct jpeg;
  jpeg_error_mgr errors;
  unsigned char* memory = nullptr;
  unsigned long size = 0;
  jpeg.err = jpeg_std_error(&errors);
  jpeg_create_compress(&jpeg);
  // libjpeg allocates the memory and may replace it as the file grows. The pointer and size are
  // final only after `jpeg_finish_compress`, and the caller has to free the memory.
  jpeg_mem_dest(&jpeg, &memory, &size);
  jpeg.image_width = jpeg.image_height = 64;
  jpeg.input_components = 3;
  jpeg.in_color_space = JCS_RGB;
  jpeg_set_defaults(&jpeg);
  jpeg_start_compress(&jpeg, TRUE);
  for (int y = 0; y < 64; ++y) {
    unsigned char row[64 * 3];
    for (int i = 0; i < 64 * 3; ++i) row[i] = i % 3 ? 0 : 255;
    unsigned char* line = row;
    jpeg_write_scanlines(&jpeg, &line, 1);
  }
  jpeg_finish_compress(&jpeg);
  jpeg_destroy_compress(&jpeg);
  base::Bytes file(memory, memory + size);
  std::free(memory);

  auto picture = decodePicture(file);
  ASSERT_TRUE(picture);
  EXPECT_EQ(picture->width, 64);
  EXPECT_GT(picture->pixels[100] >> 16 & 255, 250u);
  EXPECT_LT(picture->pixels[100] & 255, 5u);
  EXPECT_FALSE(decodePicture(file.data(), size - 20));
  file.insert(file.end() - 2, {0x11, 0x22});  // garbage before the end marker is ignored
  EXPECT_TRUE(decodePicture(file));
}

TEST(Picture, KeepsItsPixelsInEachFormatAndSurvivesDamage) {
  Picture picture(3, 2);
  picture.pixels = {0xFFFF0000, 0x80400020, 0, 0xFF00FF00, 0xFFFFFFFF, 0x01010101};
  picture.density = 2;
  base::Bytes packed = packPicture(picture), png = encodePng(picture);
  EXPECT_EQ(decodePicture(packed)->pixels, picture.pixels);
  EXPECT_EQ(decodePicture(packed)->density, 2);
  EXPECT_EQ(decodePicture(png, 3)->pixels, picture.pixels);
  EXPECT_FALSE(decodePicture(png, 2));  // too wide
  for (const base::Bytes& bytes : {packed, png})
    for (std::size_t i = 0; i < bytes.size(); ++i) {
      // The last 12 bytes may be missing, since a PNG ends with a chunk of that size that holds no
      // pixels. Anything shorter must be refused.
      EXPECT_FALSE(i < bytes.size() - 12 && decodePicture(bytes.data(), i)) << i;
      base::Bytes damaged = bytes;
      damaged[i] ^= 0xFF;
      // A changed byte may still give a picture, so the result is ignored. The call just has to
      // return.
      decodePicture(damaged);
    }

  Picture page(4, 2, 0xFF000000);
  page.pixels[0] = page.pixels[1] = 0xFF0000FF;
  page.density = 2;
  base::Bytes both = packPicture(page, true);
  EXPECT_EQ(unpackPicture(both.data(), both.size())->pixels, page.pixels);
  auto small = unpackPicture(both.data(), both.size(), true);
  ASSERT_TRUE(small);
  EXPECT_EQ(small->density, 1);
  // Each pixel is the mean of 2 x 2 pixels. The left one comes from two blue and two black ones:
  // (255 + 255) / 4 = 127.5, rounded up to 0x80.
  EXPECT_EQ(small->pixels, (std::vector<std::uint32_t>{0xFF000080, 0xFF000000}));
  EXPECT_FALSE(unpackPicture(both.data(), both.size() - 1, true));
  EXPECT_EQ(unpackPicture(packed.data(), packed.size(), true)->pixels, picture.pixels)
      << "without a small version, the full one is returned";

  EXPECT_FALSE(decodePicture(base::asBytes("GIF89a nothing")));
  EXPECT_FALSE(decodePicture(base::asBytes("\xFF\xD8\xFF nothing")));
}
