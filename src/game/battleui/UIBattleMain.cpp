/*
 * Assembles the battle screen and links its parts to the rules. onCreate() adds the views from
 * back to front, and update() then copies the state of the battle into the patient, the goal and
 * the wishes on each frame. Taps on powers come back as callbacks, which play the effects or lead
 * to an offer. Offers pass through offer(), which pauses and resumes the battle. patientInBed_ is
 * the figure now visible in the bed, while patient_ remains the animated one.
 */
#include "game/battleui/UIBattleMain.h"

#include "engine/core/GlobalEventManager.h"
#include "engine/forms/Sound.h"
#include "engine/forms/Toast.h"
#include "engine/texts/Text.h"
#include "game/battleui/StarShelf.h"
#include "game/battleui/UIBadges.h"
#include "game/common/WellPatient.h"
#include "game/effects/BattleSpecialUtil.h"
#include "game/guide/DialogBox.h"
#include "game/guide/GuideManager.h"
#include "rules/profile/Progress.h"
#include "rules/shop/Purchase.h"
#include "rules/shop/ShopItemGuideManager.h"
#include "rules/tables/ShopDataManager.h"

namespace battleui {
namespace {

using base::make, base::Ref;
using battle::Battle, battle::Powers;
using platform::Tween;
using texts::Text;
namespace prop = platform::prop;

constexpr base::Point kPatientPosition{790, 370}, kBoardMiddle{353, 371};

}  // namespace

IconScoreTxtMini::IconScoreTxtMini(const resources::ScreenAtlas& atlas, std::uint32_t points) {
  constexpr int kDigitWidth = 13, kPlus = 10;
  setTouchable(false);
  auto icon = make<media::Bitmap>(atlas.picture("IconScoreBig"));
  // Raised by its own height, so the icon stands on the origin.
  media::VexelUtil::put(*this, icon, {0, -icon->height()});
  digits_ = make<media::BitmapFontDigit>(atlas.series("IconDigit_"), kDigitWidth, kPlus);
  media::VexelUtil::put(*this, digits_, {40, -30})->setCount(points);
}

void UIBattleMain::onCreate() {
  View::onCreate();
  name = "UIBattleMain";
  buildBack();
  gauges_ = make<Gauges>(battle_, drawing_, above_, [this](int item) { offerNowOrLater(item); });
  addChild(gauges_);
  patientNumber_ = profile::Progress::getStageLevelPatientIndex(battle_.options.stage, battle_.options.level);
  if (battle_.mode.isVersus())
    patient_ = make<PatientMovieSpineBattle_PVP>(std::uint32_t(patientNumber_));
  else
    patient_ = make<PatientMovieSpineBattle>(std::uint32_t(patientNumber_));
  patient_->setPosition(kPatientPosition.x, kPatientPosition.y);
  // At first both names mean the same object; celebrate() separates them.
  addChild(patientInBed_ = patient_);
  buildBoxes();
  addChild(make<UIBadges>(battle_, drawing_, [this](int item) { offerBadge(item); }));
  const auto& scene = battle_.scene();
  goal_ = make<GoalView>(
      scene, GoalView::goalCount(scene) ? drawing_.in("combos") : drawing_,
      GoalView::Options{
          .stage = battle_.options.stage, .level = battle_.options.level, .isVersus = battle_.mode.isVersus()});
  addChild(goal_);

  addChild(make<StarShelf>(drawing_, above_));
  wishes_ = make<WishView>(drawing_);
  addChild(wishes_);
  core::GlobalEventManager::add(
      this, battle::TickSuperManTimeManager::EVENT_REMOVE_SUPER_MAN_TIME_PARTICLE,
      {scope_, [] { forms::toast(Text::TEXT_SUPER_TIME_OVER); }});
  frame().add(base::handler(this, &UIBattleMain::update));
  update();
}

// Everything that never changes is drawn as one batch.
void UIBattleMain::buildBack() {
  auto back = make<platform::Batch>();
  auto add = [&](const std::string& name, double x, double y) {
    auto picture = make<media::Bitmap>(drawing_.atlas().picture(name));
    picture->setPosition(x, y);
    back->add(*picture);
  };
  const base::Rect& corner = drawing_.at("ChessBoardBack_1").box;
  // Squares alternate by the parity of row + col: (0, 0) and (1, 1) get the first picture, (0, 1)
  // and (1, 0) the second. They are all placed from the corner of the first.
  for (int row = 0; row < board::GemCoord::rowMax; ++row)
    for (int col = 0; col < board::GemCoord::colMax; ++col)
      add((row + col) % 2 ? "ChessBoardBack_2" : "ChessBoardBack_1", corner.x + col * board::GemCoord::GAP_X,
          corner.y + row * board::GemCoord::GAP_Y);
  // Added after the squares and in this order, so later pictures cover earlier ones where they
  // overlap.
  for (const char* name :
       {"Plant_1", "Plant_2", "Plant_3", "Plant_4", "Plant_5", "Plant_6", "BattlePlatform", "TimeBarBack", "UIBack_1",
        "HpMagicBarBack", "TargetBack"})
    add(name, drawing_.at(name).box.x, drawing_.at(name).box.y);
  back->setTouchable(false);
  addChild(back);
}

void UIBattleMain::buildBoxes() {
  auto add = [this](const PowerBox::Row& row, bool locked) {
    auto box = make<PowerBox>(battle_, drawing_, row, locked);
    box->used = [this](PowerBox& used) { showPower(used); };
    box->offerItem = [this](int item) { offerNowOrLater(item); };
    addChild(box);
  };
  for (const auto& item : PowerBox::items(battle_.mode.isVersus())) add(item, false);
  // Only magics can be locked; the items above are always open.
  for (const auto& magic : PowerBox::magics()) add(magic, !battle_.powers.isOpen(magic.power));
}

void UIBattleMain::update() {
  if (battle_.board->isOver()) wishes_->removeClouds();
  showPatient();
  patient_->frozen = battle_.isShownFrozen(battle::Board);
  // The counts are fetched anew on each frame, so the goal view needs no event when something is
  // collected.
  goal_->setBoxCounts(battle_.judge->goals());
}

// Each patient has five levels, and is healthy after the last one. A white flash hides the change.
void UIBattleMain::celebrate() {
  effects::BattleSpecialUtil::playColorMaskOnScene(scope_, 0xFFFFFF, 0.5);
  // Levels count from 0: with five per patient, level 4 gives 5 % 5 = 0 and goes on, while level 3
  // gives 4 and leaves after the flash.
  if ((battle_.options.level + 1) % profile::Progress::kLevelsPerPatient) return;
  patientInBed_ = make<common::WellPatient>(patientNumber_);
  drawing_.put(*this, patientInBed_, "well");
  // Takes over the sick patient's depth, so that views added later still cover the bed.
  setChildIndex(patientInBed_.get(), childIndex(patient_.get()));
  // Hidden, not dropped, because update() goes on writing to patient_. The fading in showPatient()
  // applies to the healthy figure from now on.
  patient_->setVisible(false);
}

// While the patient speaks in a dialog, the bed beside the board is empty.
void UIBattleMain::showPatient() {
  constexpr double kFade = 0.1;  // per frame
  const bool speaks = common::WellPatient::isSpeaker(patientNumber_, guide::DialogBox::leftCharacter());
  // A full fade takes ten frames. It starts from the current alpha, so it can turn round midway,
  // and the clamp stops it at 0 and 1.
  patientInBed_->setAutoAlpha(std::clamp(patientInBed_->alpha() + (speaks ? -kFade : kFade), 0., 1.));
}

void UIBattleMain::showPower(PowerBox& box) {
  if (box.power() == Powers::Freezer) return effects::BattleSpecialUtil::doClockView(scope_, {});
  if (box.power() == Powers::CellTrumpet)
    return effects::BattleSpecialUtil::doSpecialGemMagicView(scope_, resources::Buff, kBoardMiddle);
  // Of the remaining powers, only these two send something to gems; the others show nothing here.
  if (box.power() != Powers::Catalyzer && box.power() != Powers::CellGenerator) return;
  forms::playSound("bgs_cell_generator");
  // Reads the targets of the power just used, which works because PowerBox calls back directly
  // after use() succeeds.
  for (const auto& gem : battle_.powers.targets())
    effects::fly(
        scope_, above_,
        {.from = box.middle(),
         .to = gem->position(),
         .seconds = Powers::kFlightMs / 1000.,
         .trail = effects::Flight::Purple});
}

// In versus play, an item that has run out is offered later, in the menu.
void UIBattleMain::offerNowOrLater(int item) {
  if (battle_.mode.isVersus()) {
    // Only remembers the item; the battle goes on without a shop window.
    shop::ShopItemGuideManager::setGuideItem(item);
  } else {
    offer(item);
  }
}

void UIBattleMain::offerBadge(int item) {
  // Where troops are forbidden a badge would be of no use, so the player gets the reason instead
  // of an offer.
  if (battle_.scene().noTroops) return forms::toastOnce(Text::TEXT_SUMMON_FORBIDDEN);
  offer(item);
}

// Pauses the battle until the player has answered, except in versus play.
void UIBattleMain::offer(int item) {
  int goods = tables::ShopDataManager::getGoodsIDByItemId(item);
  // No offer for an item that the shop doesn't sell, during a guide, or while the battle is
  // paused. The last also stops a second tap from opening another offer when the first has paused
  // the battle.
  if (goods < 0 || battle_.isGamePaused() || guide::GuideManager::IS_GUIDING) return;
  if (!battle_.mode.isVersus()) battle_.pause(battle::PauseReason::Offer);
  // The argument is ignored, so the battle resumes whatever the player chose. The reason must
  // match the one given to pause().
  shop::offerInShop(scope_, goods, [this](bool) { battle_.resume(battle::PauseReason::Offer); });
}

}  // namespace battleui
