#include "game/battleui/UIBattleMain.h"

#include "engine/core/GlobalEventManager.h"
#include "engine/core/TimeUtil.h"
#include "engine/forms/RaiseTipsManager.h"
#include "engine/media/SoundManager.h"
#include "engine/texts/Text.h"
#include "game/battleui/ComboView.h"
#include "game/battleui/SoldierStock.h"
#include "game/common/BattleSpecialUtil.h"
#include "game/common/EffectAmazingCombos.h"
#include "game/guide/GuideManager.h"
#include "rules/board/GemEffect.h"
#include "rules/profile/Progress.h"
#include "rules/shop/Purchase.h"
#include "rules/tables/ShopDataManger.h"

namespace battleui {
namespace {

using base::make, base::Ref;
using battle::Battle, battle::Powers;
using texts::Text;

constexpr std::uint32_t kWhite = 0xFFFFFF, kRed = 0xFF0000, kLastMinute = 0xFF00FF;
constexpr int kMagicOpensAt[] = {1, 3, 4};  // numbers of levels
constexpr base::Point kPatient{790, 370};

}  // namespace

HpBarTop::HpBarTop(const resources::Drawing& drawing, const char* back, const char* bar, bool leftAnchored) {
  auto under = make<media::Bitmap>(drawing.atlas().picture(back));
  bar_ = make<media::Bitmap>(drawing.atlas().picture(bar));
  addChild(under);
  addChild(bar_);
  setTouchable(false);
  if (leftAnchored) return;
  bar_->setPivotX(bar_->width());
  bar_->setX(under->width());
}

void HpBarTop::setRatio(double ratio) { bar_->setScaleX(std::clamp(ratio, 0., 1.)); }

void UIBattleMain::onCreate() {
  View::onCreate();
  name = "UIBattleMain";
  buildBack();
  buildGauges();
  buildBoxes();
  patient_ = make<PatientMovieSpineBattle>(
      std::uint32_t(profile::Progress::getStageLevelPatientIndex(battle_.options.stage, battle_.options.level)));
  patient_->setPosition(kPatient.x, kPatient.y);
  addChild(patient_);
  addChild(make<UISoldierSpecialStatis>(battle_, drawing_, [this](int item) { buy(item); }));
  addChild(make<UICombos>(drawing_));
  goal_ = make<GoalView>(battle_.scene(), drawing_, GoalView::Options{battle_.options.stage, battle_.options.level});
  addChild(goal_);

  using Bus = core::GlobalEventManager;
  using Wishes = hazards::CancelRequireManager;
  Bus::add(this, Wishes::SYNC_REQUIREMENT_DIALOG_CLOUD_INIT, base::handler(this, &UIBattleMain::hearWish));
  Bus::add(this, Wishes::SYNC_MEET_NEEDS_VIEW, base::handler(this, &UIBattleMain::hearWishOver));
  Bus::add(this, Wishes::SYNC_NO_MEET_NEEDS_VIEW, base::handler(this, &UIBattleMain::hearWishOver));
  Bus::add(this, battle::JudgeStarManager::EVENT_JUDGE_STAR_ADD, base::handler(this, &UIBattleMain::addStar));
  frame().add(base::handler(this, &UIBattleMain::follow));
  follow();
}

// What never changes is one picture of many pieces.
void UIBattleMain::buildBack() {
  auto back = make<platform::Batch>();
  auto add = [&](const std::string& name, double x, double y) {
    auto picture = make<media::Bitmap>(drawing_.atlas().picture(name));
    picture->setPosition(x, y);
    back->add(*picture);
  };
  const base::Rect& corner = drawing_.at("ChessBoardBack_1").box;
  for (int row = 0; row < board::GemCoord::rowMax; ++row)
    for (int col = 0; col < board::GemCoord::colMax; ++col)
      add((row + col) % 2 ? "ChessBoardBack_2" : "ChessBoardBack_1", corner.x + col * board::GemCoord::GAP_X,
          corner.y + row * board::GemCoord::GAP_Y);
  for (const char* name :
       {"Plant_1", "Plant_2", "Plant_3", "Plant_4", "Plant_5", "Plant_6", "BattlePlatform", "TimeBarBack", "UIBack_1",
        "HpMagicBarBack", "TargetBack"})
    add(name, drawing_.at(name).box.x, drawing_.at(name).box.y);
  back->setTouchable(false);
  addChild(back);
}

void UIBattleMain::buildGauges() {
  timeBar_ = drawing_.picture(*this, "TimeBar");
  movesBar_ = drawing_.picture(*this, "HpBar");
  manaBar_ = drawing_.picture(*this, "MagicBar");
  drawing_.picture(*this, "EyeBack");
  auto eye = drawing_.group(*this, {"EyeWhite", "EyePupil"});
  bind(
      eye, [this] { battle_.board->eyeTips.doEyeTips(); }, input::Press::Shrink, "");
  bottle_ = make<media::BitmapMovie_Timer>(100, drawing_.atlas().movie("Action_00"));
  drawing_.put(*this, bottle_, "Action_00");
  bind(bottle_, [this] { useBottle(); });
  constexpr int kDigitWidth = 13;
  bottles_ = make<media::BitmapFontDigit>(drawing_.atlas().series("IconDigit_"), kDigitWidth);
  drawing_.put(*this, bottles_, "bottleCount");
  bottles_->setTouchable(false);
  moves_ = drawing_.field(*this, "moves");
  mana_ = drawing_.field(*this, "mana");
  if (battle_.judge && battle_.judge->levelTimeLimit() > 0) clock_ = drawing_.field(*this, "clock");
  hpLeft_ = drawing_.field(*this, "hpGerms");
  hpRight_ = drawing_.field(*this, "hpOwn");
  barLeft_ = make<HpBarTop>(drawing_, "HpBarUpBack", "HpBarUp");
  barRight_ = make<HpBarTop>(drawing_, "HpBarUpBack", "HpBarUp", false);
  constexpr base::Point kBarLeft{115, 16}, kBarRight{493, 16};
  barLeft_->setPosition(kBarLeft.x, kBarLeft.y);
  barRight_->setPosition(kBarRight.x, kBarRight.y);
  addChildAt(barLeft_, childIndex(hpLeft_.get()));
  addChildAt(barRight_, childIndex(hpLeft_.get()));
  for (const auto& field : {moves_, mana_, clock_, hpLeft_, hpRight_})
    if (field) field->setTouchable(false);
}

void UIBattleMain::buildBoxes() {
  auto add = [this](const PowerBox::Row& row, bool locked) {
    auto box = make<PowerBox>(battle_, drawing_, row, locked);
    box->used = [this](PowerBox& used) { showPower(used); };
    box->lacking = [this](int item) { buy(item); };
    addChild(box);
  };
  for (const auto& item : PowerBox::items()) add(item, false);
  int index = 0;
  for (const auto& magic : PowerBox::magics()) add(magic, battle_.scene().ID < kMagicOpensAt[index++]);
}

void UIBattleMain::follow() {
  showMoves();
  showMana();
  showClock();
  showBases();
  patient_->frozen = battle_.isStill(battle::Board);
  if (battle_.judge) goal_->setBoxsCount(battle_.judge->goals());
}

void UIBattleMain::bounce(const Ref<platform::TextField>& field, const std::string& text) {
  if (field->text() == text) return;
  bool first = field->text().empty();
  field->setText(text);
  if (!first) input::DisplayUtil::bounceDisplayObject(field.get());
}

void UIBattleMain::showMoves() {
  const auto& steps = battle_.board->steps;
  if (!steps.isGemStepsLimit()) return bounce(moves_, "Moves:  \u221e/\u221e");
  bounce(moves_, fmt::format("Moves:{}/{}", steps.curGemSteps(), steps.maxGemStemps()));
  movesBar_->setScaleX(std::clamp(steps.curGemSteps() / double(steps.maxGemStemps()), 0., 1.));
}

// Red and shaking as long as it doesn't pay for the dearest magic.
void UIBattleMain::showMana() {
  const auto& mana = battle_.lane->mana;
  bounce(mana_, fmt::format("{}/{}", mana.mp(), mana.maxMp()));
  manaBar_->setScaleX(std::clamp(mana.mp() / double(std::max(mana.maxMp(), 1)), 0., 1.));
  int dearest = 0;
  for (const auto& magic : PowerBox::magics()) dearest = std::max(dearest, battle_.powers.cost(magic.power));
  bool isLow = mana.mp() < dearest;
  mana_->setColour(isLow ? kRed : kWhite);
  auto bottles = std::uint32_t(battle_.career->itemCount(battle_.powers.itemOf(Powers::MagicBottle)));
  if (bottles != bottles_->count() || !bottles_->numChildren()) bottles_->setCount(bottles);
  if (isLow == bottle_->isPlaying()) return;
  isLow ? bottle_->gotoAndPlay(1) : bottle_->gotoAndStop(1);
  if (isLow && !guide::GuideManager::IS_GUIDING) profile::Progress::setStageGuided("mpGuide");
}

void UIBattleMain::showClock() {
  if (!clock_) return timeBar_->setScaleX(1);
  int limit = battle_.judge->levelTimeLimit();
  double left = std::max(limit - battle_.judge->curTimeTotal() / 1000., 0.);
  timeBar_->setScaleX(std::min(left / limit, 1.));
  if (left <= 60) clock_->setColour(kLastMinute);
  bounce(clock_, core::TimeUtil::formatSecondString(std::ceil(left)));
}

void UIBattleMain::showBases() {
  auto show = [this](arena::Side side, double most, const auto& field, const auto& bar) {
    const auto* base = battle_.lane->baseOf(side);
    double hp = base ? base->hp() : 0;
    field->setText(fmt::format("{}/{}", std::int64_t(hp), std::int64_t(most)));
    bar->setRatio(hp / std::max(most, 1.));
    return hp;
  };
  bool gateCounts = battle_.scene().winRequirementData.type == battle::WinLossManager::BreakGate;
  if (gateCounts)
    show(arena::Side::Left, battle_.lane->baseOf(arena::Side::Left)->data->maxHp_final(), hpLeft_, barLeft_);
  else
    hpLeft_->setText("\u221e/\u221e"), barLeft_->setVisible(false);
  double most = battle_.playerBaseHp();
  bool alarm = show(arena::Side::Right, most, hpRight_, barRight_) <= most / 2;
  hpRight_->setColour(alarm ? kRed : kWhite);
  double now = double(battle_.laneTime.now());
  if (!alarm || now < nextShake_) return;
  constexpr double kEvery = 1500;
  nextShake_ = now + kEvery;
  input::DisplayUtil::shakeObj(hpRight_.get(), {.times = 10, .amp = 6});
}

void UIBattleMain::hearWish(const base::Value& value) {
  Ref<hazards::CancelRequire> wish(value.object<hazards::CancelRequire>());
  if (!wish) return;
  auto cloud = make<DialogCloud>(wish, drawing_.in("campaign"));
  if (!clouds_.empty()) cloud->setX(cloud->x() - 60);  // beside the one that is still there
  addChild(cloud);
  clouds_.push_back(cloud);
}

void UIBattleMain::hearWishOver(const base::Value& value) {
  auto* wish = value.object<hazards::CancelRequire>();
  std::erase_if(clouds_, [wish](const Ref<DialogCloud>& cloud) {
    if (&cloud->wish() != wish) return false;
    cloud->leave(wish->state == hazards::CancelRequire::Met);
    return true;
  });
}

void UIBattleMain::addStar(const base::Value& value) {
  static constexpr const char* kBottles[] = {"Blue", "Yellow", "Purple"};
  auto* star = value.object<battle::StarModel>();
  if (!star || star->starNum < 1 || star->starNum > int(std::size(kBottles))) return;
  const char* bottle = kBottles[star->starNum - 1];
  auto drawing = drawing_.in("campaign");
  const base::Rect& place = drawing.at(bottle).box;
  common::fly(
      scope_, above_,
      {.from = star->gem->position(),
       .to = {place.x, place.y},
       .carried = make<media::Bitmap>(drawing_.atlas().picture(bottle))},
      [this, drawing, bottle, place] {
        constexpr std::uint32_t kSparkle = 51;
        drawing.picture(*this, bottle)->setTouchable(false);
        common::playEffect(scope_, kSparkle, above_, {place.x + place.width / 2, place.y + place.height / 2});
      });
}

void UIBattleMain::showPower(PowerBox& box) {
  if (box.power() == Powers::Freezer) return common::BattleSpecialUtil::doClockView(scope_, {});
  if (box.power() != Powers::Catalyzer && box.power() != Powers::CellGenerator) return;
  media::SoundManager::getInstance().playBGSCached("bgs_cell_generator");
  for (const auto& gem : battle_.powers.targets())
    common::fly(
        scope_, above_,
        {.from = box.middle(),
         .to = gem->position(),
         .seconds = Powers::kFlight / 1000.,
         .trail = common::Flight::Purple});
}

void UIBattleMain::useBottle() {
  if (battle_.lane->mana.isMpFull()) {
    forms::RaiseTipsManager::addRaiseTips(Text::TEXT_MP_IS_FULL);
    return;
  }
  switch (battle_.powers.use(Powers::MagicBottle)) {
    case Powers::Answer::Done:
      media::SoundManager::getInstance().playBGSCached("bgs_cell_generator");
      break;
    case Powers::Answer::ItemLacking:
      forms::RaiseTipsManager::addRaiseTips(Text::TEXT_ITEM_NOT_ENOUGH);
      return buy(battle_.powers.itemOf(Powers::MagicBottle));
    default:
      break;
  }
}

// The battle waits for the answer.
void UIBattleMain::buy(int item) {
  int goods = tables::ShopDataManger::getGoodsIDByItemId(item);
  if (goods < 0 || battle_.isGamePaused()) return;
  battle_.pause(battle::Hold::Offer);
  shop::purchaseInShop(scope_, goods, [this](shop::Outcome) { battle_.resume(battle::Hold::Offer); });
}

}  // namespace battleui
