#include "game/menu/PageStageSelect.h"

#include "engine/config/ConfigDynamic.h"
#include "engine/forms/LoadingAction.h"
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
  const char* hint;  // the profile notes under this name that the player was led to the card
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
  constexpr double kPerStage = 325;
  const int pointedCard = cardToPointAt();
  if (pointedCard >= 0 && isOnlyWay(pointedCard)) {
    disableOthers(pointedCard);
  } else if (const int stage = Progress::getLastStageIndex(); stage < StageBox::kPlayable) {
    strip_->setOffset(kPerStage * stage);  // the stage is at the right edge
  }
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

// The hand stays at versus play and at the challenge until the player has tried them.
int PageStageSelect::cardToPointAt() {
  using profile::Challenge;
  const bool isNewToVersus = profile::Player::account() && profile::Versus::getPVPBattleCountTotal() == 0;
  if (isNewToVersus && Progress::getLastStageIndex() > 0) return kVersus;
  const bool isNewToChallenge = Challenge::getVSChallengeIsOpen(0) && Challenge::getVSChallengeCountTotal(0) == 0;
  if (isNewToChallenge && Progress::isStageLevelOpen(0, 10)) return kChallenge;
  if (!config::ConfigDynamic::IS_NEWER_GUIDE_OPEN) return -1;
  if (PlayerCareer::lastOpened && PlayerCareer::lastOpened->second == 0)
    return kFirstStage + PlayerCareer::lastOpened->first;
  return Progress::isStageLevelOpen(0, 1) ? -1 : kFirstStage;
}

// Whether the player can only go where the hand points. At a stage, this holds for new players. At versus play and the
// challenge, it holds on the first visit, but only for players with a heart, since a match costs one.
bool PageStageSelect::isOnlyWay(int card) {
  if (card >= kFirstStage) return isLedToFirstBattle();
  return !Progress::isKnown(kModes[card].hint) && profile::EnergyManager::getInstance().getEnergyPoints() > 0;
}

void PageStageSelect::disableOthers(int pointedCard) {
  strip_->isLocked = true;
  setButtons(Buttons::OnlyBack);
  if (pointedCard >= kFirstStage) return;  // the other cards are still locked, and say how they open
  Progress::setFlag(kModes[pointedCard].hint);
  for (const Card& other : cards_)
    if (other != cards_[std::size_t(pointedCard)]) enableButtons(*other, false);
}

// The hand points at the name, which is on a ribbon at the lower edge of the card. At a stage it does so from below,
// since it would look like a part of the house. Below versus play and the challenge, the crier leaves no room for it.
void PageStageSelect::pointAt(int index) {
  constexpr double kRibbonHeight = 60, kOverlap = 20;
  const Card& card = cards_[std::size_t(index)];
  const base::Rect box = card->bounds(card.get());
  const bool isStage = index >= kFirstStage;
  auto hand = media::VexelUtil::put(
      *card, base::make<common::Hand>(),
      {box.x + box.width / 2, box.y + box.height - (isStage ? kOverlap : kRibbonHeight)});
  if (isStage) hand->setScaleY(-1);
}

void PageStageSelect::onBoxesClicked(int stage) {
  if (stage >= StageBox::kPlayable) {
    forms::toast(Text::TEXT_STAGE_LOCKED_TIPS_2);
    return;
  }
  if (!Progress::isStageOpen(stage)) {
    forms::toast(Text::TEXT_STAGE_LOCKED_TIPS);
    return;
  }
  if (Progress::getStageOpenIndex() < stage)
    return FormStageOpenLimit::show(
        stage, base::ifAlive(scope_, [this, stage] { stages_[std::size_t(stage)]->doOpenStageEffect(); }));
  common::AssetsManager::preloadStageSpineAnimationTexture(
      scope_, stage, -1, [this, stage, wait = forms::LoadingAction::start()] {
        wait.end();
        menu_.open(Page::Levels, stage);
      });
}

}  // namespace menu
