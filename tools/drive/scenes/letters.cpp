// Test scene "letters": text in the game's fonts, with several sizes, alignments and effects.
#include "drive/Setup.h"
#include "engine/texts/Languages.h"
#include "platform/display/Image.h"
#include "platform/display/TextField.h"
#include "platform/files/Files.h"

namespace {

using namespace platform;

// Registers the bitmap fonts from the installation, then fills the stage with sample texts, so the
// fonts must be read before the first text is made. Translucent frames behind the texts show the
// box that each was given, which makes alignment, shrinking and wrapping visible.
void readFont(const std::string& folder, const std::string& file) {
  auto bytes = Files::read(Files::Place::Installation, folder + "bitmapfont/" + file + ".fnt");
  // A file that can't be read counts as empty bytes, and a font is registered only if the parser
  // returns a document, so a missing font doesn't stop the scene.
  if (auto xml = Xml::parse(base::asText(bytes.value_or(base::Bytes()))))
    Font::registerFont(*xml, "assets/bitmapfont/");
}

drive::Setup letters("letters", [] {
  Stage& stage = *Stage::current();
  for (const char* file : {"StageTxtFnt", "IMAPCT", "Smudger LET"}) readFont("assets/", file);
  // For the code "cn" this reads language_cn_desktop/assets/bitmapfont/BitmapFont_cn.fnt.
  for (const char* code : texts::kLanguages)
    readFont(std::string("language_") + code + "_desktop/assets/", std::string("BitmapFont_") + code);
  // Added to the stage before the texts, so that frames stay behind them, even one that is added
  // last, like `measured`.
  auto frames = base::make<Container>();
  frames->addChild(base::make<Quad>(kStageWidth, kStageHeight, 0x35b9a8));
  stage.addChild(frames);
  auto text = [&](double x, double y, double w, double h, const char* words, const char* font, double size,
                  std::uint32_t color = 0xFFFFFF) {
    auto frame = base::make<Quad>(w, h, 0x000000, 0.12);
    frame->setPosition(x, y);
    frames->addChild(frame);
    auto field = base::make<TextField>(w, h, words, font, size, color);
    field->setPosition(x, y);
    stage.addChild(field);
    return field;
  };
  text(10, 10, 300, 50, "Moves: 12/20 ∞ 50%", "StageTxtFnt", 36);
  text(320, 10, 200, 50, "EN:40 x3", "StageTxtFnt", 30, 0xFF0000);
  text(530, 10, 260, 110, "V S", "Impact", 160);
  text(800, 10, 150, 110, "17", "Smudger LET", 120);
  text(10, 70, 500, 60, "打败所有病菌，医生！你真棒。", "BitmapFont_cn", 40);
  text(10, 140, 500, 60, "세균을 모두 물리쳐요, 박사님!", "BitmapFont_kr", 40);
  text(10, 210, 500, 40, "Player 玩家 플레이어 Ünïcödé", "black bold", 30, 0x4a1f42);
  auto first = text(530, 130, 200, 60, "Left top", "StageTxtFnt", 28);
  first->setAlign(Align::Left);
  first->setVerticalAlign(VerticalAlign::Top);
  auto corner = text(740, 130, 200, 60, "right bottom", "StageTxtFnt", 28);
  corner->setAlign(Align::Right);
  corner->setVerticalAlign(VerticalAlign::Bottom);
  text(530, 200, 200, 50, "This text is too long for its box and shrinks", "StageTxtFnt", 40)->setShrink(true);
  // The height of 10 is only a start value, which the automatic height replaces.
  auto paragraph = text(
      10, 260, 420, 10,
      "A wrapped paragraph with its measured height: the cells line up, the germs run away, and the "
      "doctor keeps his hat on.\nSecond part.",
      "StageTxtFnt", 32, 0x4a1f42);
  paragraph->setAlign(Align::Left);
  paragraph->setAutoHeight(true);
  // Reads the height after setAutoHeight, because before that it would still be the 10 from above.
  auto measured = base::make<Quad>(420, paragraph->height(), 0xFFFFFF, 0.2);
  measured->setPosition(10, 260);
  frames->addChild(measured);
  auto eastern =
      text(440, 260, 250, 180, "中文没有空格也会在正确的位置换行，标点不会出现在行首。", "BitmapFont_cn", 36, 0x4a1f42);
  eastern->setAlign(Align::Left);
  auto html = text(700, 260, 250, 180, "", "StageTxtFnt", 30);
  html->setHtml(
      "Plain <font color=\"#ffcb2e\">yellow</font> and <b>bold</b>, <u>underlined</u><br>a &lt;tag&gt; &amp; "
      "<i>italic</i> <font size='44'>BIG</font>");
  text(440, 450, 250, 60, "crisp glow", "black bold", 40)->setGlow(Glow{0, 2, 16, 1});
  text(700, 450, 250, 60, "soft glow", "black bold", 40)->setGlow(Glow{0, 6, 2, 1});
  double x = 10;
  // Widths grow with the size: 14 gives a field 36.4 wide, so the next one starts at 10 + 36.4 +
  // 10 = 56.4. The last one ends at 771.6.
  for (double size : {14, 18, 22, 26, 32, 40, 50, 64}) {
    text(x, 540, size * 2.6, 80, "Abg8", "StageTxtFnt", size);
    x += size * 2.6 + 10;
  }
});

}  // namespace
