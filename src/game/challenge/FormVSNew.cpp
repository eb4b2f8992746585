/*
 * Leads the player from the ranking to the start of a run. Two atlases are loaded first, then
 * `build` shows the ranking, and `turnPage` fades between it and the items. The start button calls
 * `start`, which checks gold, connection and hearts; then `pay` settles the price and `startRun`
 * opens the battle. Most waiting steps are tied to `scope_`, so they don't go on once the page is
 * gone.
 */
#include "game/challenge/FormVSNew.h"

#include "base/Join.h"
#include "engine/core/Util.h"
#include "engine/forms/Input.h"
#include "engine/forms/Sound.h"
#include "engine/forms/Toast.h"
#include "engine/resources/ScreenAtlases.h"
#include "engine/texts/Text.h"
#include "game/common/LevelUpForms.h"
#include "game/effects/FlyItem.h"
#include "game/effects/FlyingHeart.h"
#include "game/scenes/Scenes.h"
#include "game/shop/HeartOffer.h"
#include "rules/profile/EnergyManager.h"
#include "rules/profile/Items.h"
#include "rules/profile/Statistics.h"

namespace challenge {

using platform::Tween;
using profile::EnergyManager, profile::Items, profile::Player;
namespace prop = platform::prop;
namespace ease = platform::ease;

// The page may have been hidden by an earlier turn, so it is made visible first, with alpha 0 to
// avoid a flash.
static void fadeIn(const base::Life& life, platform::DisplayObject& page, std::function<void()> done) {
  page.setVisible(true);
  page.setAlpha(0);
  Tween::to(&page, 0.5, {{prop::alpha, 1}}, ease::quadOut, {.life = life, .completed = std::move(done)});
}

void FormVSNew::onCreate() {
  View::onCreate();
  name = "FormVSNew";
  forms::keepToastsLow(scope_);
  loading_ = forms::LoadingAction::start();
  // Each atlas is one part of the join, and the pages are built only after both have ended,
  // because they draw from them.
  base::Join join(scope_, "challenge", [this] {
    loading_.end();
    build();
  });
  for (auto* atlas : {&resources::FormVSRankResourceManager, &resources::FormVSItemResourceManager})
    atlas->initResource(scope_, [ended = join.part(atlas->file())] { ended(true); });
  join.go();
}

void FormVSNew::build() {
  pageVSRank_ = media::VexelUtil::put(*this, base::make<PageVSRank>([this] { turnPage(true); }));
  // A new level stored at the end of a run is announced here, once the ranking has faded in.
  fadeIn(scope_, *pageVSRank_, [this] { common::FormChallengeLevelUp::showIfDue(scope_); });
}

// Returns true if the key was used to go back to the ranking. On the ranking itself, it returns
// false and changes nothing.
bool FormVSNew::back() {
  if (!showsItems_) return false;
  turnPage(false);
  return true;
}

void FormVSNew::turnPage(bool toItems) {
  // Sets the new state and ignores a request for the page that is already shown, so a second tap
  // can't start the fades again.
  if (std::exchange(showsItems_, toItems) == toItems) return;
  // Has to come before the references below, which need both pages. The first turn that gets here
  // leads to the items, since `showsItems_` starts as false.
  if (!pageVSItem_)
    pageVSItem_ =
        media::VexelUtil::put(*this, base::make<PageVSItem>([this] { start(); }, [this] { turnPage(false); }));
  forms::View &from = toItems ? static_cast<forms::View&>(*pageVSRank_) : *pageVSItem_,
              &to = toItems ? static_cast<forms::View&>(*pageVSItem_) : *pageVSRank_;
  auto hidePage = [&from] { from.setVisible(false); };
  Tween::to(&from, 0.3, {{prop::alpha, 0}}, ease::quadOut, {.life = scope_, .completed = hidePage});
  // The hold lasts for the 0.5 seconds of fading in. Fading out takes 0.3, so the old page is
  // hidden before input returns.
  fadeIn(scope_, to, [hold = forms::InputHold::take()] { hold.release(); });
}

// --- starting a run ---

void FormVSNew::start() {
  // Gold equal to the price is enough. This check comes first, so a player who can't pay isn't
  // asked for a connection or hearts.
  if (Player::gold() < pageVSItem_->calculateTotalCPUsed()) return forms::toast(texts::Text::TEXT_GOLD_NOT_ENOUGH);
  scenes::checkOnlineIfNeed(base::ifAlive(scope_, [this] {
    auto& energy = EnergyManager::getInstance();
    if (energy.getEnergyPoints() > 0) return pay();
    // Afterwards, `start` runs again from the top, because gold and hearts may have changed in the
    // meantime.
    shop::offerHearts(base::ifAlive(scope_, [this] { start(); }));
  }));
}

// One deal takes the heart, the gold and the player's own items, so all of them are paid or none.
void FormVSNew::pay() {
  int price = pageVSItem_->calculateTotalCPUsed();
  // `own` lists what is taken from the player's supply; `items` goes to the statistics and into
  // the battle.
  auto items = pageVSItem_->statisChallengeItemsUsed(), own = pageVSItem_->statisChallengeItemsSelectedOwn();
  auto change = [=] {
    // The heart comes first: if there is none, the deal is refused before gold or items are
    // touched.
    if (!EnergyManager::getInstance().reduceEnergyPoints()) return Player::refuse();
    Player::addGold(-price);
    for (int item : own) Items::useItem(item, 1, false);
    for (int item : items) profile::Statistics::addItemUsedStatis(item);
  };
  // A run that costs just the heart is settled by `dealLocally`; gold or own items require `deal`.
  bool costsMoreThanHeart = price > 0 || !own.empty();
  (costsMoreThanHeart ? Player::deal : Player::dealLocally)(scope_, change, [=, this](bool made) {
    if (!made) return;
    if (costsMoreThanHeart) forms::playSound("bgs_purchase_success");
    // Price and items are passed on as copies, so the run starts with exactly what was paid for.
    effects::FlyingHeart::fly(*this, pageVSItem_->startButton(), [=, this] { startRun(price, items); });
  });
}

void FormVSNew::startRun(int price, const std::vector<int>& items) {
  constexpr int kStage = 100;
  constexpr double kReadingTimeMs = 1500;  // time to read the price before the battle opens
  // The hold is taken when `go` is created, so input also stays blocked during the reading time.
  auto go = [items, hold = forms::InputHold::take()] {
    hold.release();
    scenes::enterGemSceneAction({.stage = kStage, .mode = arena::Mode::Challenge, .items = items});
  };
  // Without a price there is nothing to read, even if own items were used.
  if (price == 0) return go();
  effects::FlyAward::show(effects::FlyItem::GoldSpent, price, {-60, 200}, {.prefixStr = "- ", .toStageCenter = true});
  core::Util::callFunctionDelay(scope_, kReadingTimeMs, go);
}

void FormVSNew::onDisposed() {
  // The page can be removed while the atlases are still loading; then `build` hasn't run and the
  // loading display is still open.
  loading_.end();
  resources::FormVSRankResourceManager.clear();
  resources::FormVSItemResourceManager.clear();
  MenuPage::onDisposed();
}

}  // namespace challenge
