/*
 * Shows one medal with its levels and lets the player claim the gifts of one level after another.
 * shownLevel picks the level that the box is about, and refresh derives everything visible from it
 * and from the stored progress. A claim goes from onBtnGetAward through the profile to playStamp,
 * which calls refresh when the stamp lands. The box keeps no progress of its own, so refresh is
 * needed after each change.
 */
#include "game/rewards/AchievementBox.h"

#include "engine/forms/Input.h"
#include "engine/forms/Sound.h"
#include "engine/forms/Toast.h"
#include "engine/resources/AssetTables.h"
#include "engine/resources/ScreenAtlases.h"
#include "engine/texts/Text.h"
#include "game/effects/BattleSpecialUtil.h"
#include "game/effects/FlyItem.h"
#include "rules/profile/Items.h"
#include "rules/profile/Statistics.h"
#include "rules/rewards/AchievementManager.h"

namespace rewards {

using media::VexelUtil::put;
using tables::AchievementData;
namespace prop = platform::prop;

namespace {

bool isComplete(const AchievementData& level) { return AchievementManager::isComplete(level.type, level.level); }
// Taken is stored separately from complete: a level can be complete while its gifts still wait.
bool isTaken(const AchievementData& level) {
  return profile::Statistics::isAchievementAwardGotten(
      AchievementManager::getAchievementStorageKey(level.type, level.level));
}

void showGifts(const AchievementData& level) {
  effects::flyGain(effects::FlyItem::Gift, level.awardsGifts);
  std::string name = level.name + " Lv" + std::to_string(level.level + 1);
  forms::toast(texts::fill(
      texts::Text::TEXT_GET_ACHIEVEMENT_AWARD_SUCCESS_TIPS, {{"[%name%]", name}, {"[%count%]", level.awardsGifts}}));
}

}  // namespace

void showMedalIcon(const base::Life& life, const base::Ref<media::Bitmap>& icon, int picture) {
  resources::DataIconAchievementResource.getSingleData(
      life, std::uint32_t(picture), [icon](const base::Ref<media::BitmapData>* found) {
        // If no picture is found, the icon keeps the one it had.
        if (found) icon->setBitmapData(*found);
      });
}

AchievementBox::AchievementBox(tables::AchievementDataSet set)
    : achievementDataSet_(std::move(set)), drawing_(resources::FormAchievementResourceManager, "FormAchievement") {}

void AchievementBox::onCreate() {
  View::onCreate();
  name = "medal-" + std::to_string(achievementDataSet_.type);
  drawing_.picture(*this, "BgAchievementBox");
  icon_ = base::make<media::Bitmap>();
  drawing_.put(*this, icon_, "icon");
  const base::Rect& first = drawing_.at("level").box;
  constexpr double kDistance = 30;
  // The icons are in the order of achievementDatas, and showLevels relies on equal indices in both
  // lists.
  for (int i = 0; i < achievementDataSet_.levelCount(); ++i)
    levels_.push_back(put(*this, base::make<media::Bitmap>(), {first.x + kDistance * i, first.y}));
  tick_ = drawing_.picture(*this, "IconTick");
  drawing_.picture(*this, "IconGift");
  name_ = drawing_.field(*this, "name");
  gifts_ = drawing_.field(*this, "gifts");
  description_ = drawing_.field(*this, "description");
  claimButton_ = drawing_.picture(*this, "BtnGetAward");
  stamp_ = drawing_.picture(*this, "IconDone");
  // The stamp was added after the button and may cover it, so it must not catch the taps.
  stamp_->setTouchable(false);
  // Makes the stamp shrink towards its middle when playStamp scales it from 3 to 1.
  media::VexelUtil::pivotInMiddle(*stamp_);
  bind(claimButton_, [this] { onBtnGetAward(); });
  // Comes last, because refresh uses all the pictures and fields above.
  refresh();
}

// Returns the first level whose gifts haven't been claimed, even if it isn't complete yet. With
// levels 0 and 1 claimed, that is level 2. Once all are claimed it stays at the last one, so the
// set must not be empty. The reference points into achievementDataSet_.
const AchievementData& AchievementBox::shownLevel() const {
  for (const AchievementData& level : achievementDataSet_.achievementDatas)
    if (!isTaken(level)) return level;
  return achievementDataSet_.achievementDatas.back();
}

void AchievementBox::refresh() {
  const AchievementData& level = shownLevel();
  showMedalIcon(scope_, icon_, level.iconType);
  tick_->setVisible(isComplete(level));
  // The second condition matters once everything is claimed: the last level is then shown,
  // complete but already taken.
  media::VexelUtil::enable(*claimButton_, isComplete(level) && !isTaken(level));
  showLevels();
  name_->setText(level.name);
  description_->setText(level.description);
  gifts_->setText(isTaken(level) ? "x ?" : "x " + std::to_string(level.awardsGifts));
  // The stamp stays for good only when the last level is claimed. playStamp reads this visibility
  // to decide whether to fade it.
  stamp_->setVisible(isTaken(achievementDataSet_.achievementDatas.back()));
}

// Lights the icons of completed levels, up to and including the first one whose gifts haven't been claimed.
void AchievementBox::showLevels() {
  constexpr int kLitMark = 100, kGrayMark = 200;  // the number of a mark is that of the medal's icon plus this
  bool waiting = false;
  for (std::size_t i = 0; i < levels_.size(); ++i) {
    const AchievementData& level = achievementDataSet_.achievementDatas[i];
    bool complete = isComplete(level);
    // An iconType of 3 gives picture 103 when lit and 203 when gray. If level 0 is claimed and
    // levels 1 and 2 are complete, 0 and 1 are lit while 2 stays gray until 1 is claimed.
    showMedalIcon(scope_, levels_[i], level.iconType + (complete && !waiting ? kLitMark : kGrayMark));
    // Set only after the icon is chosen, so that the first waiting level is still lit itself.
    waiting |= complete && !isTaken(level);
  }
}

void AchievementBox::onBtnGetAward() {
  const AchievementData& level = shownLevel();
  // The callback keeps its own copy of the level, because shownLevel already returns the next one
  // when the gifts have been taken. It isn't run if the box is gone by then.
  profile::Items::getAchievementGift(&level, base::ifAlive(scope_, [this, level](bool taken) {
    if (taken) showGifts(level);
    // A level without gifts gets its stamp even if the profile reports that nothing was taken.
    if (taken || level.awardsGifts <= 0) playStamp();
  }));
}

// Drops a stamp onto the box, which then shows the next level. Unless the player has claimed the gifts of all levels,
// the stamp fades again.
void AchievementBox::playStamp() {
  constexpr double kFadeSeconds = 3;
  // The resting place is read from the stamp itself, so this must not start while the stamp is
  // still falling. The input hold keeps the player from claiming again until it lands.
  double rest = stamp_->y();
  stamp_->setVisible(true);
  stamp_->setAlpha(0.5);
  stamp_->setScale(3);
  // With a resting place at y 150, the stamp starts at -50, three times its size and half
  // transparent.
  stamp_->setY(rest - 200);
  auto landed = [this, hold = forms::InputHold::take()] {
    hold.release();
    forms::playSound("bgs_word_drop_screen");
    effects::BattleSpecialUtil::shakeScreen({.times = 30, .amp = 20, .alternates = true, .x = false});
    // Must come before the check below, since it hides the stamp again unless the last level has
    // been claimed.
    refresh();
    if (stamp_->visible()) return;
    stamp_->setVisible(true);
    platform::Tween::to(stamp_.get(), kFadeSeconds, {{prop::alpha, 0}}, platform::ease::linear, {.life = scope_});
  };
  // The fade after an earlier claim lasts 3 seconds and may still be running, so the new fall
  // replaces it. Otherwise both would change the stamp's alpha.
  platform::Tween::to(
      stamp_.get(), 0.3, {{prop::y, rest}, {prop::scale, 1}, {prop::alpha, 1}}, platform::ease::quadOut,
      {.life = scope_, .replaceAll = true, .completed = landed});
}

}  // namespace rewards
