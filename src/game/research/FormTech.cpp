/*
 * Shows one tab of research lines as a carousel of boxes and passes the upgrade button on to the
 * box in the middle. The constructor decides whether a lesson runs, and build creates the controls
 * once icons and data are loaded. After that, showTab makes the boxes, and showStep sets what can
 * be touched and then calls showDescription. The member step_ ties it together: it moves from
 * ToMagic to ToUpgrade to ToReturn, and a page without a lesson stays at NoLesson.
 */
#include "game/research/FormTech.h"

#include <utility>

#include "engine/forms/Toast.h"
#include "engine/resources/ScreenAtlases.h"
#include "game/common/AssetsManager.h"
#include "game/common/DescriptionBoard.h"
#include "game/common/Hand.h"
#include "game/common/LevelUpForms.h"
#include "game/scenes/Services.h"
#include "rules/profile/Progress.h"
#include "rules/research/TechManager.h"

namespace research {

using media::VexelUtil::put;
using profile::Progress;

FormTech::FormTech(Kind tab) : tab_(tab), drawing_(resources::HudMenuMainResourceManager, "HudMenuMain-techs") {
  // Taking the lesson also clears it, so the next research page opens without one.
  const auto lesson = std::exchange(*nextLesson, {});
  if (!lesson) return;
  // A lesson about magic needs the extra step only if the page opens on the soldiers' tab. Opened
  // on the magic tab, it starts at the upgrade button.
  step_ = lesson == Kind::Magic && tab == Kind::Soldiers ? ToMagic : ToUpgrade;
  setButtons(Buttons::None);
  popupHold_ = core::FuncOrderManager::hold();
}

void FormTech::onCreate() {
  View::onCreate();
  name = "FormTech";
  forms::keepToastsLow(scope_);
  loading_ = forms::LoadingAction::start(0);
  // The two loads run one after the other, and the controls don't exist until both are over. The
  // boxes read the data of their lines as soon as they are created.
  common::AssetsManager::preloadIconTechTexture(scope_, [this] {
    TechManager::load(scope_, [this](const auto&) {
      loading_.end();
      build();
    });
  });
}

void FormTech::build() {
  drawing_.put(*this, base::make<common::DescriptionBoard>(), "DiscriptionBoard");
  // The container fixes the depth of the carousel: showTab can replace the boxes later, and they
  // still lie below the description, the buttons and the hand.
  row_ = put(*this, base::make<platform::Container>());
  description_ = drawing_.in("warriors").field(*this, "description");
  upgrade_ = drawing_.group(*this, {"BtnUpgrade", "WordLevelUp"});
  auto openTab = [this](Kind tab) {
    return [this, tab] {
      if (tab != tab_) showTab(tab);
    };
  };
  warriors_ = addTab(drawing_, "tab-warriors", "IconWarrior", "TxtWarrior", openTab(Kind::Soldiers));
  magic_ = addTab(drawing_, "tab-magic", "IconMagic", "TxtMagic", openTab(Kind::Magic));
  bind(upgrade_, [this] { upgrade(); });
  // The hand must exist before showTab, which places it through showStep. Without a lesson it
  // stays null.
  if (step_ != NoLesson) hand_ = put(*this, base::make<common::Hand>());
  // Called directly, because the handler from openTab ignores the tab that is already open.
  showTab(tab_);
  common::FormChallengeLevelUp::showIfDue(scope_);
}

void FormTech::showTab(Kind tab) {
  tab_ = tab;
  techBoxes_.clear();
  for (int line : linesOf(tab)) techBoxes_.push_back(base::make<TechBox>(line));
  // An upgrade can reach the top level, so the button has to be checked again afterwards.
  for (const auto& box : techBoxes_) box->upgraded = [this] { showDescription(); };
  const base::Rect& box = drawing_.in("warriors").at("TechWarriorBack").box;
  row_->removeChildren(true);
  carousel_ =
      put(*row_, base::make<common::Carousel>(
                     common::Carousel::Boxes(techBoxes_.begin(), techBoxes_.end()),
                     common::Carousel::Options{
                         .width = box.width, .y = box.y + box.height, .rested = [this] { showDescription(); }}));
  carousel_->addHandle(*upgrade_);
  // Opening the magic tab is what completes the step ToMagic. Any other step is applied again,
  // since the new carousel has to be locked or unlocked too.
  showStep(step_ == ToMagic && tab == Kind::Magic ? ToUpgrade : step_);
}

void FormTech::showDescription() {
  const TechBox& box = *techBoxes_[std::size_t(carousel_->index())];
  // A negative price means that there is no further level to buy.
  const bool isTop = priceOf(box.techType()) < 0;
  description_->setText(box.baseDescription());
  // Reads the touchable flag that showStep sets, so showStep has to set it before it calls this
  // method.
  media::VexelUtil::turnBtnSpriteEnableView(upgrade_.get(), upgrade_->touchable() && !isTop);
}

void FormTech::upgrade() {
  if (carousel_->isFlung()) return;
  // The lesson moves on with the tap, whether or not the purchase succeeds. Since step_ is then
  // ToReturn, the box offers no gold during a lesson.
  if (step_ == ToUpgrade) showStep(ToReturn);
  techBoxes_[std::size_t(carousel_->index())]->upgradeTech(step_ == NoLesson);
}

// --- the lesson ---

// Goes to a step of the lesson: the hand points at one button, and the others are disabled.
void FormTech::showStep(Step step) {
  step_ = step;
  warriors_->setTouchable(step == NoLesson);
  magic_->setTouchable(step == NoLesson || step == ToMagic);
  upgrade_->setTouchable(step == NoLesson || step == ToUpgrade);
  setButtonFilter(*warriors_, tab_ == Kind::Soldiers);
  setButtonFilter(*magic_, tab_ == Kind::Magic || step == ToMagic);
  carousel_->setLocked(step != NoLesson);
  showDescription();
  setButtons(step == ToMagic || step == ToUpgrade ? Buttons::None : Buttons::All);
  // Indexed by Step, so the order must match the enum. The empty name is never looked up, because
  // there is no hand at NoLesson.
  constexpr const char* kPlaces[] = {"", "hand-magic", "hand-upgrade", "hand-return"};
  if (!hand_) return;
  const base::Rect& place = drawing_.at(kPlaces[step]).box;
  hand_->setPosition(place.x, place.y);
  hand_->setScaleY(step == ToUpgrade ? -1 : 1);  // points from below, so as not to cover the line of research
}

// A lesson leads back to the first stage, even if it began in the list of stages.
bool FormTech::back() {
  forms::clearToasts();  // the message about the upgrade would cover the buttons of the next level's window
  if (step_ == NoLesson) return false;
  scenes::services().openPage(scenes::Page::Levels, 0);
  return true;
}

}  // namespace research
