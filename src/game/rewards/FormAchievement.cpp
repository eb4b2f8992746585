/*
 * Loads the art of the medals page, then fills the page with a carousel of medal boxes and two
 * tabs. onCreate() chains two loads, the screen's atlas and then the medal icons, and only the
 * second callback ends the loading display and calls build(). onDisposed() clears the screen's
 * atlas before it calls the base class.
 */
#include "game/rewards/FormAchievement.h"

#include "engine/forms/Toast.h"
#include "engine/resources/ScreenAtlases.h"
#include "engine/texts/Text.h"
#include "game/common/AssetsManager.h"
#include "game/rewards/AchievementBox.h"
#include "rules/rewards/AchievementManager.h"
#include "rules/shop/StoreManager.h"

namespace rewards {

using media::VexelUtil::put;

namespace {

// Whether the page lists the medal. Those for buying diamonds are left out if the game has no store, unless the player
// has already earned the first level.
bool isListed(const tables::AchievementDataSet& set) {
  // The last check runs only for a recharge medal while the store is closed, and level 0 is the
  // first level.
  return set.achieveConditionType != AchievementManager::ACHIEVEMENT_CONDITION_TYPE_RECHARGE ||
         shop::StoreManager::isOpen() || AchievementManager::isComplete(set.type, 0);
}

common::Carousel::Boxes makePages() {
  constexpr int kPerPage = 8, kColumns = 2;
  constexpr double kColumnWidth = 470, kRowHeight = 100;
  common::Carousel::Boxes pages;
  int count = 0;
  for (auto& set : tables::AchievementDataManager::getAchievementDataByCategory(0)) {
    if (!isListed(set)) continue;
    // The count covers listed medals only, so skipped ones leave no gap. The eleventh has index 10
    // % 8 = 2, which puts it in column 0 of row 1, at (0, 100) on the second page.
    int index = count++ % kPerPage;
    if (index == 0) {
      pages.push_back(base::make<media::Sprite>());
      // With the pivot in the middle, the page's x is that of its center.
      pages.back()->setPivotX(platform::kStageWidth / 2);
    }
    put(static_cast<platform::Container&>(*pages.back()), base::make<AchievementBox>(std::move(set)),
        {kColumnWidth * (index % kColumns), kRowHeight * (index / kColumns)});
  }
  return pages;
}

}  // namespace

void FormAchievement::onCreate() {
  View::onCreate();
  name = "FormAchievement";
  forms::keepToastsLow(scope_);
  loading_ = forms::LoadingAction::start(0);
  resources::FormAchievementResourceManager.initResource(scope_, [this] {
    common::AssetsManager::preloadIconAchievementTexture(scope_, [this] {
      loading_.end();
      build();
    });
  });
}

void FormAchievement::build() {
  if (auto pages = makePages(); !pages.empty())
    put(*this,
        base::make<common::Carousel>(
            std::move(pages), common::Carousel::Options{
                                  .width = platform::kStageWidth,
                                  .y = 0,
                                  .gap = 0,
                                  .smallest = 1,
                                  .beside = 1,
                                  .overscroll = 250,
                                  .arrows = {.left = {419, 75}, .right = {539, 75}, .scale = 0.5, .range = 15}}));
  resources::Drawing drawing(resources::HudMenuMainResourceManager, "HudMenuMain-medals");
  auto challenges = addTab(drawing, "tab-challenge", "IconAchievementChallenge", "TxtAchievementChallenge", [] {
    forms::toast(texts::Text::TEXT_COMING_SOON);
  });
  setButtonFilter(*challenges, false);
  // The medals are already on show, so this tab has nothing to do.
  addTab(drawing, "tab-normal", "IconAchievementNormal", "TxtAchievementNormal", [] {});
}

void FormAchievement::onDisposed() {
  resources::FormAchievementResourceManager.clear();
  MenuPage::onDisposed();
}

}  // namespace rewards
