#include "game/battleui/BattleForms.h"

#include "engine/config/ConfigDynamic.h"
#include "engine/core/Util.h"
#include "engine/forms/RaiseTipsManager.h"
#include "engine/media/SoundManager.h"
#include "engine/resources/AssetTables.h"
#include "engine/texts/Text.h"
#include "game/common/Hand.h"
#include "rules/profile/Progress.h"

namespace battleui {
namespace {

using base::make, base::Ref;
using research::FormTech;
using texts::Text;

constexpr double kStay = 750, kBeforeResult = 1000;  // ms
constexpr forms::Form::Options kNoMask{.mask = false};

Ref<FormBattleResult> result;

}  // namespace

// --- the banner ---

FormStageStart::FormStageStart(const battle::Battle& battle, std::function<void()> over)
    : Window("formStageStart", kNoMask), battle_(battle), over_(std::move(over)) {}

void FormStageStart::build() {
  auto type = battle_.scene().winRequirementData.type;
  drawing_.state =
      type == battle::WinLossManager::CancelCells || type == battle::WinLossManager::BreakBoards ? "cells" : "portal";
  drawing_.picture(*this, "JianBianBanTou");
  drawing_.picture(*this, "Stage Start");
  auto lower = drawing_.picture(*this, "Kuang");
  auto upper = make<media::Bitmap>(lower->bitmapData());
  const auto& top = drawing_.at("KuangTop").box;
  upper->setScaleY(-1);
  upper->setPosition(top.x, top.y + top.height);
  addChild(upper);
  auto goal =
      make<GoalView>(battle_.scene(), drawing_, GoalView::Options{battle_.options.stage, battle_.options.level, false});
  addChild(goal);
  if (battle_.judge) goal->setBoxsCount(battle_.judge->goals());
  resources::DataCharacterImageResource.getSingleData(scope_, 0, [this](const Ref<media::BitmapData>* picture) {
    if (picture) drawing_.put(*this, make<media::Bitmap>(*picture), "character");
  });
  core::Util::callFunctionDelay(scope_, kStay + 500, [this] { close(); });
}

void FormStageStart::ended() {
  Window::ended();
  if (over_) std::exchange(over_, nullptr)();
}

// --- play on? ---

FormRebornGuide::FormRebornGuide(std::function<bool()> playOn, std::function<void()> giveUp)
    : Window("FormRebornGuide"), playOn_(std::move(playOn)), giveUp_(std::move(giveUp)) {}

void FormRebornGuide::build() {
  drawing_.picture(*this, "bg");
  drawing_.picture(*this, "title");
  std::string text = Text::TEXT_FORM_REBORN_GUIDE;
  for (auto at = text.find("/n/n"); at != std::string::npos; at = text.find("/n/n")) text.replace(at, 4, "\n");
  drawing_.field(*this, "explanation", text);
  auto confirm = drawing_.group(*this, {"btnConfirmBack", "WordConfirm", "IconElixir"});
  drawing_.field(*confirm, "price", std::to_string(battle::WinLossManager::kRebornPrice));
  auto cancel = drawing_.group(*this, {"btnCancelBack", "WordCancel"});
  seconds_ = drawing_.field(*cancel, "countdown", fmt::format("({})", left_));
  bind(confirm, [this] {
    if (playOn_()) return close();
    forms::RaiseTipsManager::addRaiseTips(Text::TEXT_DIAMOND_NOT_ENOUGH);
  });
  bind(cancel, [this] { close(giveUp_); });
  core::Util::callFunctionDelay(scope_, 1000, [this] { countDown(); });
}

void FormRebornGuide::countDown() {
  if (closing()) return;
  if (--left_ <= 0) return close(giveUp_);
  seconds_->setText(fmt::format("({})", left_));
  core::Util::callFunctionDelay(scope_, 1000, [this] { countDown(); });
}

// --- the result ---

bool FormBattleResult::isView() { return bool(result); }

void FormBattleResult::show(battle::Battle& battle, std::function<void(Exit)> leave) {
  if (result) return;
  result = make<FormBattleResult>(battle, std::move(leave));
  forms::gameEnds().add(base::handler(result.get(), &View::dispose));
  result->art_.initResource(
      result->scope_, [] { core::Util::callFunctionDelay(result->scope_, kBeforeResult, [] { result->open(); }); });
  media::SoundManager::getInstance().playBattleResultBGM(result->isWin_);
}

FormBattleResult::FormBattleResult(battle::Battle& battle, std::function<void(Exit)> leave)
    : Form({.seconds = 0.6}),
      battle_(battle),
      leave_(std::move(leave)),
      isWin_(battle.judge->result() == battle::Result::Won),
      art_(isWin_ ? resources::FormBattleResultResourceManagerWin : resources::FormBattleResultResourceManagerLose),
      drawing_(art_, isWin_ ? "formResultWin" : "formResultLose") {
  name = "FormBattleResult";
}

void FormBattleResult::build() {
  drawing_.picture(*this, isWin_ ? "winBG" : "loseBG");
  buildStars();
  if (isWin_) {
    drawing_.field(*this, "award", std::to_string(battle_.judge->spoils().gold));
    button("winOneMore", Exit::Again);
    button("next", Exit::Levels);
  } else {
    drawing_.picture(*this, "loseTitleWord");
    drawing_.picture(*this, "loseDetailWord");
    button("losePlayOn", Exit::PlayOn);
    drawing_.field(*this, "playOnPrice", std::to_string(battle::WinLossManager::kRebornPrice));
    drawing_.picture(*this, "IconElixir")->setTouchable(false);
    button("loseExit", Exit::Levels);
    button("loseShop", Exit::Shop);
  }
  button("upgrade", Exit::Research);
  lesson_ = lesson();
  if (lesson_) drawing_.put(*this, make<common::Hand>(), "pointer");
}

// The first win of some levels pays for a line of research, and a hand shows the way to it.
std::optional<FormTech::Tab> FormBattleResult::lesson() const {
  const auto& [stage, level] = std::pair(battle_.options.stage, battle_.options.level);
  auto info = profile::Progress::getStageLevelInfo(stage, level);
  bool isFirst = isWin_ && info && info->second <= 1;
  if (!isFirst || !config::ConfigDynamic::IS_NEWER_GUIDE_OPEN || stage > 0) return {};
  if (level == 0) return FormTech::Warriors;
  if (level == 3 || level == 8) return FormTech::Magic;
  return {};
}

// What was not won sleeps in grey.
void FormBattleResult::buildStars() {
  static constexpr const char* kBottles[] = {"Blue", "yellow", "Purple"};
  int won = battle_.stars ? battle_.stars->completeCount() : 0;
  for (int i = 0; i < int(std::size(kBottles)); ++i) {
    if (i < won) {
      auto bottle = drawing_.picture(*this, kBottles[i]);
      bottle->setTouchable(false);
      continue;
    }
    auto grey = make<media::Bitmap>(art_.picture("glay"));
    drawing_.put(*this, grey, kBottles[i]);
  }
}

void FormBattleResult::button(const char* picture, Exit exit) {
  std::string word = std::string(picture) + "_Zi";
  bind(drawing_.group(*this, {picture, word.c_str()}), [this, exit] { leave(exit); });
}

void FormBattleResult::leave(Exit exit) {
  if (exit == Exit::PlayOn && !battle_.judge->doRebornHandle()) {
    forms::RaiseTipsManager::addRaiseTips(Text::TEXT_DIAMOND_NOT_ENOUGH);
    return;
  }
  close([leave = leave_, exit] { leave(exit); });
}

void FormBattleResult::ended() {
  if (lesson_) FormTech::lesson = lesson_;
  Form::ended();
  art_.clear();
  result = nullptr;
}

}  // namespace battleui
