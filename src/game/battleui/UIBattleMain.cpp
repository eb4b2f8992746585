#include "game/battleui/UIBattleMain.h"

#include "engine/config/ConfigDynamic.h"
#include "engine/core/GlobalEventManager.h"
#include "engine/core/StringUtil.h"
#include "engine/core/TimeUtil.h"
#include "engine/forms/RaiseTipsManager.h"
#include "engine/media/SoundManager.h"
#include "engine/texts/Text.h"
#include "game/battleui/EyeTipsMovie.h"
#include "game/battleui/UICombos.h"
#include "game/battleui/UISoldierSpecialStatis.h"
#include "game/effects/BattleSpecialUtil.h"
#include "game/effects/EffectAmazingCombos.h"
#include "game/guide/GuideManager.h"
#include "rules/board/GemEffect.h"
#include "rules/profile/Codes.h"
#include "rules/profile/Progress.h"
#include "rules/profile/Shown.h"
#include "rules/shop/Purchase.h"
#include "rules/shop/ShopItemGuideManager.h"
#include "rules/tables/ShopDataManger.h"

namespace battleui {
namespace {

using base::make, base::Ref;
using battle::Battle, battle::Powers;
using platform::Tween;
using texts::Text;
namespace prop = platform::prop;

constexpr std::uint32_t kWhite = 0xFFFFFF, kRed = 0xFF0000, kPink = 0xFF00FF;
constexpr int kMagicOpensAt[] = {1, 3, 4};  // numbers of levels
constexpr base::Point kPatient{790, 370}, kBoard{353, 371};
constexpr std::uint32_t kBuff = 75;  // effect

battle::Result loses(arena::Side side) {
  return side == arena::Side::Left ? battle::Result::Won : battle::Result::Lost;
}

// Bars glide to their new length.
void glide(platform::DisplayObject& bar, double share) {
  double way = std::clamp(share, 0., 1.) - bar.scaleX();
  bar.setScaleX(bar.scaleX() + (std::abs(way) < 0.002 ? way : way * 0.15));
}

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

void HpBarTop::setRatio(double ratio) { glide(*bar_, ratio); }

IconScoreTxtMini::IconScoreTxtMini(const resources::ScreenAtlas& atlas, std::uint32_t points) {
  constexpr int kDigitWidth = 13, kPlus = 10;
  setTouchable(false);
  auto icon = make<media::Bitmap>(atlas.picture("IconScoreBig"));
  media::VexelUtil::put(*this, icon, {0, -icon->height()});
  media::VexelUtil::put(*this, make<media::BitmapFontDigit>(atlas.series("IconDigit_"), kDigitWidth, kPlus), {40, -30})
      ->setCount(points);
}

void UIBattleMain::onCreate() {
  View::onCreate();
  name = "UIBattleMain";
  buildBack();
  buildGauges();
  buildBoxes();
  auto patient =
      std::uint32_t(profile::Progress::getStageLevelPatientIndex(battle_.options.stage, battle_.options.level));
  if (battle_.mode.isVersus())
    patient_ = make<PatientMovieSpineBattle_PVP>(patient);
  else
    patient_ = make<PatientMovieSpineBattle>(patient);
  patient_->setPosition(kPatient.x, kPatient.y);
  addChild(patient_);
  addChild(make<UISoldierSpecialStatis>(battle_, drawing_, [this](int item) { offer(item); }));
  addChild(make<UICombos>(drawing_));
  const auto& scene = battle_.scene();
  goal_ = make<GoalView>(
      scene, GoalView::boxes(scene) ? drawing_.in("combos") : drawing_,
      GoalView::Options{
          .stage = battle_.options.stage, .level = battle_.options.level, .seconds = battle_.mode.seconds});
  addChild(goal_);

  using Bus = core::GlobalEventManager;
  using Wishes = hazards::CancelRequireManager;
  Bus::add(this, Wishes::SYNC_REQUIREMENT_DIALOG_CLOUD_INIT, base::handler(this, &UIBattleMain::hearWish));
  Bus::add(this, Wishes::SYNC_MEET_NEEDS_VIEW, base::handler(this, &UIBattleMain::hearWishOver));
  Bus::add(this, Wishes::SYNC_NO_MEET_NEEDS_VIEW, base::handler(this, &UIBattleMain::hearWishOver));
  Bus::add(this, battle::JudgeStarManager::EVENT_JUDGE_STAR_ADD, base::handler(this, &UIBattleMain::addStar));
  Bus::add(this, battle::JudgeStarManager::EVENT_JUDGE_STAR_OVER, base::handler(this, &UIBattleMain::loseStar));
  Bus::add(
      this, battle::TickSuperManTimeManager::EVENT_REMOVE_SUPER_MAN_TIME_PARTICLE,
      {scope_, [] { forms::RaiseTipsManager::addRaiseTips(Text::TEXT_SUPER_TIME_OVER); }});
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
  addChild(make<EyeTipsMovie>(drawing_, [this] {
    if (battle_.board->eyeTips.doEyeTips())
      media::SoundManager::getInstance().playBGSCached("bgs_purchase_success");
    else if (battle_.lane->mana.mp() < config::ConfigDynamic::EYE_TIPS_CONSUME_MAGIC_COUNT)
      forms::RaiseTipsManager::refuse(Text::TEXT_MP_NOT_ENOUGH);
  }));
  bottle_ = make<media::BitmapMovie_Timer>(100, drawing_.atlas().movie("Action_00"));
  drawing_.put(*this, bottle_, "Action_00");
  bind(bottle_, [this] { useBottle(); });
  constexpr int kDigitWidth = 13;
  bottles_ = make<media::BitmapFontDigit>(drawing_.atlas().series("IconDigit_"), kDigitWidth);
  drawing_.put(*this, bottles_, "bottleCount");
  bottles_->setTouchable(false);
  moves_ = drawing_.field(*this, "moves");
  mana_ = drawing_.field(*this, "mana");
  if (battle_.judge->levelTimeLimit() > 0) clock_ = drawing_.field(*this, "clock");
  hpLeft_ = drawing_.field(*this, "hpGerms");
  hpRight_ = drawing_.field(*this, "hpOwn");
  barLeft_ = make<HpBarTop>(drawing_, "HpBarUpBack", "HpBarUp");
  barRight_ = make<HpBarTop>(drawing_, "HpBarUpBack", "HpBarUp", false);
  constexpr base::Point kBarLeft{115, 16}, kBarRight{493, 16};
  barLeft_->setPosition(kBarLeft.x, kBarLeft.y);
  barRight_->setPosition(kBarRight.x, kBarRight.y);
  auto bases = make<platform::Container>();  // stay lit in a pause
  for (const auto& part : std::initializer_list<Ref<platform::DisplayObject>>{barLeft_, barRight_, hpLeft_, hpRight_})
    bases->addChild(part);
  above_->addChildAt(bases, 0);
  if (battle_.hazards->special && drawing_.state == "challenge") buildScore();
}

void UIBattleMain::buildScore() {
  auto line = [this](const char* icon, const char* field) {
    auto back = make<media::Bitmap>(drawing_.atlas().picture("IconScoreBack"));
    const base::Rect& first = drawing_.at("IconScoreBack").box;
    const base::Rect& place = drawing_.at(icon).box;
    media::VexelUtil::put(*this, back, {first.x, first.y + place.y - drawing_.at("IconLvBig").box.y});
    drawing_.picture(*this, icon);
    return drawing_.field(*this, field);
  };
  level_ = line("IconLvBig", "challengeLevel");
  score_ = line("IconScoreBig", "challengeScore");
}

void UIBattleMain::buildBoxes() {
  auto add = [this](const PowerBox::Row& row, bool locked) {
    auto box = make<PowerBox>(battle_, drawing_, row, locked);
    box->used = [this](PowerBox& used) { showPower(used); };
    box->lacking = [this](int item) { buy(item); };
    addChild(box);
  };
  for (const auto& item : PowerBox::items(battle_.mode.isVersus())) add(item, false);
  int index = 0;
  for (const auto& magic : PowerBox::magics()) add(magic, battle_.scene().ID < kMagicOpensAt[index++]);
}

void UIBattleMain::follow() {
  showMoves();
  showMana();
  showClock();
  showBases();
  showScore();
  bool isWon = battle_.judge->result() == battle::Result::Won && !battle_.mode.isVersus() && !battle_.run;
  if (isWon && !isWon_) patient_->rejoice();
  isWon_ = isWon;
  patient_->frozen = battle_.isStill(battle::Board) && !isWon;
  goal_->setBoxsCount(battle_.judge->goals());
}

void UIBattleMain::bounce(const Ref<platform::TextField>& field, const std::string& text) {
  if (field->text() == text) return;
  bool first = field->text().empty();
  field->setText(text);
  if (!first) input::DisplayUtil::bounceDisplayObject(field.get());
}

// Red, and shaking from time to time.
void UIBattleMain::alarm(const Ref<platform::TextField>& field, bool on, double amplitude, double& nextShake) {
  field->setColour(on ? kRed : kWhite);
  double now = double(battle_.laneTime.now());
  if (!on || now < nextShake) return;
  constexpr double kEvery = 1500;
  nextShake = now + kEvery;
  input::DisplayUtil::shakeObj(field.get(), {.times = 10, .amp = amplitude});
}

void UIBattleMain::showMoves() {
  const auto& steps = battle_.board->steps;
  if (!steps.isGemStepsLimit()) return bounce(moves_, "Moves:  \u221e/\u221e");
  bounce(moves_, fmt::format("Moves:{}/{}", steps.curGemSteps(), steps.maxGemStemps()));
  glide(*movesBar_, steps.curGemSteps() / double(steps.maxGemStemps()));
}

// An alarm as long as it doesn't pay for the dearest magic.
void UIBattleMain::showMana() {
  const auto& mana = battle_.lane->mana;
  bounce(mana_, fmt::format("{}/{}", mana.mp(), mana.maxMp()));
  glide(*manaBar_, mana.mp() / double(std::max(mana.maxMp(), 1)));
  int dearest = 0;
  for (const auto& magic : PowerBox::magics()) dearest = std::max(dearest, battle_.powers.cost(magic.power));
  bool isLow = mana.mp() < dearest;
  alarm(mana_, isLow, 5, nextManaShake_);
  auto bottles = std::uint32_t(battle_.career->itemCount(battle_.powers.itemOf(Powers::MagicBottle)));
  if (bottles != bottles_->count() || !bottles_->numChildren()) bottles_->setCount(bottles);
  if (isLow == bottle_->isPlaying()) return;
  isLow ? bottle_->gotoAndPlay(1) : bottle_->gotoAndStop(1);
  if (isLow && !guide::GuideManager::IS_GUIDING) profile::Progress::setStageGuided("mpGuide");
}

// The last seconds jump at the player.
void UIBattleMain::showClock() {
  constexpr int kLastMinute = 60, kLastSeconds = 10;
  if (!clock_) return timeBar_->setScaleX(1);
  int limit = battle_.judge->levelTimeLimit();
  double left = std::max(limit - battle_.judge->curTimeTotal() / 1000., 0.);
  timeBar_->setScaleX(std::min(left / limit, 1.));
  if (left <= kLastMinute) clock_->setColour(kPink);
  std::string text = core::TimeUtil::formatSecondString(std::ceil(left));
  if (left > kLastSeconds || text == clock_->text()) return bounce(clock_, text);
  clock_->setText(text);
  input::DisplayUtil::bounceDisplayObject({}, clock_.get(), {.from = 2}, {});
}

void UIBattleMain::showScore() {
  if (!score_) return;
  int level = battle_.hazards->special->curChallengeLevel(), score = battle_.hazards->special->score.score();
  bounce(level_, level == hazards::AISpecialmanager::CHALLENGE_MAX_LEVEL ? "Lv.Max" : fmt::format("Lv.{}", level + 1));
  shownScore_ = std::min<double>(score, shownScore_ + std::max(1., (score - shownScore_) * 0.1));
  score_->setText(core::StringUtil::grouped(int(shownScore_)));
}

void UIBattleMain::showBases() {
  auto show = [this](arena::Side side, double most, const auto& field, const auto& bar) {
    const auto* base = battle_.lane->baseOf(side);
    double hp = base ? base->hp() : 0;
    bool isBeaten = battle_.judge->result() == loses(side);
    if (isBeaten && (battle_.mode.isVersus() || side == arena::Side::Right)) hp = 0;  // by time, or on another device
    double& shown = shownHp_[int(side)];                                              // runs after the truth
    shown = shown < 0 || std::abs(hp - shown) < 2 ? hp : shown + (hp - shown) * 0.2;
    field->setText(fmt::format("{}/{}", std::int64_t(shown), std::int64_t(most)));
    bar->setRatio(hp / std::max(most, 1.));
    return hp;
  };
  bool isEndless = hazards::GemSceneAIManager::judgeStageBattleInfiniteChallengeByStageIndex(battle_.options.stage);
  bool gateCounts = battle_.mode.isVersus() ||
                    (!isEndless && battle_.scene().winRequirementData.type == battle::WinLossManager::BreakGate);
  if (gateCounts)
    show(arena::Side::Left, battle_.lane->baseOf(arena::Side::Left)->data->maxHp_final(), hpLeft_, barLeft_);
  else
    hpLeft_->setText("\u221e/\u221e"), barLeft_->setVisible(false);
  double most = battle_.playerBaseHp();
  bool isLow = show(arena::Side::Right, most, hpRight_, barRight_) <= most / 2;
  alarm(hpRight_, isLow, 20, nextHpShake_);
}

void UIBattleMain::hearWish(const base::Value& value) {
  Ref<hazards::CancelRequire> wish(value.object<hazards::CancelRequire>());
  if (!wish) return;
  auto cloud = make<DialogCloud>(wish, drawing_.in("campaign"));
  addChild(cloud);
  clouds_.push_back(cloud);
  arrangeClouds();
}

// Over the patient's head, and below the score. Several wishes share the room there, the highest beside the nurse's
// hand.
void UIBattleMain::arrangeClouds() {
  constexpr double kBelowScore = 52;
  struct Place {
    double scale;
    base::Point first, second;  // the third stands below the first
  };
  static constexpr Place kPlaces[] = {
      {1, {790, 195}, {}}, {0.72, {816, 145}, {760, 208}}, {0.6, {825, 121}, {748, 173}}};
  if (clouds_.empty()) return;
  const Place& place = kPlaces[std::min(clouds_.size(), std::size(kPlaces)) - 1];
  for (std::size_t i = 0; i < clouds_.size(); ++i) {
    base::Point foot = i % 2 ? place.second : place.first;
    if (i > 1) foot.y += 2 * (place.second.y - place.first.y);
    if (score_) foot.y += kBelowScore;
    clouds_[i]->stand(foot, place.scale);
  }
}

void UIBattleMain::hearWishOver(const base::Value& value) {
  auto* wish = value.object<hazards::CancelRequire>();
  std::erase_if(clouds_, [wish](const Ref<DialogCloud>& cloud) {
    if (&cloud->wish() != wish) return false;
    cloud->leave(wish->state == hazards::CancelRequire::Met);
    return true;
  });
  arrangeClouds();
}

// The bottle itself flies to the shelf.
void UIBattleMain::addStar(const base::Value& value) {
  static constexpr const char* kBottles[] = {"Blue", "Yellow", "Purple"};
  constexpr double kLifts = 0.25, kLarge = 1.7, kFlies = 0.6;
  auto* star = value.object<battle::StarModel>();
  if (!star || star->starNum < 1 || star->starNum > int(std::size(kBottles))) return;
  auto bottle = make<media::Bitmap>(starBottle(star->starNum));
  bottle->setPivot(bottle->width() / 2, bottle->height() / 2);
  bottle->setTouchable(false);
  base::Point from = star->gem->position() + kStarPlace;
  bottle->setPosition(from.x, from.y);
  above_->addChild(bottle);
  const base::Rect& place = drawing_.in("campaign").at(kBottles[star->starNum - 1]).box;
  base::Point to{place.x + place.width / 2, place.y + place.height / 2};
  auto landed = [this, bottle, number = star->starNum, name = kBottles[star->starNum - 1]] {
    bottle->removeFromParent(true);
    shelve(name, number);
  };
  auto go = [=, this] {
    effects::fly(scope_, above_, {.from = from, .to = to, .seconds = kFlies});
    Tween::to(
        bottle.get(), kFlies, {{prop::x, to.x}, {prop::y, to.y}, {prop::scale, place.width / bottle->width()}},
        platform::ease::quadOut, {.life = scope_, .completed = landed});
  };
  Tween::to(bottle.get(), kLifts, {{prop::scale, kLarge}}, platform::ease::backOut, {.life = scope_, .completed = go});
}

void UIBattleMain::shelve(const char* bottle, int star) {
  constexpr std::uint32_t kSparkle = 51;
  constexpr int kMark = 20;
  auto drawing = drawing_.in("campaign");
  const base::Rect& place = drawing.at(bottle).box;
  drawing.picture(*this, bottle)->setTouchable(false);
  auto mark = make<media::Bitmap>(goalIcon(kMark));
  mark->setTouchable(false);
  media::VexelUtil::put(*this, mark, {place.x + (place.width - mark->width()) / 2, drawing.at("starMarks").box.y});
  effects::playEffect(scope_, kSparkle, above_, {place.x + place.width / 2, place.y + place.height / 2});
  media::SoundManager::getInstance().playBGSCached("bgs_star_" + std::to_string(star));
}

void UIBattleMain::loseStar(const base::Value& value) {
  auto* star = value.object<battle::StarModel>();
  if (star && !star->isStarViewed) media::SoundManager::getInstance().playBGSCached("bgs_star_lost");
}

void UIBattleMain::showPower(PowerBox& box) {
  if (box.power() == Powers::Freezer) return effects::BattleSpecialUtil::doClockView(scope_, {});
  if (box.power() == Powers::CellTrumpet)
    return effects::BattleSpecialUtil::doSpecialGemMagicView(scope_, kBuff, kBoard);
  if (box.power() != Powers::Catalyzer && box.power() != Powers::CellGenerator) return;
  media::SoundManager::getInstance().playBGSCached("bgs_cell_generator");
  for (const auto& gem : battle_.powers.targets())
    effects::fly(
        scope_, above_,
        {.from = box.middle(),
         .to = gem->position(),
         .seconds = Powers::kFlight / 1000.,
         .trail = effects::Flight::Purple});
}

void UIBattleMain::useBottle() {
  if (battle_.lane->mana.isMpFull()) return forms::RaiseTipsManager::refuse(Text::TEXT_MP_IS_FULL);
  switch (battle_.powers.use(Powers::MagicBottle)) {
    case Powers::Answer::Done:
      media::SoundManager::getInstance().playBGSCached("bgs_cell_generator");
      bottleTrail_ = make<media::TweenShadowVexel>(bottle_.get(), 80, 1500, 2.5);
      bottleTrail_->start({.duration = 1500});
      profile::shown().usage(PowerBox::kUsage, 2001, 0, "");
      break;
    case Powers::Answer::ItemLacking:
      forms::RaiseTipsManager::refuse(Text::TEXT_ITEM_NOT_ENOUGH);
      return buy(battle_.powers.itemOf(Powers::MagicBottle));
    case Powers::Answer::UsedUp:
      forms::RaiseTipsManager::refuse(Text::TEXT_PVP_MAGIC_BOTTLE_ONCE_ONLY);
      break;
    default:
      break;
  }
}

// Between players what was missing is offered in the menu afterwards.
void UIBattleMain::buy(int item) {
  battle_.mode.isVersus() ? shop::ShopItemGuideManager::setGuideItem(item) : offer(item);
}

// The battle waits for the answer, unless somebody else fights it, too.
void UIBattleMain::offer(int item) {
  int goods = tables::ShopDataManger::getGoodsIDByItemId(item);
  if (goods < 0 || battle_.isGamePaused() || guide::GuideManager::IS_GUIDING) return;
  if (!battle_.mode.isVersus()) battle_.pause(battle::Hold::Offer);
  shop::offerInShop(scope_, goods, [this](shop::Outcome) { battle_.resume(battle::Hold::Offer); });
}

}  // namespace battleui
