/*
 * Builds an icon with a number beside it and animates it in one of two ways. `FlyItem` lets it pop
 * up and then sends it to a place looked up in the menu's layout, while `FlyAward` lets it rise
 * and fade where it is. Both use `makeIcon`, which loads for the whole program, so that a closing
 * form doesn't cancel the effect. `flyGain` and `flyCost` choose the start points, prefixes and
 * input hold for the usual cases.
 */
#include "game/effects/FlyItem.h"

#include "engine/forms/Input.h"
#include "engine/forms/Layers.h"
#include "engine/media/Bitmap.h"
#include "engine/media/FontManager.h"
#include "engine/resources/AssetTables.h"
#include "engine/resources/Places.h"
#include "game/common/MenuBar.h"
#include "platform/display/TextField.h"
#include "rules/profile/Codes.h"
#include "rules/tables/ItemPropertyManager.h"

namespace effects {
namespace {

using forms::Layer, forms::Layers;
using platform::Container, platform::Tween;
namespace prop = platform::prop;
namespace ease = platform::ease;

constexpr double kPopSeconds = 0.5, kFlightSeconds = 0.6, kEndScale = 0.7;
constexpr base::Point FLY_START_POINT_0{290, 225}, FLY_START_POINT_1{480, 320};

// The places in the menu to which icons fly. Icons that aren't in this table fly to the shop's button.
struct MenuTarget {
  int key;
  const char *state, *place;
};
constexpr MenuTarget kMenuTargets[] = {
    {FlyItem::Gold, "", "IconCPPlus"},
    {FlyItem::Diamonds, "diamonds", "IconElixirPlus"},
    {FlyItem::Hearts, "energy", "IconEnergyPlus"},
    {FlyItem::Gift, "", "gift"}};

// Returns the middle of the target's box. An empty `state` is passed on like any other, as the
// default argument does too.
base::Point targetOf(int key) {
  auto middleOf = [](const char* place, const char* state = "") {
    const base::Rect& box = resources::Places::of("HudMenuMain-hub").at(place, state).box;
    return base::Point{box.x + box.width / 2, box.y + box.height / 2};
  };
  for (const MenuTarget& target : kMenuTargets)
    if (target.key == key) return middleOf(target.place, target.state);
  // The shop's button can be shifted in the menu bar, so its place in the layout alone isn't
  // enough.
  return middleOf("shop/IconShop") + base::Point{common::menuButtonShift("shop"), 0};
}

// Creates an icon around the origin, with a text beside it. `textBox` is relative to the icon's corner. `done` receives
// null if the icon can't be loaded.
void makeIcon(
    int key, const base::Rect& textBox, double size, const std::string& text,
    std::function<void(base::Ref<Container>)> done) {
  resources::DataIconItemSmallResource.getSingleData(
      base::Scope::program(), std::uint32_t(key), [=](const base::Ref<platform::Texture>* texture) {
        if (!texture) return done(nullptr);
        auto view = base::make<Container>();
        view->name = "fly";
        view->setTouchable(false);
        auto icon = base::make<media::Bitmap>(*texture);
        icon->setPosition(-icon->width() / 2, -icon->height() / 2);
        view->addChild(icon);
        auto field = base::make<platform::TextField>(
            textBox.width, textBox.height, text, media::FontManager::BITMAP_FONT_STAGE_TXT, size, 0xFFFFFF);
        field->setAlign(platform::Align::Left);
        // `textBox` counts from the icon's corner, which lies at minus half its size. For an icon
        // of 100 x 80 and a box at (131, 69), the text starts at (81, 29).
        field->setPosition(icon->x() + textBox.x, icon->y() + textBox.y);
        view->addChild(field);
        done(view);
      });
}

}  // namespace

// The -1 for unknown items and other types makes `FlyItem::show` return without drawing anything.
int FlyItem::getItemType(int itemID) {
  const auto* item = tables::propertyOf(itemID);
  return item && item->type == profile::ItemConst::ITEM_TYPE_CONSUMABLES ? item->icon : -1;
}

void FlyItem::show(int itemType, int count, bool isCenter, std::function<void()> over) {
  // `over` isn't called in this case, so a caller that waits for it must pass a valid key.
  if (itemType < 0) return;
  makeIcon(itemType, {131, 69, 200, 65}, 64, "x" + std::to_string(count), [=](const base::Ref<Container>& view) {
    // Serves both the end of the flight and a failed load, so `over` runs either way.
    auto landed = [=] {
      if (view) view->removeFromParent(true);
      if (over) over();
    };
    if (!view) return landed();
    // Starts after the pop of 0.5 s and takes 0.6 s, so a gain is visible for 1.1 s. Icons that
    // start at shorter intervals overlap on their way.
    auto fly = [=] {
      const base::Point end = targetOf(itemType);
      Tween::to(
          view.get(), kFlightSeconds,
          {{prop::x, end.x}, {prop::y, end.y}, {prop::alpha, 0.9}, {prop::scale, kEndScale}}, ease::quadOut,
          {.completed = landed});
    };
    const base::Point& start = isCenter ? FLY_START_POINT_1 : FLY_START_POINT_0;
    view->setPosition(start.x, start.y);
    Layers::add(Layer::Effect, view);
    view->setScale(1.6);
    Tween::to(view.get(), kPopSeconds, {{prop::scale, 1}}, ease::bounceOut, {.completed = fly});
  });
}

void FlyAward::show(int itemType, int count, base::Point pt, Options options) {
  constexpr double kSize = 40;
  // Decided before loading, because `parent` is weak. If it was set but is gone when the icon
  // arrives, the icon is shown nowhere rather than on the top layer.
  bool toLayer = !options.parent;
  makeIcon(
      itemType, {64, 21, 150, kSize}, kSize, options.prefixStr + std::to_string(count),
      [=](const base::Ref<Container>& view) {
        if (!view) return;
        if (options.toStageCenter)
          view->setPosition(
              (platform::kStageWidth - view->width()) / 2 + pt.x, (platform::kStageHeight - view->height()) / 2 + pt.y);
        else
          view->setPosition(pt.x, pt.y);
        if (toLayer)
          Layers::add(Layer::Effect, view);
        else if (options.parent)
          options.parent->addChild(view);
        // Rises by 100 units within 2 s. The removal happens here even if the view was never added
        // to a container.
        Tween::to(
            view.get(), 2, {{prop::y, view->y() - 100}, {prop::alpha, 0.75}}, ease::quadOut,
            {.completed = [view] { view->removeFromParent(true); }});
      });
}

void flyGain(int icon, int count, bool isFromGift) {
  if (!isFromGift) return FlyItem::show(icon, count, true);
  // The hold is taken while the callback is being created, so input is off before the icon starts
  // to load. `show` calls back after the landing or a failed load, and both release it.
  FlyItem::show(icon, count, false, [hold = forms::InputHold::take()] { hold.release(); });
}

// Expects a positive `count`, since the minus sign comes from the prefix: 50 is shown as "- 50".
void flyCost(int icon, int count) {
  base::Point offset = icon == FlyItem::GoldSpent ? base::Point{90, 2} : base::Point{30, 5};
  FlyAward::show(icon, count, offset, {.prefixStr = "- ", .toStageCenter = true});
}

}  // namespace effects
