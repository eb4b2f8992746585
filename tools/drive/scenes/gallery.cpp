// Test scene "gallery": a form from a layout file that has every kind of element. Its button switches the language.
#include "drive/Setup.h"
#include "engine/forms/FormBase.h"
#include "engine/media/FontManager.h"
#include "engine/media/MovieClip.h"
#include "engine/texts/LanguageManager.h"
#include "engine/texts/Languages.h"
#include "engine/texts/Text.h"
#include "platform/display/TextField.h"
#include "platform/files/Files.h"

namespace {

using platform::TextField;
using texts::LanguageManager, texts::Text;

// Base path without extension. The form adds .atf to it and the setup adds _LayoutInfo.xml, so the
// texture and the layout stay a pair.
constexpr const char* kAtlas = "gemui_vexel/formannouncement/FormAnnouncement";

// The code finds elements by the middle part of their names: `sprite_button` is `child("button")`,
// and `textField_title_basic_1_1` is `child("title")`. Renaming one here means changing `initForm`
// too. The movie has three frames, of which the second is empty. Colors are decimal numbers:
// 4857666 is 0x4A1F42.
constexpr std::string_view kLayout = R"(<UI_Info><UILayout>
<N className="[object Shape]" name="bitmap_back_bgNotebook_0" x="70" y="64"/>
<N className="[object Shape]" name="bitmap_lost_noSuchPicture_0" x="0" y="0"/>
<N className="[object Scacle9]" name="scale9_wide_tabOff_20_20_170_20" x="110" y="90" width="480" height="60"/>
<N className="[object Scacle9]" name="scale9_high_tabOff_20_20_170_20" x="610" y="90" width="120" height="240"/>
<N className="[object TextField]" name="textField_title_basic_1_1" x="110" y="90" Width="480" Height="60" FontSize="36" Color="16777215" Content=""/>
<N className="[object Sprite]" name="sprite_button" x="110" y="170"><ChildObject>
  <N className="[object Shape]" name="bitmap_face_btnClaim_0" x="0" y="0"/>
  <N className="[object Shape]" name="bitmap_word_wordClaim_1" x="20" y="10"/>
</ChildObject></N>
<N className="[object MovieClip]" name="movie_mail" x="380" y="165">
  <F><ChildObject><N className="[object Shape]" name="bitmap_icon_mailNew_0" x="0" y="0"/></ChildObject></F>
  <F/>
  <F><ChildObject><N className="[object Shape]" name="bitmap_icon_mailRead_0" x="0" y="0"/>
     <N className="[object Shape]" name="bitmap_word_wordMailOn_1" x="60" y="18"/></ChildObject></F>
</N>
<N className="Row" name="mailRow_first" x="110" y="360"><ChildObject>
  <N className="[object Shape]" name="bitmap_frame_boxItemFrame_0" x="0" y="0"/>
  <N className="[object TextField]" name="textField_words_basic_0_1" x="100" y="0" Width="400" Height="84" FontSize="28" Color="4857666" Content="mailRow"/>
</ChildObject></N>
<N className="[object TextField]" name="textField_a_stage_0_0" x="110" y="250" Width="240" Height="90" FontSize="26" Color="4857666" Content="Stage, left, top"/>
<N className="[object TextField]" name="textField_b_black_2_2" x="360" y="250" Width="230" Height="90" FontSize="26" Color="4857666" Content="Black, right, bottom" Bold="true"/>
<N className="[object TextField]" name="textField_c_impact_1_1" x="610" y="100" Width="120" Height="100" FontSize="80" Color="16777215" Content="VS"/>
<N className="[object TextField]" name="textField_d_let_1_1" x="610" y="210" Width="120" Height="100" FontSize="80" Color="16777215" Content="17"/>
</UILayout></UI_Info>)";

class Gallery : public forms::FormBase {
 public:
  Gallery() : FormBase(std::string(kAtlas) + ".atf", {.backdrop = false, .slide = 0, .seconds = 0, .silent = true}) {}

  // Loads fonts and texts first, as the game does when the language changes.
  static void show(const std::string& language) {
    // Set first, because the fonts and texts loaded next depend on it. The form is made only in
    // the innermost callback, when the loading of texts has reported back, so `initForm` can use
    // `Text`. The result of that loading is ignored.
    LanguageManager::CURRENT_LANGUAGE_TYPE = language;
    media::FontManager::initFont([] {
      Text::loadLanguageXML([](bool) {
        auto form = base::make<Gallery>();
        form->load([form] {});  // keeps the form alive until it is loaded
      });
    });
  }

 protected:
  void initForm() override {
    // This cast and the next ones rely on the layout: `title` has to be a text field and `mail` a
    // movie.
    dynamic_cast<TextField*>(child("title"))->setText(Text::TEXT_ARE_YOU_SURE_TO_EXIT);
    // Frames count from 1, so this shows the last one, with the icon for read mail and a word
    // beside it.
    dynamic_cast<media::MovieClip*>(child("mail"))->gotoAndStop(3);
    // Makes a second row from the layout's `mailRow` element and puts it 90 pixels below the
    // first. Only the copy gets a new text; the first row keeps the content from the layout.
    auto copy = createClassSpriteByName("mailRow");
    copy->setPosition(110, 450);
    dynamic_cast<TextField*>(copy->childByName("words"))->setText(Text::TEXT_ENERGY_ALREADY_FULL);
    addChild(copy);
    bind(child("button"), [this] {
      // The remainder leads from the last language back to the first. The index is captured by
      // value, so the callback of `close` doesn't need this form any more.
      int next = (texts::languageIndex(LanguageManager::CURRENT_LANGUAGE_TYPE) + 1) % texts::kLanguageCount;
      // A change of language builds a new form instead of replacing texts in the old one, so
      // `initForm` runs again with the new texts.
      close([next] { show(texts::kLanguages[next]); });
    });
  }
};

drive::Setup gallery("gallery", [] {
  // The layers come first, so that they are on the stage when the form opens.
  platform::Stage::current()->addChild(forms::Layers::build());
  // Writes the layout to the place of the installed assets, and has to do so before `show` starts
  // loading the form. An existing file with this name is replaced.
  platform::Files::write(
      platform::Files::Place::Installation, "assets/" + std::string(kAtlas) + "_LayoutInfo.xml",
      base::asBytes(kLayout));
  // The empty callbacks mean that the scene goes on without waiting for these two fonts.
  media::FontManager::registerStageTopicFont([] {});
  media::FontManager::registerCombosFont([] {});
  Gallery::show("en");
});

}  // namespace
