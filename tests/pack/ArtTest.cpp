/*
 * Packs small SVG drawings and reads the resulting place lists, atlases and textures back. A test
 * composes a drawing from snippets, writes it into a temporary content folder and packs it; the
 * packer's messages come back as text, which is empty on success. Content, package and cache stay
 * in place within a test, so packing twice also shows what the cache does to changed or faulty
 * drawings. Two tests skip the files and let `fillTexts` work on single text elements.
 */
#include <gtest/gtest.h>

#include <fstream>
#include <sstream>

#include "Sandbox.h"
#include "engine/texts/Languages.h"
#include "pack/art/Lettering.h"
#include "pack/art/Screens.h"
#include "platform/data/Picture.h"
#include "platform/data/Xml.h"

using namespace pack;

namespace {

// Packs a single screen, whose drawing is written by the test.
struct Art : Sandbox {
  void SetUp() override {
    Sandbox::SetUp();
    fs::create_directories(folder / "content/art/screens");
    // The real texts and typefaces are needed, since the tests use existing words such as WORD_GO
    // and measure their letters.
    for (const char* part : {"texts", "guide"})
      fs::copy(fs::path(VELBROOK_ROOT) / "content" / part, folder / "content" / part, fs::copy_options::recursive);
    // Lies beside the folder of the screens, which is why the drawings refer to it as `../ui.svg`.
    put("ui.svg", R"(<svg xmlns="http://www.w3.org/2000/svg" width="99" height="99">
<symbol id="board" viewBox="0 0 30 30" data-slice="10 10 10 10"><rect width="30" height="30" fill="#ff0000"/></symbol></svg>)");
  }

  // Replaces an older file of this name. The stream is a temporary object, so the file is complete
  // and closed when the statement ends.
  void put(const std::string& name, const std::string& text) { std::ofstream(folder / "content/art" / name) << text; }
  template <class... Parts>
  void writeDrawing(const Parts&... parts) {
    std::string text = "<svg xmlns=\"http://www.w3.org/2000/svg\" viewBox=\"0 0 960 640\" data-atlas=\"box/Box\">\n";
    ((text += parts), ...);
    put("screens/Box.svg", text + "</svg>");
  }
  std::string pack() {
    // A new package for each call, but over the same folders. What an earlier call has cached is
    // therefore found again.
    Package package(folder / "content", folder / "package", folder / "cache");
    testing::internal::CaptureStderr();
    writeScreens(package);
    return testing::internal::GetCapturedStderr();
  }
  // A file that can't be parsed gives an empty document. The checks then fail on missing pictures.
  platform::Xml atlas(const std::string& file) {
    return platform::Xml::parse(readText(folder / "package" / file)).value_or(platform::Xml());
  }
};

// The circle covers 40 to 60 by 30 to 50, and its frame 30 to 70 by 20 to 60. This leaves a margin
// of 10 on every side for the packer to trim.
constexpr const char* kDot =
    R"svg(<g transform="translate(5,7)"><circle id="dot" cx="50" cy="40" r="10" fill="#00ff00" data-frame="30 20 40 40"/></g>
)svg";
// The slice given here takes the place of the one in the symbol, and ends up in the list of
// places.
constexpr const char* kBoard =
    R"(<use id="board" data-slice="8 8 4 4" href="../ui.svg#board" x="100" y="200" width="80" height="60"/>
)";
// A lettered group looks different in each language, so its picture goes into the atlases of the
// languages instead of the common one.
constexpr const char* kWord =
    R"(<g id="word" class="lettered" data-frame="300 300 120 40"><text data-text="WORD_START" x="360" y="330" font-size="24" text-anchor="middle">x</text></g>
)";

}  // namespace

TEST_F(Art, ScreenBecomesAtlasesAndPlaces) {
  writeDrawing("<g data-place=\"card\" data-frame=\"0 0 90 90\">", kDot, "</g>", kBoard, kWord);
  EXPECT_EQ(pack(), "");
  // A line holds path, x, y, width, height, both scales and, if there is one, the slice. The dot
  // is at 35, 27: its frame begins at 30, 20, and the group moves it by 5, 7. Its path includes
  // the place around it.
  EXPECT_EQ(
      readText(folder / "package/assets/places/Box.txt"),
      "\tcard\t0\t0\t90\t90\t1\t1\n\tcard/"
      "dot\t35\t27\t40\t40\t1\t1\n\tboard\t100\t200\t80\t60\t1\t1\t8 8 4 4\n\tword\t300\t300\t120\t40\t1\t1\n");

  // The image of the dot is trimmed to its visible pixels. `frameWidth` and `frameX` describe the original frame.
  auto pictures = atlas("assets/box/Box.xml").children("SubTexture");
  // Board and dot. The word is missing here because it is lettered.
  ASSERT_EQ(pictures.size(), 2u);
  auto dot = pictures[1];
  // A missing attribute becomes -1, which none of the checks below accepts.
  auto number = [&](const char* name) { return std::stod(dot.attribute(name, "-1")); };
  EXPECT_EQ(dot.attribute("name", ""), "dot");
  EXPECT_EQ(number("frameWidth"), 40);
  EXPECT_NEAR(number("width"), 20, 1);
  // Negative, because the trimmed picture begins 10 units inside its frame.
  EXPECT_NEAR(number("frameX"), -10, 0.5);

  std::string texture = readText(folder / "package/assets/box/Box.atf");
  auto picture = platform::decodePicture(base::asBytes(texture));
  ASSERT_TRUE(picture);
  EXPECT_EQ(picture->density, 2);
  // Converts units to pixels, two for each unit, and then to an index into the rows. 10 units from
  // the corner are 20 pixels.
  auto at = [&](double x, double y) { return picture->pixels[std::size_t(int(y * 2) * picture->width + int(x * 2))]; };
  // The center of the circle, which is 20 units wide after trimming.
  EXPECT_EQ(at(number("x") + 10, number("y") + 10), 0xFF00FF00);

  for (const char* language : texts::kLanguages)
    EXPECT_EQ(
        atlas("language_" + std::string(language) + "_desktop/assets/box/BoxLanguge.xml").children("SubTexture").size(),
        1u);
  EXPECT_NE(
      readText(folder / "package/language_en_desktop/assets/box/BoxLanguge.atf"),
      readText(folder / "package/language_kr_desktop/assets/box/BoxLanguge.atf"));
}

TEST_F(Art, GroupsAreAsLargeAsTheirVisibleParts) {
  // The place is at 10 + 2 * 50 = 110 and 2 * 60 = 120. Its size stays 80 by 40, because the scale
  // has columns of its own. Samples lend a place their size, even without a fill, and a group
  // without parts gets zeros.
  writeDrawing(
      R"svg(<g data-place="yes" transform="translate(10,0) scale(2)"><use class="sample" href="../ui.svg#board" x="50" y="60" width="80" height="40"/></g>)svg",
      R"(<g data-place="row"><rect class="sample" x="5" y="6" width="70" height="80" fill="none"/></g>)",
      R"(<g data-place="empty"/>)");
  EXPECT_EQ(pack(), "");
  EXPECT_EQ(
      readText(folder / "package/assets/places/Box.txt"),
      "\tyes\t110\t120\t80\t40\t2\t2\n\trow\t5\t6\t70\t80\t1\t1\n\tempty\t0\t0\t0\t0\t1\t1\n");
}

TEST_F(Art, WordsAreCentered) {
  writeDrawing(
      R"(<g id="play" class="lettered" data-frame="300 300 120 40"><text data-text="WORD_PLAY_LEVEL" x="360" y="330" )",
      R"(font-family="Cherry Bomb" font-size="28" text-anchor="middle"/></g>)");
  EXPECT_EQ(pack(), "");
  for (const char* language : texts::kLanguages) {
    // This drawing has nothing but lettered pictures, so the atlas of a language is called `Box`,
    // not `BoxLanguge` as beside a common atlas.
    auto pictures = atlas(std::string("language_") + language + "_desktop/assets/box/Box.xml").children("SubTexture");
    ASSERT_EQ(pictures.size(), 1u);
    auto number = [&](const char* name) { return std::stod(pictures[0].attribute(name, "0")); };
    // The middle of the trimmed picture, measured in the frame, which is 120 wide. If the picture
    // were 80 wide and began at 20, `frameX` would be -20, and 40 + 20 = 60 would be the center.
    EXPECT_NEAR(number("width") / 2 - number("frameX"), 60, 2) << language;
  }
}

TEST_F(Art, OutlinesFillTheHolesOfLetters) {
  writeDrawing(
      R"(<text id="o" x="50" y="80" font-family="Cherry Bomb" font-size="60" stroke="#4a1f42" stroke-width="20">o</text>)");
  EXPECT_EQ(pack(), "");
  auto picture = platform::decodePicture(base::asBytes(readText(folder / "package/assets/box/Box.atf")));
  auto area = atlas("assets/box/Box.xml").children("SubTexture").at(0);
  // The middle in pixels, at two pixels for each unit: 2 * (corner + size / 2) = 2 * corner +
  // size. A corner at 3 and a size of 50 lead to 56.
  auto middle = [&](const char* corner, const char* size) {
    return std::size_t(2 * std::stod(area.attribute(corner, "0")) + std::stod(area.attribute(size, "0")));
  };
  ASSERT_TRUE(picture);
  // The middle of an "o" is its hole. It must have the opaque color of the outline, with alpha in
  // the highest byte, followed by red, green and blue.
  EXPECT_EQ(picture->pixels[middle("y", "height") * std::size_t(picture->width) + middle("x", "width")], 0xFF4A1F42);
}

TEST_F(Art, PartsCanBelongToSomeLanguages) {
  // Both shapes belong to one picture. The attribute can name several languages, separated by
  // spaces.
  writeDrawing(
      R"(<g id="go" class="lettered" data-frame="0 0 60 60"><rect data-language="en" x="10" y="10" width="10" height="9"/>)"
      R"(<rect data-language="cn kr" x="10" y="10" width="30" height="9"/></g>)");
  EXPECT_EQ(pack(), "");
  // If shapes of other languages were drawn too, the English picture would be 30 wide instead of
  // 10.
  for (auto [language, width] : {std::pair{"en", 10}, {"cn", 30}, {"kr", 30}}) {
    auto pictures = atlas(std::string("language_") + language + "_desktop/assets/box/Box.xml").children("SubTexture");
    ASSERT_EQ(pictures.size(), 1u);
    EXPECT_NEAR(std::stod(pictures[0].attribute("width", "0")), width, 1) << language;
  }
}

TEST_F(Art, ChangedDelayReachesTheMovie) {
  // Between the two passes, nothing but the delay changes. The pictures stay the same, so a cache
  // that looks at them alone would keep the old 40.
  for (const char* delay : {"40", "80"}) {
    writeDrawing(
        kDot, kBoard, kWord, "<g data-frames=\"Blink\" data-delay=\"", delay,
        R"("><rect x="100" y="100" width="9" height="9"/><rect x="100" y="100" width="9" height="5"/></g>)");
    pack();
    EXPECT_EQ(atlas("assets/box/Box.xml").descendants("SubMovieInfo").at(0).attribute("delay", ""), delay);
  }
}

TEST_F(Art, WordsGetTypefacesThatHaveTheirLetters) {
  Package package(folder / "content", folder / "package", folder / "cache");
  const Texts texts(package);
  struct Case {
    const char *word, *language, *typeface, *weight;
  };
  // A word whose letters the requested typeface has keeps it, including accents and the ellipsis.
  // The Cyrillic, Greek and Chinese words change typeface and weight together. The Korean one gets
  // a second typeface behind the first and keeps its weight.
  for (const Case& c :
       {Case{"Début…", "en", "Cherry Bomb", "400"}, Case{"Начать", "en", "Noto Sans CJK SC", "900"},
        Case{"Αρχή", "en", "Noto Sans CJK SC", "900"}, Case{"开始", "cn", "Noto Sans CJK SC", "900"},
        Case{"시작", "kr", "Cherry Bomb, BM JUA", "400"}}) {
    pugi::xml_document document;
    pugi::xml_node word = document.append_child("text");
    word.append_attribute("font-family") = "Cherry Bomb";
    word.append_attribute("font-weight") = "400";
    word.text() = c.word;
    fillTexts(document, texts, c.language);
    EXPECT_STREQ(word.attribute("font-family").value(), c.typeface) << c.word;
    EXPECT_STREQ(word.attribute("font-weight").value(), c.weight) << c.word;
  }
}

TEST_F(Art, WordsShrinkToTheirWidth) {
  Package package(folder / "content", folder / "package", folder / "cache");
  const Texts texts(package);
  // The first element is empty and gets its word by name, the second brings its own. Both are too
  // wide for 20 units at size 30.
  for (const char* word :
       {R"(<text data-text="WORD_GO" data-fit="20" font-size="30"/>)",
        R"(<text data-fit="20" font-size="30">English</text>)"}) {  // the same in all languages
    pugi::xml_document document;
    document.load_string(word);
    fillTexts(document, texts, "en");
    // The exact size depends on the typeface, so a clear reduction is enough.
    EXPECT_LT(document.first_child().attribute("font-size").as_double(), 25) << word;
    EXPECT_STRNE(document.first_child().child_value(), "") << word;
  }
}

TEST_F(Art, ErrorsNameTheirLine) {
  // An element and the message it must cause. The circle `big` covers 30 to 70 both ways, but its
  // frame reaches from 32 to 68 in height, so top and bottom are named and the sides are not. In
  // the path, the second shape begins at 530 - 20 = 510, above the frame that starts at 520.
  const std::pair<std::string, std::string> cases[] = {
      {R"(<use class="sample" href="../ui.svg#bord"/>)", "refers to ../ui.svg#bord, which doesn't exist"},
      {R"(<rect class="sampel"/>)", "unknown class sampel"},
      {R"(<use href="../ui.svg#board"/>)", "the game won't show this shape"},
      {R"(<text data-text="WORD_STRAT"/>)", "there is no text WORD_STRAT"},
      {R"(<text data-text="TEXT_TELL_USER_ENERGY_BOTTLE_REMAIN" data-fit="20" font-size="30"/>)",
       "TEXT_TELL_USER_ENERGY_BOTTLE_REMAIN gets too small to read in en: 23 letters, 1 fit"},
      {R"(<circle id="big" cx="50" cy="50" r="20" data-frame="30 32 40 36"/>)",
       "big is cut off by its frame: top, bottom"},
      {R"(<g id="go" class="lettered" data-frame="300 510 22 30"><text data-text="WORD_GO" x="304" y="530"/></g>)",
       "go is cut off by its frame in en: right (text WORD_GO: 3 letters, 1 fit)"},
      {R"(<g id="go" class="lettered" data-frame="300 520 50 30"><path d="M310,530h9v9h-9zm0,-20h9v5h-9z"/></g>)",
       "go is cut off by its frame in en: top"},
      {R"(<g transform="translate(5,7"/>)", "translate(5,7 has an unmatched bracket"},
      {R"(<rect id="dot" width="9" height="9"/>)", "the atlas box/Box has two pictures named dot"},
      {R"(<text data-field="count" data-font="black" data-size="30" font-size="30"/>)",
       "has the font size 30, but the game will use 24.0"},
      {R"(<rect data-place="count" width="9" height="9"/><text data-field="count"/>)",
       "count is the name of both a place and a text field"},
      {R"(<text data-field="count" data-font="basics"/>)", "unknown font basics"},
      {"<g></a>", "Start-end tags mismatch"},
  };
  for (auto& [element, message] : cases) {
    writeDrawing(kDot, kBoard, kWord, element, "\n");
    std::string errors = pack();
    // Searches for the message instead of comparing everything, since an element may cause further
    // messages.
    EXPECT_NE(errors.find("Box.svg:5: " + message), errors.npos) << errors;
    EXPECT_EQ(pack(), errors);  // reported again until it is fixed
  }
}
