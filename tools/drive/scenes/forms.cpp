// Test scene "forms": windows, questions, messages and effects that the game shows over its screens. The keys that show
// and remove them are in `handleKey`. The launch parameter "language=kr" selects the language.
#include <fmt/format.h>

#include "drive/Setup.h"
#include "engine/forms/FormBase.h"
#include "engine/forms/FormConfirm.h"
#include "engine/forms/HintMovie.h"
#include "engine/forms/IconTip.h"
#include "engine/forms/LoadingAction.h"
#include "engine/forms/PageIndex.h"
#include "engine/forms/SceneTransForm.h"
#include "engine/forms/SimpleTipsManager.h"
#include "engine/forms/Toast.h"
#include "engine/media/FontManager.h"
#include "engine/resources/ScreenAtlases.h"
#include "engine/texts/Text.h"
#include "game/battle/EffectHeartBroken.h"
#include "game/common/DescriptionBoard.h"
#include "game/common/FormConfirmShop.h"
#include "game/effects/FlyItem.h"
#include "game/effects/PopOutShow.h"
#include "platform/input/Keys.h"
#include "rules/shop/Purchase.h"
#include "rules/tables/ShopDataManager.h"

namespace {

using namespace forms;
using namespace common;
using namespace effects;
using battle::EffectHeartBroken;
using resources::HudMenuMainResourceManager, texts::Text;

// A small form opened with key F, to try loading a window and closing it by its own button.
class StageLimit : public FormBase {
 public:
  StageLimit() : FormBase("gemui_vexel/formstageopenlimit/FormStageOpenLimit.atf", {}) {}

 protected:
  void initForm() override {
    // The check lets the form open even if its layout has no such button; it then has no close
    // action from here.
    if (auto* close = child("btnClose")) bind(close, [this] { this->close(); });
  }
};

// These are names of pictures and also become the names of the objects, by which key X finds them
// again. `showGallery` pairs them by index with its corners, so a new icon needs a corner and a
// higher loop limit there.
constexpr const char* kIconsWithTips[] = {"IconShop", "IconUpgrade", "IconFunBook", "IconWarrior"};

void showToast(const std::string& text) { forms::toast(text); }

// Adds the picture to the base layer under its own name. Key X depends on both when it looks the
// picture up to remove its tips.
base::Ref<platform::DisplayObject> picture(const char* name, double x, double y) {
  auto picture = base::make<media::Bitmap>(HudMenuMainResourceManager.picture(name));
  picture->name = name;
  picture->setPosition(x, y);
  Layers::add(Layer::Base, picture);
  return picture;
}

void showGallery() {
  auto board = base::make<DescriptionBoard>();
  board->setPosition(135, 355);
  Layers::add(Layer::Base, board);
  // The arrows only show a toast. Nothing here selects another dot, so the third argument-free
  // test of paging is the toast itself.
  auto dots = base::make<PageIndex>(
      5, PageIndex::Arrows{.previous = [] { showToast("previous"); }, .next = [] { showToast("next"); }});
  dots->setPosition(480, 100);
  dots->setDotSelect(2);
  Layers::add(Layer::Base, dots);
  // Two tips for comparison: this one sets a bitmap font, while the one below leaves the font at
  // its default.
  auto tip = base::make<IconTip>(
      HudMenuMainResourceManager.picture("IconCP"), "3/12", 0,
      IconTip::Options{
          .textWidth = 120, .textHeight = 40, .textSize = 36, .textFont = media::FontManager::BITMAP_FONT_STAGE_TXT});
  tip->setPosition(300, 420);
  Layers::add(Layer::Base, tip);
  auto plain = base::make<IconTip>(
      HudMenuMainResourceManager.picture("IconElixir"), "outlined", 0,
      IconTip::Options{.textWidth = 120, .textHeight = 40, .textSize = 24});
  plain->setPosition(500, 420);
  Layers::add(Layer::Base, plain);
  Layers::add(Layer::Base, base::make<HintMovie>(base::Point{480, 250}, 200, 80));
  constexpr base::Point kCorners[] = {{0, 0}, {860, 250}, {0, 540}, {860, 540}};
  // The description falls back to an empty string if the texts contain no item tips, because index
  // 0 would not exist then.
  for (int i = 0; i < 4; ++i)
    SimpleTipsManager::registerDisplayObjTips(
        picture(kIconsWithTips[i], kCorners[i].x, kCorners[i].y).get(), Text::TEXT_WORD_PURCHASE,
        Text::ITEM_TIPS_DESCRIPTION.empty() ? "" : Text::ITEM_TIPS_DESCRIPTION[0].text);
}

// Captures the number by value, so that each toast tells which question was answered even when
// several are open.
void showQuestion(int number) {
  FormConfirm::show(
      fmt::format("{} {}", number, Text::TEXT_ASK_PURCHASE_ITEMS),
      {.yes = [number] { showToast(fmt::format("yes {}", number)); },
       .no = [number] { showToast(fmt::format("no {}", number)); }});
}

void showPurchase() {
  // The box is given as a function, so the form can build the picture when it needs it. The pivot
  // at half the width and full height makes the position refer to the bottom centre.
  FormConfirmShop::Goods goods{.box = [] {
    auto box = base::make<media::Bitmap>(resources::FormConfirmShopResourceManager.picture("ShopBoxBack"));
    box->setPivot(box->width() / 2, box->height());
    return box;
  }};
  FormConfirmShop::show(
      shop::purchaseQuestion("x", tables::ShopData::Gold, 5), [] { showToast("bought"); },
      [] { showToast("cancelled"); }, goods);
}

// Lives outside `handleKey`, because L starts the action and M ends it in a later call.
LoadingAction loadingAction;

void handleKey(const platform::KeyEvent& event) {
  switch (event.code) {
    case 'G':
      return showGallery();
    case 'F':
      return base::make<StageLimit>()->load([] { showToast("form"); });
    case 'C':
      // Asks three questions at once, to show how the form deals with requests that arrive while
      // another is open.
      for (int i : {1, 2, 3}) showQuestion(i);
      return;
    case 'P':
      return showPurchase();
    case 'R':
      return FormConfirmShop::removeForm();
    case 'T':
      SceneTransForm::show({});
      return;
    case 'U':
      return SceneTransForm::hide();
    case 'L':
      loadingAction = LoadingAction::start(500, Text::TEXT_WORD_PURCHASE);
      return;
    case 'M':
      return loadingAction.end();
    case 'H':
      return EffectHeartBroken::show([] { showToast("heart"); });
    case 'I':
      // The second argument depends on the key, so the items differ: key 23 gets 26.
      for (int key : {int(FlyItem::Gold), int(FlyItem::Diamonds), int(FlyItem::Gift), 23}) FlyItem::show(key, 3 + key);
      return FlyAward::show(FlyItem::DiamondsSpent, 20, {30, 5}, {.prefixStr = "- ", .toStageCenter = true});
    case 'W':
      return PopOutShow::setShowView(
          {{1, 10001, "Scene", "", 10, 0},
           {2, 11001, "Doctor", "", 10, 1},
           {3, 12002, "Flower", "", 10, 2},
           {3, 12003, "Flower", "", 10, 2}});
    case 'X':
      // The tips have to go before the layers are emptied, since the pictures are looked up by
      // name in the base layer.
      for (const char* name : kIconsWithTips)
        SimpleTipsManager::unregisterDisplayObjTips(Layers::of(Layer::Base)->childByName(name));
      // The coloured background was added to the stage directly and not to a layer, so it stays.
      for (Layer layer : {Layer::Base, Layer::Form, Layer::Confirm, Layer::Effect}) Layers::empty(layer);
  }
}

drive::Setup scene("forms", [] {
  platform::Stage::current()->addChild(
      base::make<platform::Quad>(platform::kStageWidth, platform::kStageHeight, 0x35B9A8));
  platform::Keys::down().add({base::Scope::program(), handleKey});
  // The toast "ready" reports that the resources have been initialised. Wait for it before
  // pressing G, which takes its pictures from this manager.
  drive::prepareScreens(
      [] { HudMenuMainResourceManager.initResource(base::Scope::program(), [] { showToast("ready"); }); });
});

}  // namespace
