#include "game/effects/FlyItem.h"

#include "engine/forms/Input.h"
#include "engine/forms/Layers.h"
#include "engine/media/Bitmap.h"
#include "engine/media/FontManager.h"
#include "engine/resources/AssetTables.h"
#include "engine/resources/Places.h"
#include "game/common/MenuBar.h"
#include "platform/display/TextField.h"

namespace effects {
namespace {

using forms::Layer, forms::Layers;
using platform::Container, platform::Tween;
namespace prop = platform::prop;
namespace ease = platform::ease;

struct ItemKey {
  int item, key;
};
constexpr ItemKey kItemKeys[] = {
    {0, 2},                                                               // cell generator
    {1, 3},                                                               // ice age
    {2, 4},                                                               // super time
    {3, 5},     {4, 6},     {5, 7},     {6, 8},     {7, 9},     {8, 10},  // super soldiers
    {9, 23},                                                              // energy bottle
    {10, 21},                                                             // cell dice
    {11, 22},                                                             // cell bugle
    {12, 20},                                                             // sun energy
    {100, 18},  {101, 19},  {102, 17},                                    // iron, silver, golden hammer
    {1000, 26}, {1001, 27}, {1002, 24}, {1003, 25}, {1004, 28},           // items of challenges
};

// Where things fly that the menu has a place for. Everything else flies to the shop.
struct Home {
  int key;
  const char *state, *place;
};
constexpr Home kHomes[] = {
    {FlyItem::Gold, "", "IconCPPlus"},
    {FlyItem::Diamonds, "diamonds", "IconElixirPlus"},
    {FlyItem::Energy, "energy", "IconEnergyPlus"},
    {FlyItem::Gift, "", "gift"}};
constexpr base::Point kStart{290, 225};

base::Point homeOf(int key) {
  const auto& places = resources::Places::of("HudMenuMain-hub");
  auto middle = [](const base::Rect& box) { return base::Point{box.x + box.width / 2, box.y + box.height / 2}; };
  for (const Home& home : kHomes)
    if (home.key == key) return middle(places.at(home.place, home.state).box);
  return middle(places.at("shop/IconShop").box) + base::Point{common::menuButtonShift("shop"), 0};
}

// Makes an icon around its origin, with a text at a distance from its corner. `done` gets null when the icon can't be
// loaded.
void make(
    int key, const base::Rect& textBox, double size, const std::string& text,
    std::function<void(base::Ref<Container>, media::Bitmap*)> done) {
  resources::DataIconItemSmallResource.getSingleData(
      base::Scope::program(), std::uint32_t(key), [=](const base::Ref<platform::Texture>* texture) {
        if (!texture) return done(nullptr, nullptr);
        auto view = base::make<Container>();
        view->name = "fly";
        view->setTouchable(false);
        auto icon = base::make<media::Bitmap>(*texture);
        icon->setPosition(-icon->width() / 2, -icon->height() / 2);
        view->addChild(icon);
        auto field = base::make<platform::TextField>(
            textBox.width, textBox.height, text, media::FontManager::BITMAP_FONT_STAGE_TXT, size, 0xFFFFFF);
        field->setAlign(platform::Align::Left);
        field->setPosition(icon->x() + textBox.x, icon->y() + textBox.y);
        view->addChild(field);
        done(view, icon.get());
      });
}

}  // namespace

int FlyItem::getItemType(int itemID) {
  for (const ItemKey& row : kItemKeys)
    if (row.item == itemID) return row.key;
  return -1;
}

void FlyItem::show(
    int itemType, int count, std::function<void()> initCallback, std::function<void()> overCallback, double flyDuration,
    bool isCenter) {
  if (itemType < 0) return;
  if (initCallback) initCallback();
  make(
      itemType, {131, 69, 200, 65}, 64, "x" + std::to_string(count),
      [=](const base::Ref<Container>& view, media::Bitmap*) {
        auto over = [view, overCallback] {
          if (view) view->removeFromParent(true);
          if (overCallback) overCallback();
        };
        if (!view) return over();
        const base::Point& start = isCenter ? platform::kStageMiddle : kStart;
        view->setPosition(start.x, start.y);
        Layers::add(Layer::Effect, view);
        view->setScale(1.6);
        base::Point end = homeOf(itemType);
        Tween::to(view.get(), 0.5, {{prop::scale, 1}}, ease::bounceOut, {.completed = [=] {
                    Tween::to(
                        view.get(), flyDuration,
                        {{prop::x, end.x}, {prop::y, end.y}, {prop::alpha, 0.9}, {prop::scale, 0.7}}, ease::quadOut,
                        {.completed = over});
                  }});
      });
}

void FlyAward::show(int itemType, int count, base::Point pt, Options options) {
  std::string text = count == kNoText ? "" : options.prefixStr + std::to_string(count);
  bool toLayer = !options.parent;
  make(
      itemType, {64 + options.txtOffsetX, 21 + options.txtOffsetY, 150, options.txtFontSize}, options.txtFontSize, text,
      [=](const base::Ref<Container>& view, media::Bitmap*) {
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
        Tween::to(
            view.get(), 2, {{prop::y, view->y() - 100}, {prop::alpha, 0.75}}, ease::quadOut,
            {.completed = [view] { view->removeFromParent(true); }});
      });
}

void flyGain(int icon, int count, bool waits) {
  if (!waits) return FlyItem::show(icon, count, {}, {}, 0.6, true);
  FlyItem::show(icon, count, {}, [hold = forms::InputHold::take()] { hold.release(); });
}

void flyCost(int icon, int count) {
  constexpr base::Point kUnderGold{526, 150};  // and rises to it
  if (icon == FlyItem::GoldSpent) return FlyAward::show(icon, count, kUnderGold, {.prefixStr = "- "});
  FlyAward::show(icon, count, {30, 5}, {.prefixStr = "- ", .toStageCenter = true});
}

}  // namespace effects
