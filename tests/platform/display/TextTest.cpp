// Layout and drawing of texts, with the game's fonts.
#include "platform/display/TextField.h"

#include <fmt/format.h>

#include <cmath>

#include "Sandbox.h"
#include "platform/display/Glyphs.h"
#include "platform/display/Painter.h"

using namespace platform;
using base::make, base::Ref;

namespace {

// Registers a font whose attributes the tests can tell apart: ink is the color of the outline,
// plain is the text color that gets no outline, and colours replaces ff00ff by ff3fa4.
struct Letters : Sandbox {
  void SetUp() override {
    Sandbox::SetUp();
    Files::setFolders(VELBROOK_ROOT "/package", folder / "storage");
    Font::registerFont(
        *Xml::parse(R"(<font><info face="Outlined" size="48"/>
      <letters scale="0.72" line="0.2" ink="4a1f42" plain="8a4f7c" colours="ff00ff=ff3fa4"/><typeface file="dosis.otf"/></font>)"),
        "assets/bitmapfont/");
  }
  // Fonts and rendered glyphs are shared by the whole program, so they are cleared before the next
  // test registers its own.
  void TearDown() override {
    Font::unregisterAll();
    forgetGlyphs();
    Sandbox::TearDown();
  }
  // The default box has room for one line of size 30. The text is centered unless a test changes
  // that.
  static Ref<TextField> field(const std::string& text, double width = 200, double height = 40) {
    return make<TextField>(width, height, text, "Outlined", 30, 0xFFFFFF);
  }
  // Divides by the height of a single line of the same font at size 30, so it only counts
  // correctly for texts of that size.
  static int lines(const TextField& text) { return int(std::lround(text.textHeight() / field("x")->textHeight())); }
  // Collects what would be drawn, without a window. The list is sorted before it is returned, as
  // the tests count draw calls and rely on the order of the vertices.
  static DrawList drawn(DisplayObject& tree, double scale = 1) {
    DrawList list;
    Painter(list, {scale, 0, 0, scale, 0, 0}).paint(tree);
    list.sort();
    return list;
  }
  // From the first letter's left edge to the last one's right edge.
  static std::pair<double, double> span(const DrawList& list) {
    // The limits start out reversed, so that the first vertex replaces both.
    double left = 1e9, right = -1e9;
    for (auto& vertex : list.vertices) {
      left = std::min(left, double(vertex.x));
      right = std::max(right, double(vertex.x));
    }
    return {left, right};
  }
};

}  // namespace

TEST_F(Letters, BreakIntoLinesThatFitTheBox) {
  struct Case {
    const char* text;
    int lines;
  } cases[] = {
      {"one line", 1},
      {"a few more words than fit", 2},
      {"one\ntwo\r\nthree\n\nfive", 5},
      {"中文没有空格也会在这里换行", 2},
      {"中文没有空格也会在。中文没有空格也会", 3},  // no line begins with a full stop
      {"nnnnnnnnn nnnnnnn nnnnnnn nnnnnnnnn", 2},
      {"nnnnnnnnn nnnnnnn\u00a0nnnnnnn nnnnnnnnn", 3},  // no line ends at a non-breaking space
  };
  // A line break written as two characters counts once, and an empty line counts too, which makes
  // five lines of the third text.
  for (auto& [text, count] : cases) {
    auto shown = field(text);
    EXPECT_EQ(lines(*shown), count) << text;
    EXPECT_LE(shown->textWidth(), 200.5) << text;
  }
  // A word wider than the box has no place to break, so it is split between its letters.
  auto longWord = field("nnnnnnnnnnnnnnnnnnnnnnnnn", 200, 90);
  EXPECT_EQ(lines(*longWord), 2);
  EXPECT_LE(longWord->textWidth(), 200.5);
  auto paragraph = field("a few more words than fit");
  // The height then follows the text instead of the 40 passed to the constructor.
  paragraph->setAutoHeight(true);
  EXPECT_EQ(paragraph->height(), paragraph->textHeight());
  paragraph->setText("one line");  // the height changes immediately
  EXPECT_EQ(lines(*paragraph), 1);
  EXPECT_EQ(paragraph->height(), paragraph->textHeight());
}

// Centered text breaks after a sentence or a comma if possible. Otherwise its lines get about the same length, but no
// word is broken for that.
TEST_F(Letters, HaveBalancedLinesIfCentered) {
  struct Case {
    const char *text, *balanced;
  } cases[] = {
      {"one more word than fits", "one more\nword than fits"},
      {"中文没有空格也会在这里", "中文没有空格\n也会在这里"},
      {"没有空格、病菌也会在这里", "没有空格、\n病菌也会在这里"},
      {"incomprehensible words", "incomprehensible\nwords"},
      {"short\nand much longer", "and much longer"},
      {"No, not this one! It bites", "No, not this one!\nIt bites"},
      {"Take it now, it's a gift for you", "Take it now,\nit's a gift for you"},
      {"Oh! Level 1.5 is open for you", "Oh! Level 1.5 is\nopen for you"},
  };
  for (auto& [text, balanced] : cases) {
    auto shown = field(text, 200, 90);
    // The width of a text is that of its longest line. Equal widths therefore show that the line
    // was broken at the same place as in the text with the explicit break.
    EXPECT_EQ(shown->textWidth(), field(balanced, 200, 90)->textWidth()) << text;
    shown->setAlign(Align::Left);
    // Aligned to the left, the text needs two lines as well, so balancing moves the break but adds
    // no line.
    EXPECT_EQ(lines(*shown), 2) << text;
  }
}

TEST_F(Letters, BreakWellIfNotCentered) {
  // The first text is broken automatically and the second has its breaks written out. As above,
  // they are compared by the width of their longest line.
  const std::pair<const char*, const char*> cases[] = {
      {"中文没有空格，也会在这里换行", "中文没有空格，\n也会在这里换行"},
      {"中文，没有空格，换行。", "中文，没有空格，\n换行。"},
      {"中文没有空格。也会，在这里换行", "中文没有空格。\n也会，在这里换行"},
      {"中文没有。空格也会在。这里换行", "中文没有。\n空格也会在。\n这里换行"},  // there is room for a third line
      {"中文没有空格也会，换", "中文没有空\n格也会，换"},  // the last line would have only one character
      {"中文没有空格也会在这", "中文没有空\n格也会在这"},
      {"中文没有空格也会在这里的", "中文没有空格也会在\n这里的"},
      {"Achoo! Bless you, dear Al", "Achoo! Bless\nyou, dear Al"},  // only centered text breaks after a sentence
      {"Seven germs moved in somewhere", "Seven germs moved\nin somewhere"},  // no word is alone in the last line
      {"Sue is gone. We look everywhere", "Sue is gone.\nWe look everywhere"},
      {"Sue is asleep again. Hurray!", "Sue is asleep again.\nHurray!"},
  };
  for (auto& [text, set] : cases) {
    auto shown = field(text, 200, 90), expected = field(set, 200, 90);
    // Both have to be changed, since fields are centered at first and centered text follows other
    // rules.
    for (auto& one : {shown, expected}) one->setAlign(Align::Left);
    EXPECT_EQ(shown->textWidth(), expected->textWidth()) << text;
  }
}

TEST_F(Letters, ShrinkUntilTheyFit) {
  auto text = field("Much too long for one line of this height");
  text->setShrink(true);
  EXPECT_LT(text->usedSize(), 30);
  EXPECT_LE(text->textWidth(), 200);
  // The box is 40 high; a little more is tolerated.
  EXPECT_LE(text->textHeight(), 42);
  text->setText("short");
  // Shrinking starts again from the size that was set, not from the last one that fitted.
  EXPECT_EQ(text->usedSize(), 30);
  text->setSize(TextField::kOwnSize);
  text->setBox(1000, 100);
  // With this constant the size comes from the description of the font, 48, and the larger box
  // leaves room for it.
  EXPECT_EQ(text->usedSize(), 48);
}

TEST_F(Letters, HaveALimitedSize) {
  auto text = field("x");
  text->setShrink(true);
  text->setSize(1e300);
  EXPECT_LE(text->textHeight(), 42);
  // Without shrinking, nothing but the limit itself keeps a size given in the markup from being
  // used.
  text->setShrink(false);
  text->setHtml("<font size='1e300'>x</font>");
  EXPECT_LT(text->textHeight(), 1000);
}

TEST_F(Letters, KeepOnlyHarmlessPartsOfHtml) {
  // The markup on the left must look like the plain text on the right. Character references become
  // characters, unknown ones and those outside Unicode vanish, and an ampersand or a less-than
  // sign that starts nothing stays. Block elements and list items begin new lines, and an
  // unfinished tag is dropped.
  std::pair<const char*, const char*> cases[] = {
      {"a &lt;b&gt; &amp; &#99;&#x64;", "a <b> & cd"},
      {"one<br>two<BR/>three", "one\ntwo\nthree"},
      {"<p>one</p><p>two<p>three", "one\ntwo\nthree"},
      {"one<ul>\n  <li>two</li>\n  <li><b>three</b></li><li>four</li></ul>five", "one\ntwo\nthree\nfour\nfive"},
      {"<a href='http://x'>link</a> <img src=\"x\">", "link "},
      {"R&D; 100% &", "R 100% &"},
      {"&#0;&#xFFFFFF;x", "x"},
      {"x<font color=", "x"},
      {"x</b></font><", "x<"},
      {"1 < 2, I <3 <i>you", "1 < 2, I <3 you"},
      {"<font size=30 color=\"#FF0000\">x</font>", "x"},
  };
  for (auto& [html, plain] : cases) {
    auto shown = field("", 400, 200);
    shown->setHtml(html);
    // The width reveals missing or extra characters, and the height missing or extra lines. The
    // font size in the last case equals that of the field, so it changes neither.
    EXPECT_EQ(shown->textWidth(), field(plain, 400, 200)->textWidth()) << html;
    EXPECT_EQ(shown->textHeight(), field(plain, 400, 200)->textHeight()) << html;
  }
}

TEST_F(Letters, AreDrawnInOneCallAboveTheirOutlines) {
  auto stage = make<Stage>();
  for (const char* text : {"Moves: 12", "打败病菌", "박꽭님"}) stage->addChild(field(text));
  DrawList list = drawn(*stage);
  EXPECT_EQ(list.drawCalls(), 1);
  // Four vertices per quad, and two quads per letter, one for the outline and one for the letter.
  // The space in the first text has none, which leaves 8 letters.
  EXPECT_EQ(list.vertices.size(), 4u * 2 * (8 + 4 + 3));
  // The 8 outlines come first, with the red part of 4a1f42, and then the 8 white letters.
  // Otherwise an outline would cover the letter beside it.
  for (std::size_t i = 0; i < 16 * 4; ++i)  // the vertices of the first text
    EXPECT_EQ(list.vertices[i].color[0], i < 8 * 4 ? 0x4A : 0xFF);

  auto plain = field("ink");
  plain->setColor(0x8A4F7C);
  // In this color the letters have no outline, so there is one quad for each of the three.
  EXPECT_EQ(drawn(*plain).vertices.size(), 4u * 3);
  plain->setGlow(Glow{0, 2, 16, 1});
  EXPECT_EQ(drawn(*plain).vertices.size(), 4u * 6);
  // The glow adds one quad per letter and comes first, to lie below the letters. Its color is
  // black.
  EXPECT_EQ(drawn(*plain).vertices[0].color[0], 0);
  plain->setGlow(std::nullopt);
  plain->setColor(0xFF00FF);  // this font has its own shade of the color
  // Letters come after their outlines, so the last vertex belongs to a letter. Its green is the 3f
  // of ff3fa4 instead of 0.
  EXPECT_EQ(drawn(*plain).vertices.back().color[1], 0x3F);
}

TEST_F(Letters, FollowTheirAlignment) {
  auto text = field("HHH", 200, 40);
  // This color has no outline, which would make the drawn text wider than the letters.
  text->setColor(0x8A4F7C);
  struct Case {
    Align align;
    double left, right;  // empty space beside the text
  };
  double room = 200 - text->textWidth();
  for (auto& [align, left, right] :
       {Case{Align::Left, 0, room}, Case{Align::Center, room / 2, room / 2}, Case{Align::Right, room, 0}}) {
    text->setAlign(align);
    for (double scale : {1., 2.}) {
      auto [from, to] = span(drawn(*text, scale));
      // Dividing by the scale gives units of the field again. The tolerance covers the empty space
      // that belongs to the letters at their sides.
      EXPECT_NEAR(from / scale, left, 3);
      EXPECT_NEAR(200 - to / scale, right, 3);
    }
  }
  // At twice the scale, the letters are rendered with twice the resolution.
  auto textureWidth = [](const DrawList& list) { return list.vertices[1].u - list.vertices[0].u; };
  // Vertices 0 and 1 span the width of the first letter in the texture.
  EXPECT_NEAR(textureWidth(drawn(*text, 2)) / textureWidth(drawn(*text)), 2, 0.2);
}

TEST_F(Letters, CanBeDrawnWithThickerLines) {
  double widths[2], textWidths[2];
  for (int i : {0, 1}) {
    // Both rounds use the same name, so the second registration has to replace the first.
    const std::string font =
        fmt::format(R"(<font><info face="Thick"/><typeface file="dosis.otf" boldness="{}"/></font>)", i * 0.1);
    ASSERT_TRUE(Font::registerFont(*Xml::parse(font), "assets/bitmapfont/"));
    auto text = make<TextField>(200, 40, "H", "Thick", 30, 0xFFFFFF);
    auto [left, right] = span(drawn(*text));
    widths[i] = right - left;
    textWidths[i] = text->textWidth();
  }
  // A boldness of 0.1 at size 30 makes the letter 3 wider. The width used for layout stays the
  // same, so lines don't break differently.
  EXPECT_NEAR(widths[1], widths[0] + 3, 1);
  EXPECT_EQ(textWidths[1], textWidths[0]);
}

TEST_F(Letters, UseTheSystemsFontIfTheirsIsReleased) {
  auto text = field("switched"), system = make<TextField>(200, 40, "switched", "Verdana", 30);
  // This reference keeps the font itself alive, so the change below comes from unregistering it
  // and not from its destruction.
  Ref<Font> font = Font::find("Outlined");
  // The widths must differ at first, or their equality afterwards would prove nothing.
  EXPECT_NE(text->textWidth(), system->textWidth());
  Font::unregister("Outlined");
  EXPECT_EQ(text->textWidth(), system->textWidth());
  EXPECT_EQ(drawn(*text).vertices.size(), 4u * 8);  // without an outline
}

TEST_F(Letters, NeedAValidDescriptionOfTheFont) {
  // In turn: no name and no file, a file that doesn't exist, a file that is not a typeface, and a
  // path that leads out of the font folder. Registering must return false instead of throwing.
  for (const char* description :
       {"<font/>", "<font><info face='x'/><typeface file='none.otf'/></font>",
        "<font><info face='x'/><typeface file='StageTxtFnt.fnt'/></font>",
        "<font><info face='x'/><typeface file='../../../CMakeLists.txt'/></font>"})
    EXPECT_FALSE(Font::registerFont(*Xml::parse(description), "assets/bitmapfont/")) << description;
  // A failed registration must not leave an entry behind under its name.
  EXPECT_FALSE(Font::find("x"));
}
