/*
 * Builds a page with a carousel of challenges, the description of the chosen one, and buttons to
 * start it, see its ranking or go to versus play. Building waits until the icons have been
 * preloaded. After that, `carousel_->index()` is the state that everything hangs on: the
 * description follows it when the carousel comes to rest, and the buttons read it at the moment of
 * the press. The same index picks the entry in `boxes_` and in `Text::VS_MODE_INFO_DETAILS`, so
 * both need the same order.
 */
#include "game/menu/FormVS.h"

#include "engine/core/TickManager.h"
#include "engine/forms/Toast.h"
#include "engine/resources/AssetTables.h"
#include "engine/resources/ScreenAtlases.h"
#include "engine/texts/Text.h"
#include "game/challenge/FormLeaderBoard.h"
#include "game/common/AssetsManager.h"
#include "game/common/DescriptionBoard.h"
#include "game/effects/BattleSpecialUtil.h"
#include "game/menu/FormBattleInfo.h"
#include "game/scenes/Services.h"
#include "rules/profile/Challenge.h"

namespace menu {

using media::VexelUtil::put;
using resources::Drawing, texts::Text;

static Drawing drawingOf(const char* page) { return Drawing(resources::HudMenuMainResourceManager, page); }
static Drawing researchDrawing() { return drawingOf("HudMenuMain-techs").in("warriors"); }

// Loads the picture by callback. The callback holds its own reference to the view, which may have
// been disposed by the time the picture comes. Without a picture, the view stays as it was.
static void showIcon(const base::Life& life, const base::Ref<media::Bitmap>& view, int icon) {
  resources::DataIconVSResource.getSingleData(
      life, std::uint32_t(icon), [view](const base::Ref<media::BitmapData>* picture) {
        if (picture && !view->disposed()) view->setBitmapData(*picture);
      });
}

// --- a box ---

VSBox::VSBox(int vsType)
    : vsType_(vsType), drawing_(drawingOf("HudMenuMain-challenge")), researchDrawing_(researchDrawing()) {}

// A challenge counts as locked as long as the profile has no record of it.
bool VSBox::isLocked() const { return !profile::Challenge::getVsInfo(vsType_); }

void VSBox::onCreate() {
  constexpr double kPale = 0.75;
  View::onCreate();
  // The box takes no touches itself: its challenge is started with the page's own button.
  setTouchable(false);
  name = fmt::format("vs-{}", vsType_);
  const texts::VsMode& mode = Text::VS_MODE_INFO_DETAILS[std::size_t(vsType_)];
  back_ = researchDrawing_.picture(*this, "TechWarriorBack");
  auto icon = base::make<media::Bitmap>();
  researchDrawing_.put(*this, icon, "icon");
  showIcon(scope_, icon, mode.iconType);
  researchDrawing_.picture(*this, "TechWarriorNameBar");
  for (const char* plate : {"TechWarriorPart_2", "TechWarriorPart_3"})
    researchDrawing_.picture(*this, plate)->setAlpha(kPale);
  for (const char* sign : {"IconCupEtc", "IconScore"}) drawing_.picture(*this, sign);
  auto best = profile::Challenge::getVsInfo(vsType_);
  drawing_.field(*this, "name", mode.name);
  drawing_.field(*this, "rank", best && best->ranking > 0 ? std::to_string(best->ranking + 1) : "??");
  // A record with 0 points reads "0"; question marks stand for a missing record.
  drawing_.field(*this, "score", best ? std::to_string(best->points) : "????");
  if (isLocked()) drawing_.in("locked").picture(*this, "IconLocked");
  // Puts the pivot at the middle of the bottom edge, the line that `FormVS::build` gives the
  // carousel as `y`. A back at (10, 20) that measures 100 by 60 gives (60, 80).
  setPivot(back_->x() + back_->width() / 2, back_->y() + back_->height());
}

void VSBox::challengeVS() { effects::BattleSpecialUtil::addFlashMask(*this, *back_); }

// --- the page ---

FormVS::FormVS() : drawing_(drawingOf("HudMenuMain-challenge")), researchDrawing_(researchDrawing()) {}

void FormVS::onCreate() {
  View::onCreate();
  name = "FormVS";
  // Has to start before the preload, whose callback ends it.
  loading_ = forms::LoadingAction::start(0);
  common::AssetsManager::preloadIconVSTexture(scope_, [this] {
    loading_.end();
    build();
  });
}

void FormVS::build() {
  researchDrawing_.put(*this, base::make<common::DescriptionBoard>(), "DiscriptionBoard");
  for (int mode = 0; mode < kModes; ++mode) boxes_.push_back(base::make<VSBox>(mode));
  const base::Rect& box = researchDrawing_.at("TechWarriorBack").box;
  carousel_ =
      put(*this, base::make<common::Carousel>(
                     common::Carousel::Boxes(boxes_.begin(), boxes_.end()),
                     common::Carousel::Options{
                         .width = box.width, .y = box.y + box.height, .rested = [this] { showDescription(); }}));
  description_ = drawing_.field(*this, "description");
  addButtons();
  addVersusButton();
  // Fills in the text for the first box, as the carousel hasn't been turned yet. Needs both
  // `carousel_` and `description_`.
  showDescription();
}

void FormVS::addButtons() {
  auto play = researchDrawing_.picture(*this, "BtnUpgrade");
  // The word lies over the play button and would otherwise catch its taps.
  drawing_.picture(*this, "WordChallenge")->setTouchable(false);
  auto ranking = drawing_.picture(*this, "BtnCheckRank");
  // Uses `carousel_`, so `build` has to make that before it adds the buttons.
  for (const auto& button : {play, ranking}) carousel_->addHandle(*button);
  bind(play, [this] { enterChallengeVs(); });
  // The ranking is subject to the same check as playing: for a locked challenge, a message appears
  // instead.
  bind(ranking, [this] {
    if (checkPlayable()) challenge::FormLeaderBoard::show(carousel_->index());
  });
}

// Adds the button that opens versus play. It shows four faces, one after another.
void FormVS::addVersusButton() {
  constexpr int kFirstIcon = 1000, kFaces = 4, kIntervalMs = 2000;
  auto button = base::make<media::Bitmap>();
  drawing_.put(*this, button, "versus");
  showIcon(scope_, button, kFirstIcon);
  bind(button, [] { scenes::services().openPage(scenes::Page::Versus, -1); }, input::Press::Fade);
  // Face 1000 is on view already, so each call moves on first: 1001, 1002, 1003, then 1000 again,
  // one every 2000 ms. The lambda is `mutable` because it keeps `face` from call to call.
  core::TickTimerManager::add(
      {scope_,
       [this, button, face = 0]() mutable {
         face = (face + 1) % kFaces;
         showIcon(scope_, button, kFirstIcon + face);
       }},
      kIntervalMs);
}

void FormVS::showDescription() {
  description_->setText(Text::VS_MODE_INFO_DETAILS[std::size_t(carousel_->index())].description);
}

bool FormVS::checkPlayable() {
  bool isLocked = boxes_[std::size_t(carousel_->index())]->isLocked();
  // With a limit of 1, only the challenges 0 and 1 pass, and only if unlocked. Challenge 2 gets
  // the "coming soon" message once it is unlocked; until then, being locked takes precedence.
  if (!isLocked && carousel_->index() <= VS_MODE_OPEN_LIMIT) return true;
  forms::toast(isLocked ? Text::TEXT_VS_MODE_LOCKED : Text::TEXT_VS_MODE_COMING_SOON_TIPS);
  return false;
}

void FormVS::enterChallengeVs() {
  if (!checkPlayable()) return;
  boxes_[std::size_t(carousel_->index())]->challengeVS();
  // One number holds both parts: 30005 gives 30005 / 10000 = 3 and 30005 % 10000 - 1 = 4. The
  // lower four digits thus count from 1, while the call expects a count from 0.
  int id = Text::VS_MODE_INFO_DETAILS[std::size_t(carousel_->index())].stageLevel;
  FormBattleInfo::showLevel(scope_, id / 10000, id % 10000 - 1);
}

}  // namespace menu
