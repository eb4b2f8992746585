#include "game/menu/PageStageSelect.h"

#include <fmt/format.h>

#include "engine/config/ConfigDynamic.h"
#include "engine/forms/Toast.h"
#include "engine/resources/ScreenAtlases.h"
#include "engine/texts/Text.h"
#include "game/common/AssetsManager.h"
#include "game/common/Hand.h"
#include "game/menu/FormStageOpenLimit.h"
#include "game/menu/HudMenuMain.h"
#include "game/scenes/Services.h"
#include "rules/battle/Career.h"
#include "rules/profile/Challenge.h"
#include "rules/profile/EnergyManager.h"
#include "rules/profile/Progress.h"
#include "rules/profile/Versus.h"

namespace menu {

using battle::PlayerCareer;
using profile::Progress;
using resources::Drawing;
using scenes::Page;
using texts::Text;

struct PageStageSelect::Mode {
  const char *place, *picture, *label, *clips[2];
  Page page;
  int log;
  // The profile notes under this name that the hand has pointed at the card. The hand points only once, even if the
  // player then returns without a battle.
  const char* hint;
};
const PageStageSelect::Mode PageStageSelect::kModes[] = {
    {"versus", "BtnEnterPVP", "WordPVP", {"Hook_2", "Hook_1"}, Page::Versus, 1, "versusGuide"},
    {"challenge",
     "BtnEnterSterilizationChallenge",
     "WordEnterSterilizationChallenge",
     {"Hook_3", "Hook_4"},
     Page::Challenges,
     2,
     "challengeGuide"},
};

static Drawing startOfRope() {
  return Drawing(resources::HudMenuMainResourceManager, "HudMenuMain-stages").in("start");
}

enum { kVersus, kChallenge, kFirstStage };  // indexes in `cards_`

static bool hasHeart() { return profile::EnergyManager::getInstance().getEnergyPoints() > 0; }

// The offset at which the strip starts. Its start is shown if a hand will point at versus play or the challenge, or
// once the last playable stage is won. Otherwise, the stage at which the hand will point, or else the last stage that
// the player has reached, is at the right edge.
static double initialOffset(int card) {
  constexpr double kPerStage = 325;
  int stage = card < 0 ? Progress::getLastStageIndex() : card - kFirstStage;
  return stage > 0 && stage < StageBox::kPlayable ? kPerStage * stage : 0;
}

void PageStageSelect::onCreate() {
  View::onCreate();
  startOfRope().picture(*this, "McRope");
  strip_ = media::VexelUtil::put(
      *this, base::make<forms::DragStrip>(platform::kStageArea, forms::DragStrip::Options{.flingFactor = 20}));
  for (const Mode& mode : kModes) cards_.push_back(addMode(mode));
  for (int stage = 0; stage < StageBox::kStages; ++stage) {
    stages_.push_back(base::make<StageBox>(stage, [=, this] { onBoxesClicked(stage); }));
    strip_->content().addChild(stages_.back());
    cards_.push_back(stages_.back());
  }
  strip_->setMaxOffset(StageBox::ropeOffset(StageBox::kStages - 1));
  const int pointedCard = cardToPointAt();
  strip_->setOffset(initialOffset(pointedCard));
  if (pointedCard >= 0) disableOthers(pointedCard);
  slideIn(scope_, cards_, [this, pointedCard] {
    if (pointedCard >= 0) pointAt(pointedCard);
  });
}

Card PageStageSelect::addMode(const Mode& mode) {
  Drawing drawing = startOfRope().of(mode.place);
  auto card = drawing.group(strip_->content(), {mode.picture, mode.label, mode.clips[0], mode.clips[1]});
  auto open = [this, &mode] {
    menu_.open(mode.page);
    logButton(mode.log);
  };
  if (mode.page == Page::Challenges && !common::whyLocked(mode.page).empty()) drawing.picture(*card, "StageLock");
  bind(card, open, input::Press::Fade);
  return card;
}

// Levels reached in the other difficulty mode don't count here, but hints seen there do.
int PageStageSelect::cardToPointAt() const {
  using profile::Challenge;
  auto isNew = [](int mode) {  // versus play and the challenge cost a heart, so players without one aren't sent there
    return hasHeart() && scenes::services().pages.contains(kModes[mode].page) && !Progress::isKnown(kModes[mode].hint);
  };
  bool newToVersus = profile::Player::account() && profile::Versus::getPVPBattleCountTotal() == 0;
  if (newToVersus && Progress::getLastStageIndex() > 0 && isNew(kVersus)) return kVersus;
  bool newToChallenge = Challenge::getVSChallengeIsOpen(0) && Challenge::getVSChallengeCountTotal(0) == 0;
  if (newToChallenge && Progress::isStageLevelOpen(0, 10) && isNew(kChallenge)) return kChallenge;
  if (!config::ConfigDynamic::IS_NEWER_GUIDE_OPEN) return -1;
  if (PlayerCareer::lastOpened && PlayerCareer::lastOpened->second == 0)
    return kFirstStage + PlayerCareer::lastOpened->first;
  return Progress::isStageLevelOpen(0, 1) ? -1 : kFirstStage;
}

// Leaves only the way to the card at which a hand will point. If that is a stage, this concerns only new players.
void PageStageSelect::disableOthers(int pointedCard) {
  const bool isStage = pointedCard >= kFirstStage;
  if (isStage && !isLedToFirstBattle()) return;
  strip_->isLocked = true;
  setButtons(Buttons::OnlyBack);
  if (isStage) return;  // the other cards are still locked, and say how they open
  for (const Card& other : cards_)
    if (other != cards_[std::size_t(pointedCard)]) enableButtons(*other, false);
}

void PageStageSelect::pointAt(int index) {
  const Card& card = cards_[std::size_t(index)];
  base::Rect box = card->bounds(card.get());
  constexpr double kRibbonHeight = 60;  // the ribbon with the name is at the lower edge; the hand would hide a face
  media::VexelUtil::put(*card, base::make<common::Hand>(), {box.x + box.width / 2, box.y + box.height - kRibbonHeight});
  if (index < kFirstStage) Progress::setFlag(kModes[index].hint);
}

// Says what a player who hasn't reached this stage yet has to do before it opens. `FormStageOpenLimit` has the same
// conditions for players who have reached it.
static std::string waysToOpen(int stage) {
  const auto& limit = Progress::limitOf(stage);
  const bool isGuest = !profile::Player::isOnlineUser();  // guests can't play versus matches
  const int versus = isGuest ? 0 : profile::Versus::getPVPBattleCountTotal(),
            challenges = profile::Challenge::getVSChallengeCountTotal(0);
  if (versus >= limit.versus || challenges >= limit.challenges) return Text::TEXT_STAGE_LOCKED_TIPS;
  return texts::fill(
      isGuest ? Text::TEXT_STAGE_MISSING_GUEST : Text::TEXT_STAGE_MISSING,
      {{"[%versus%]", fmt::format("{}/{}", versus, limit.versus)},
       {"[%challenges%]", fmt::format("{}/{}", challenges, limit.challenges)},
       {"[%price%]", limit.diamonds}});
}

void PageStageSelect::onBoxesClicked(int stage) {
  if (stage >= StageBox::kPlayable) {
    forms::toast(Text::TEXT_STAGE_LOCKED_TIPS_2);
    return;
  }
  if (!Progress::isStageOpen(stage)) {
    forms::toast(waysToOpen(stage));
    return;
  }
  if (Progress::getStageOpenIndex() < stage)
    return FormStageOpenLimit::show(
        stage, base::ifAlive(scope_, [this, stage] { stages_[std::size_t(stage)]->doOpenStageEffect(); }));
  common::AssetsManager::preloadStageSpineAnimationTexture(base::Scope::program(), stage, -1, [] {});
  menu_.open(Page::Levels, stage);
}

}  // namespace menu
