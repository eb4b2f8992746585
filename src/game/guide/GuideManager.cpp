#include "game/guide/GuideManager.h"

#include "engine/config/Config.h"
#include "engine/config/ConfigDynamic.h"
#include "engine/core/GameEnds.h"
#include "engine/core/GlobalEventManager.h"
#include "engine/core/Util.h"
#include "engine/forms/FormConfirm.h"
#include "engine/forms/Layers.h"
#include "engine/input/KeyboardManager.h"
#include "engine/loading/FileLoader.h"
#include "engine/loading/ResourcePaths.h"
#include "engine/texts/Text.h"
#include "game/guide/Script.h"
#include "platform/app/App.h"
#include "platform/input/Touches.h"
#include "platform/time/Clock.h"
#include "rules/profile/Progress.h"

namespace guide {
namespace {

using base::make, base::Ref;
using battle::Battle, battle::PauseReason;
using platform::DisplayObject, platform::Stage;
using profile::Progress;

Ref<GuideManager> instance;

DisplayObject* find(DisplayObject* object, const std::string& name) {
  if (!object || object->name == name) return object;
  auto* container = dynamic_cast<platform::Container*>(object);
  for (int i = container ? container->numChildren() : 0; i--;)
    if (auto* found = find(container->childAt(i), name)) return found;
  return nullptr;
}

std::string seenKey(int script) { return fmt::format("script{}", script); }
bool isSeenBefore(int script) { return profile::Player::exists() && Progress::isKnown(seenKey(script)); }

// Whether the touched object is the skip button, or belongs to the pause menu. Such a touch isn't meant for the guide.
bool isUnrelated(const DisplayObject* touched) {
  for (; touched; touched = touched->parent())
    if (touched->name == "skip" || touched->name == "UIBattleSystem") return true;
  return false;
}

// The area of the pause button, which can be used under every mask. Empty if there is no such button.
base::Rect pauseButton() {
  DisplayObject* button = find(Stage::current(), "BtnLevelPause");
  return button && button->parent()->visible() ? button->stageBounds() : base::Rect();
}

}  // namespace

// --- the running guide ---

GuideManager& GuideManager::getInstance(int script) {
  if (!instance) {
    instance = make<GuideManager>(script);
    forms::Layers::add(forms::Layer::Form, instance);
    instance->loadScript();
  }
  return *instance;
}

GuideManager* GuideManager::getExistInstance() { return instance.get(); }
bool GuideManager::isSeen() { return instance && instance->visible(); }
bool GuideManager::wantsTapAt(base::Point position) { return isSeen() && !instance->masks_->isInHole(position); }

bool GuideManager::isBeingNewGuide() {
  return config::ConfigDynamic::IS_NEWER_GUIDE_OPEN && profile::Player::playerGuide() != GUIDE_END_STATUS;
}

void GuideManager::destroy() {
  if (Ref<GuideManager> running = instance) running->dispose();
}

void GuideManager::setTempHidden(bool hidden) {
  tempHidden_ = hidden;
  if (instance) instance->setShown(instance->shown_);
}

bool GuideManager::play(int script, std::function<void()> over) {
  if (script <= 0 || !config::ConfigDynamic::IS_NEWER_GUIDE_OPEN) return false;
  if (instance) {
    instance->waitingGuides_.push_back([script, over = std::move(over)] { play(script, over); });
    return true;
  }
  getInstance(script).overCallBack = [script, over = std::move(over)] {
    Progress::setFlag(seenKey(script));
    over();
  };
  return true;
}

// --- start and end ---

// The first lessons have no skip button for players who see them for the first time: they are short, and all others
// build on them.
bool GuideManager::isFirstLesson() const {
  return (script_ >= 1 && script_ <= 5) || script_ == GUIDE_ADD_BLOOD_ACTION_INDEX;
}

void GuideManager::onCreate() {
  View::onCreate();
  name = "GuideManager";
  masks_ = make<Masks>();
  talk_ = make<DialogBox>(
      isFirstLesson() && !isSeenBefore(script_) && !config::Config::IS_DEBUGGING
          ? std::function<void()>()
          : base::ifAlive(scope_, [this] { skipScript(); }));
  movieContainer_ = make<platform::Container>();
  movieContainer_->setTouchable(false);
  for (const Ref<DisplayObject>& child : {Ref<DisplayObject>(masks_), {talk_}, {movieContainer_}}) addChild(child);
  setShown(true);
  core::gameEnds().add(base::handler(this, &View::dispose));
}

void GuideManager::loadScript() {
  std::string path = loading::getScriptFile(fmt::format("guide/guide_{:04}.as.txt", script_), true);
  loading::load(
      scope_, path, loading::Kind::Text, [this, input = forms::InputHold::take()](const loading::Content& file) {
        input.release();
        if (file.good) return runScript(file.text);
        over();
      });
}

void GuideManager::runScript(std::string_view text) {
  Script script = readScript(
      text, {{"playerName", "default_player_name_velbrook"},
             {"guideStatus", profile::Player::playerGuide()},
             {"subGuideStatus", subGuideStatus},
             {"pveSchedule", -1}});
  if (script.error.empty()) opcodes_ = queueSteps(script.calls, script.error);
  if (!script.error.empty()) {
    base::log("guide_{:04}.txt, {}", script_, script.error);
    return over();
  }
  IS_GUIDING = true;
  constexpr int kSkipKey = 'Q';
  input::KeyboardManager::regFuncSoft(this, kSkipKey, base::handler(this, &GuideManager::skipScript));
  core::GlobalEventManager::add(this, SYNC_GUIDE_WAITING_STATUS, base::handler(this, &GuideManager::handlePause));
  Stage::current()->touched().add(base::handler(this, &GuideManager::touched));
  core::TickManager::instance().addEventListener(base::handler(this, &GuideManager::tick));
  checkProgress(0);
  run();
}

// `instance` is cleared first, since the callback may start the next guide.
void GuideManager::over() {
  if (instance != this) return;
  Ref<GuideManager> self(this);
  instance = nullptr;
  IS_GUIDING = false;
  if (visible() && parent()) fadeOut();
  if (auto over = std::exchange(overCallBack, nullptr)) over();
  for (const auto& start : std::exchange(waitingGuides_, {})) start();
  dispose();
}

// Fades out the masks and the dialog box, which outlast the guide. They move to the guide's parent, below everything
// that is added there later.
void GuideManager::fadeOut() {
  masks_->removeAll();
  for (const Ref<DisplayObject>& part : {Ref<DisplayObject>(masks_), {talk_}})
    parent()->addChildAt(part, parent()->childIndex(this));
  talk_->sink([talk = talk_.get(), masks = masks_.get()] {
    talk->removeFromParent(true);
    masks->removeFromParent(true);
  });
}

void GuideManager::onDisposed() {
  Stage::current()->touched().removeAllOf(this);
  input_.reset();
  for (const auto& object : disabled_)
    if (object) object->setTouchable(true);
  for (const auto& [name, movie] : movieDict_) movie->removeFromParent(true);
  movieDict_.clear();
  opcodes_.clear();
  delays_.clear();
  if (instance && instance != this) return;
  instance = nullptr;
  IS_GUIDING = tempHidden_ = false;
  if (Battle* running = Battle::current()) releaseBattle(*running);
}

void GuideManager::releaseBattle(Battle& battle) {
  battle.board->setAllGemMoveLimit(board::MoveLimit::None);
  battle.board->clearCreateAppointGem();
  battle.powers.freeItemUses = 0;
  battle.powers.superTime.isSuperManTimeStop = false;
  battle.resume(PauseReason::Guide);
}

// --- playing the steps ---

void GuideManager::run() {
  base::Life life(scope_);
  pageShownAt_ = platform::Clock::now();
  pageFinger_.reset();  // it has touched the previous page
  while (!opcodes_.empty()) {
    QueuedStep next = std::move(opcodes_.front());
    opcodes_.pop_front();
    later(next.delay, [this, act = next.act] { act(*this); });
    if (life.over() || next.waits || waitResLoading_) return;
  }
  over();  // for scripts without a step that ends the guide
}

void GuideManager::later(double milliseconds, std::function<void()> act) {
  if (milliseconds <= 0) return act();
  delays_.after(int(milliseconds), std::move(act));
}

// A battle can also be paused without the player, for example after a login on another device. If input is off at that
// moment, the guide's time goes on, since the player couldn't resume the battle before input is on again.
void GuideManager::tick(const core::TickEvent& event) {
  if (!paused_ || !Stage::current()->input()) delays_.tick(event.interval);
  talk_->showTurnArrow(canTurnPage());
}

void GuideManager::waitFor(const std::function<void(std::function<void()>)>& start) {
  waitResLoading_ = true;
  start([this] {
    later(1, [this] {
      waitResLoading_ = false;
      run();
    });
  });
}

// The second tap of a double tap was meant for the previous page.
bool GuideManager::canTurnPage() const {
  const bool isNew = platform::Clock::now() - pageShownAt_ < platform::kDoubleTapMs;
  return waitsForPlayer() && !masks_->isBlocking() && !isNew;
}

// The finger that has touched the page turns it when it is lifted.
void GuideManager::touched(const platform::TouchEvent& event) {
  using platform::TouchPhase;
  const auto* stage = Stage::current();
  for (const auto* lifted : event.all(stage, TouchPhase::Ended)) {
    if (pageFinger_ != lifted->id) continue;
    if (waitsForPlayer() && !lifted->cancelled) return run();
    pageFinger_.reset();
  }
  const auto* touch = event.touch(stage, TouchPhase::Began);
  if (!touch || isUnrelated(touch->target.get()) || forms::FormConfirm::curConfirmNum()) return;
  if (masks_->isInHole(touch->position)) return;
  // Magic and items work only in the hole of a task. Elsewhere, the touch is meant for the guide.
  input::DisplayUtil::cancelPresses(find(Stage::current(), "UIBattleMain"));
  if (canTurnPage()) {
    pageFinger_ = touch->id;
  } else {
    input::DisplayUtil::cancelPresses(find(Stage::current(), "AddBloodMovie"));  // her offer would cover the page
  }
}

void GuideManager::skipScript() {
  constexpr int kLastLesson = 4;
  auto [stage, level] = Progress::getNewestStageIndex(Progress::levelInfos());
  if (stage > 0 || level > kLastLesson) return skip();
  auto yes = base::ifAlive(scope_, [this] { skip(); });
  forms::FormConfirm::show(
      texts::Text::TEXT_GUIDE_SKIP_TIPS, {.yes = yes, .type = forms::FormConfirm::Type::SkipLesson});
}

// Skips the remaining steps, except those that must run in any case, see `QueuedStep::whenSkipped`.
void GuideManager::skip() {
  base::Life life(scope_);
  for (const QueuedStep& queued : std::exchange(opcodes_, {})) {
    if (queued.whenSkipped) queued.act(*this);
    if (life.over()) return;
  }
  over();
}

// Ends the guide if it waits for something that can't happen: the player can neither turn the page nor do a task.
void GuideManager::checkProgress(int stuckSeconds) {
  if (stuckSeconds >= kMaxStuckSeconds) {
    base::log("guide {} ends, since it waits for something that can't happen", script_);
    return over();
  }
  later(1000, [this, stuckSeconds] {
    const bool canAct = !input_ && (!masks_->isBlocking() || masks_->isTaskPossible());
    const bool isStuck = waitsForPlayer() && !canAct && !forms::FormConfirm::curConfirmNum();
    checkProgress(isStuck ? stuckSeconds + 1 : 0);
  });
}

// Hides the guide during a pause, since it would cover the pause menu.
void GuideManager::handlePause(bool paused) {
  paused_ = paused;
  setShown(shown_);
}

// --- functions for the steps ---

void GuideManager::setShown(bool shown) {
  shown_ = shown;
  setVisible(shown && !tempHidden_ && !paused_);
}

DialogBox& GuideManager::talk() {
  setShown(true);
  return *talk_;
}

void GuideManager::addMask(const std::string& name, ScreenBlock::Options options) {
  options.open = pauseButton();
  auto handleTarget = [this](int status) {
    if (!waitsForPlayer()) return;
    if (status < 0) return run();
    subGuideStatus = status;
    over();
  };
  ScreenBlock& mask = masks_->add(name, handleTarget, options);
  if (!options.maskOnly)
    later(kTaskMs, [mask = base::Weak<ScreenBlock>(&mask)] {
      if (mask) mask->setVisible(false);
    });
  if (parent()) parent()->setChildIndex(this, parent()->numChildren() - 1);
}

void GuideManager::holdInput(bool held) { input_ = held ? std::optional(forms::InputHold::take()) : std::nullopt; }

void GuideManager::enable(const std::string& name, bool enabled) {
  DisplayObject* object = find(Stage::current(), name);
  if (!object) return base::log("guide {}: there is no visible object named {}", script_, name);
  object->setTouchable(enabled);
  if (!enabled) disabled_.push_back(object);
}

void GuideManager::addMovie(const std::string& name, const Movie& movie) {
  removeMovie(name);
  movieDict_[name] = movie;
  movieContainer_->addChild(movie);
}

void GuideManager::addHintMovie(const std::string& name, const Movie& movie) {
  removeMovie(name);
  movieDict_[name] = movie;
  movie->setTouchable(false);
  forms::Layers::add(forms::Layer::Effect, movie);
}

DisplayObject* GuideManager::movie(const std::string& name) const {
  auto found = movieDict_.find(name);
  return found == movieDict_.end() ? nullptr : found->second.get();
}

void GuideManager::removeMovie(const std::string& name) {
  if (auto movie = movieDict_.extract(name)) movie.mapped()->removeFromParent(true);
}

}  // namespace guide
