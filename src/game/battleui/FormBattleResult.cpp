#include "game/battleui/FormBattleResult.h"

#include "engine/config/ConfigDynamic.h"
#include "engine/core/Util.h"
#include "engine/forms/GameEnds.h"
#include "engine/media/SoundManager.h"
#include "engine/texts/Text.h"
#include "game/battleui/BattleForms.h"
#include "game/battleui/ShareBlock.h"
#include "game/common/Hand.h"
#include "game/common/RateBox.h"
#include "rules/profile/Progress.h"

namespace battleui {
namespace {

using base::make, base::Ref;
using battle::Battle, battle::Powers;
using research::FormTech;
using texts::Text;

constexpr double kBeforeResult = 1000;  // ms

Ref<FormBattleResult> result;

}  // namespace

FormBattleResult* FormBattleResult::getExistInstance() { return result.get(); }

void FormBattleResult::show(Ref<Battle> battle, std::function<void(Exit)> leave) {
  if (result) return;
  result = make<FormBattleResult>(std::move(battle), std::move(leave));
  forms::gameEnds().add(base::handler(result.get(), &View::dispose));
  result->art_.initResource(
      result->scope_, [] { core::Util::callFunctionDelay(result->scope_, kBeforeResult, [] { result->open(); }); });
  media::SoundManager::getInstance().playBattleResultBGM(result->isWin_);
}

FormBattleResult::FormBattleResult(Ref<Battle> battle, std::function<void(Exit)> leave)
    : Form({.seconds = 0.6, .silent = true}),
      battle_(std::move(battle)),
      leave_(std::move(leave)),
      isWin_(battle_->judge->result() == battle::Result::Won),
      art_(isWin_ ? resources::FormBattleResultResourceManagerWin : resources::FormBattleResultResourceManagerLose),
      drawing_(art_, isWin_ ? "formResultWin" : "formResultLose") {
  name = "FormBattleResult";
}

void FormBattleResult::build() {
  drawing_.picture(*this, isWin_ ? "winBG" : "loseBG");
  buildStars();
  isWin_ ? buildWin() : buildLoss();
}

void FormBattleResult::buildWin() {
  common::RateBox::increaseEventCount();
  lesson_ = lesson();
  drawing_.field(*this, "award", std::to_string(battle_->judge->spoils().gold));
  auto again = button("winOneMore", Exit::Again), next = button("next", Exit::Levels);
  button("upgrade", Exit::Research);
  ShareBlock::addTo(*this, drawing_, {.stage = battle_->options.stage, .level = battle_->options.level});
  if (!lesson_) return;
  for (const auto& other : {again, next}) {  // the way leads to research
    other->setTouchable(false);
    media::VexelUtil::turnBtnSpriteEnableView(other.get(), false);
  }
  drawing_.put(*this, make<common::Hand>(), "pointer");
}

void FormBattleResult::buildLoss() {
  drawing_.picture(*this, "loseTitleWord");
  bool hasFallen = battle_->lane->baseOf(arena::Side::Right)->hp() <= 0;
  if (hasFallen)
    drawing_.picture(*this, "loseDetailWord");
  else
    drawing_.in("time").field(*this, "reason", Text::TEXT_LOSE_TIME_OVER);
  drawing_.field(*this, "advice", advice());
  button("losePlayOn", Exit::PlayOn);
  drawing_.field(*this, "playOnPrice", std::to_string(battle::WinLossManager::kRebornPrice));
  drawing_.picture(*this, "IconElixir")->setTouchable(false);
  button("loseExit", Exit::Levels);
  button("loseShop", Exit::Shop);
  button("upgrade", Exit::Research);
}

// What he has left unused, else one of two things that always help.
const std::string& FormBattleResult::advice() const {
  constexpr int kFamily = 0, kAdrenaline = 10000;  // lines of research
  int turns = battle_->board->totalTurnCount(), special = 0;
  bool hasTroops = !battle_->scene().stopCreateZombie;
  for (auto [cell, count] : battle_->statistics.created) special += count;
  if (battle_->lane->mana.isMpFull() && battle_->powers.isOpen(Powers::Freezer)) return Text::TEXT_LOSE_ADVICE_MAGIC;
  if (hasTroops && special * 4 < turns) return Text::TEXT_LOSE_ADVICE_FOURS;
  if (turns % 2) return Text::TEXT_LOSE_ADVICE_PAIRS;
  bool isFlowerWeak = profile::Progress::getTechLevel(kAdrenaline) < profile::Progress::getTechLevel(kFamily);
  return hasTroops && !isFlowerWeak ? Text::TEXT_LOSE_ADVICE_RESEARCH : Text::TEXT_LOSE_ADVICE_FLOWER;
}

static std::string lessonAfter(int level) { return "research" + std::to_string(level); }

// The first win of some levels pays for a line of research, and a hand shows the way to it.
std::optional<FormTech::Tab> FormBattleResult::lesson() const {
  const auto& [stage, level] = std::pair(battle_->options.stage, battle_->options.level);
  auto info = profile::Progress::getStageLevelInfo(stage, level);
  bool isFirst = info && info->second <= 1 && !profile::Progress::isKnown(lessonAfter(level).c_str());
  if (!isFirst || !config::ConfigDynamic::IS_NEWER_GUIDE_OPEN || stage > 0) return {};
  if (level == 0) return FormTech::Warriors;
  if (level == 3 || level == 8) return FormTech::Magic;
  return {};
}

// What was not won sleeps in grey.
void FormBattleResult::buildStars() {
  static constexpr const char* kBottles[] = {"Blue", "yellow", "Purple"};
  int won = battle_->stars ? battle_->stars->completeCount() : 0;
  for (int i = 0; battle_->stars && i < int(std::size(kBottles)); ++i) {
    auto bottle = make<media::Bitmap>(art_.picture(i < won ? kBottles[i] : "glay"));
    bottle->setTouchable(false);
    drawing_.put(*this, bottle, kBottles[i]);
  }
}

Ref<platform::Container> FormBattleResult::button(const char* picture, Exit exit) {
  std::string word = std::string(picture) + "_Zi";
  auto group = drawing_.group(*this, {picture, word.c_str()});
  bind(group, [this, exit] { leave(exit); });
  return group;
}

// Whoever goes needs no connection for it.
void FormBattleResult::leave(Exit exit) {
  auto go = [this, exit] { close([leave = leave_, exit] { leave(exit); }); };
  if (exit == Exit::PlayOn) return findRebornPrice(*this, scope_, go);
  if (exit != Exit::Again) return go();
  scenes::checkOnlineIfNeed([life = base::Life(scope_), go] {
    if (!life.over()) go();
  });
}

void FormBattleResult::ended() {
  if (lesson_) {
    FormTech::lesson = lesson_;
    profile::Progress::setStageGuided(lessonAfter(battle_->options.level).c_str());
  }
  Form::ended();
  art_.clear();
  result = nullptr;
}

void endForms() {
  for (forms::Form* form : std::initializer_list<forms::Form*>{
           FormStageStart::getExistInstance(), FormRebornGuide::getExistInstance(), result.get()})
    if (form) form->dispose();
}

}  // namespace battleui
