/*
 * Shows the stock of badges and follows it through the event for changed item counts. Colors and
 * items are tied by a fixed offset: color c is item kFirstBadge + c. Both the first display and
 * later changes go through updateBadge(), which compares the career's count with the one last
 * shown.
 */
#include "game/battleui/UIBadges.h"

#include "engine/core/GlobalEventManager.h"
#include "engine/forms/SimpleTipsManager.h"
#include "engine/forms/Sound.h"
#include "engine/media/FontManager.h"
#include "rules/profile/Progress.h"
#include "rules/tables/ShopDataManager.h"

namespace battleui {

void UIBadges::onCreate() {
  View::onCreate();
  for (int color = 0; color < kColors; ++color) {
    // Each color has two pictures: the even number for a badge in stock, the odd one for none.
    // Color 2 has 04 and 05. The place is looked up under the odd name.
    std::string name = fmt::format("IconSoldierSpecial_{:02}", 2 * color + 1);
    const base::Rect& place = drawing_.at(name).box;
    auto button = base::make<platform::Container>();
    button->name = name;
    button->setPosition(place.x, place.y);
    addChild(button);
    Box& box = boxes_[color];
    box.picture = base::make<media::Bitmap>(drawing_.atlas().picture(name));
    button->addChild(box.picture);
    box.count =
        base::make<platform::TextField>(place.width, 20, "", media::FontManager::BITMAP_FONT_STAGE_TXT, 24, 0xFFFFFF);
    box.count->setAlign(platform::Align::Right);
    box.count->setY(place.height - 18);
    box.count->setTouchable(false);
    button->addChild(box.count);
    int item = kFirstBadge + color;
    bind(button, [this, item] { offerBadge_(item); }, input::Press::Shrink, "");
    if (const auto* goods = tables::ShopDataManager::getShopDataByItemId(item))
      forms::SimpleTipsManager::registerDisplayObjTips(button.get(), goods->name, goods->description);
    // Needs the picture and the text field made above.
    updateBadge(color);
  }
  core::GlobalEventManager::add(
      this, profile::Player::EVENT_ITEM_COUNT_CHANGED, base::handler(this, &UIBadges::handle));
}

void UIBadges::updateBadge(int color) {
  Box& box = boxes_[color];
  int count = battle_.career->itemCount(kFirstBadge + color);
  // The start value of -1 never equals a real count, so the first call always fills the box.
  if (count == box.shownCount) return;
  bool changed = box.shownCount >= 0;
  box.shownCount = count;
  box.picture->setBitmapData(
      drawing_.atlas().picture(fmt::format("IconSoldierSpecial_{:02}", 2 * color + (count > 0 ? 0 : 1))));
  box.count->setText(count > 0 ? std::to_string(count) : "");
  // The first display isn't a change, so it gets no trail or sound. Later, both gains and losses
  // do.
  if (!changed) return;
  box.trail = base::make<media::TweenShadowVexel>(box.picture.get(), 100, 1500, 4);
  box.trail->start({.duration = 1000});
  forms::playSound("bgs_cell_generator");
}

void UIBadges::handle(int item) {
  int color = item - kFirstBadge;
  // The event comes for every kind of item; others would index outside boxes_.
  if (color < 0 || color >= kColors) return;
  updateBadge(color);
  // updateBadge() has just stored the new count, so 0 means that none is left.
  if (boxes_[color].shownCount == 0) profile::Progress::setFlag("soldierGuide");
}

}  // namespace battleui
