#include "game/menu/PageStageSelect.h"

#include "engine/config/ConfigDynamic.h"
#include "engine/forms/RaiseTipsManager.h"
#include "engine/resources/ScreenAtlases.h"
#include "engine/texts/Text.h"
#include "game/common/AssetsManager.h"
#include "game/menu/FormStageOpenLimit.h"
#include "game/menu/HudMenuMain.h"
#include "rules/battle/Career.h"
#include "rules/profile/Progress.h"

namespace menu {

using battle::PlayerCareer;
using profile::Progress;
using resources::Drawing;
using scenes::Page;
using texts::Text;

struct PageStageSelect::Mode {
  const char *place, *picture, *word, *clips[2];
  Page page;
  int log;
};
const PageStageSelect::Mode PageStageSelect::kModes[] = {
    {"versus", "BtnEnterPVP", "WordPVP", {"Hook_2", "Hook_1"}, Page::Versus, 1},
    {"challenge",
     "BtnEnterSterilizationChallenge",
     "WordEnterSterilizationChallenge",
     {"Hook_3", "Hook_4"},
     Page::Challenges,
     2},
};

static Drawing startOfRope() {
  return Drawing(resources::HudMenuMainResourceManager, "HudMenuMain-stages").in("start");
}

static bool isNewPlayer() { return !Progress::isStageLevelOpen(0, 1); }

void PageStageSelect::onCreate() {
  View::onCreate();
  startOfRope().picture(*this, "McRope");
  strip_ = media::VexelUtil::put(*this, base::make<forms::DragStrip>(base::Rect{0, 0, 960, 640}));
  std::vector<Card> cards;
  for (const Mode& mode : kModes) cards.push_back(addMode(mode));
  for (int stage = 0; stage < StageBox::kStages; ++stage) {
    stages_.push_back(base::make<StageBox>(stage, [=, this] { onBoxesClicked(stage); }));
    strip_->content().addChild(stages_.back());
    cards.push_back(stages_.back());
  }
  constexpr double kStep = 325;
  int stage = pointedAt() >= 0 ? pointedAt() : Progress::getLastStageIndex();
  strip_->setEnd(StageBox::distance(StageBox::kStages - 1));
  strip_->setOffset(stage < StageBox::kPlayable ? kStep * stage : 0);
  slideIn(scope_, cards, [this] { initStageOpenGuideEffect(); });
}

Card PageStageSelect::addMode(const Mode& mode) {
  Drawing drawing = startOfRope().of(mode.place);
  auto card = drawing.group(strip_->content(), {mode.picture, mode.word, mode.clips[0], mode.clips[1]});
  if (mode.page == Page::Challenges && !Progress::isStageLevelOpen(0, 10)) drawing.picture(*card, "StageLock");
  bind(
      card,
      [this, &mode] {
        menu_.open(mode.page);
        logButton(mode.log);
      },
      input::Press::Fade);
  return card;
}

int PageStageSelect::pointedAt() const {
  if (PlayerCareer::lastOpened && PlayerCareer::lastOpened->second == 0) return PlayerCareer::lastOpened->first;
  return isNewPlayer() ? 0 : -1;
}

// While a new player is shown where to begin, nothing else leads anywhere.
void PageStageSelect::initStageOpenGuideEffect() {
  int stage = pointedAt();
  if (stage < 0 || !config::ConfigDynamic::IS_NEWER_GUIDE_OPEN) return;
  StageBox& box = *stages_[std::size_t(stage)];
  base::Rect card = box.bounds(&box);
  media::VexelUtil::put(box, base::make<Finger>(), {card.x + card.width / 2, card.y + card.height / 2});
  if (!isNewPlayer()) return;
  strip_->held = true;
  menu_.setBtnMouseAll(false);
}

void PageStageSelect::onBoxesClicked(int stage) {
  auto tell = forms::RaiseTipsManager::addRaiseTips;
  if (stage >= StageBox::kPlayable) return void(tell(Text::TEXT_STAGE_LOCKED_TIPS_2));
  if (!Progress::isStageOpen(stage)) return void(tell(Text::TEXT_STAGE_LOCKED_TIPS));
  if (Progress::getStageOpenIndex() < stage)
    return FormStageOpenLimit::show(stage, [this, stage, life = base::Life(scope_)] {
      if (!life.over()) stages_[std::size_t(stage)]->doOpenStageEffect();
    });
  common::AssetsManager::preloadStageSpineAnimationTexture(base::Scope::program(), stage, -1, [] {});
  menu_.openLevels(stage);
}

}  // namespace menu
