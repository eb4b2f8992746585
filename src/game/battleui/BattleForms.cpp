/*
 * Builds the two forms from the named parts of their atlases. The banner closes itself after a
 * fixed time. The offer ends by being accepted, declined or left until the countdown runs out, and
 * passes the matching callback to close(). Accepting first goes through withRebornDiamonds(), so
 * the battle continues only once the diamonds are there.
 */
#include "game/battleui/BattleForms.h"

#include "engine/core/TickManager.h"
#include "engine/core/Util.h"
#include "engine/resources/AssetTables.h"
#include "engine/texts/Text.h"
#include "game/scenes/Scenes.h"
#include "rules/shop/Purchase.h"

namespace battleui {
namespace {

using base::make, base::Ref;
using battle::Battle;
using texts::Text;

constexpr double kStay = 750;  // ms

}  // namespace

// --- the banner ---

FormStageStart::FormStageStart(Ref<Battle> battle, std::function<void()> over)
    : Window("formStageStart", {.backdrop = false, .onClosed = std::move(over)}), battle_(std::move(battle)) {}

void FormStageStart::build() {
  // The number of kinds of goal selects the layout, so the state is set before anything is drawn.
  const int kinds = GoalView::goalCount(battle_->scene());
  drawing_.state = kinds == 0 ? "portal" : kinds == 1 ? "oneKind" : "cells";
  drawing_.picture(*this, "JianBianBanTou");
  drawing_.picture(*this, "Stage Start");
  if (battle_->options.mode == arena::Mode::Campaign) {
    drawing_.picture(*this, "ribbon");
    addLevelName(*this, drawing_, battle_->options.stage, battle_->options.level);
  }
  auto lower = drawing_.picture(*this, "Kuang");
  // The upper edge of the frame is the lower one upside down. A negative scale makes it extend
  // upwards from its y, so it is placed at the bottom of its box: for a top of 100 and a height of
  // 40, y is 140.
  auto upper = make<media::Bitmap>(lower->bitmapData());
  const auto& top = drawing_.at("KuangTop").box;
  upper->setScaleY(-1);
  upper->setPosition(top.x, top.y + top.height);
  addChild(upper);
  addChild(make<GoalView>(
      battle_->scene(), drawing_,
      GoalView::Options{
          .stage = battle_->options.stage,
          .level = battle_->options.level,
          .bullets = false,
          .counts = GoalView::Counts::Full}));
  resources::DataCharacterImageResource.getSingleData(scope_, 0, [this](const Ref<media::BitmapData>* picture) {
    if (!picture) return;
    auto doctor = make<media::Bitmap>(*picture);
    drawing_.put(*this, doctor, "character");
    // A picture 240 wide in a box of 120 is scaled by 0.5 in both directions.
    doctor->setScale(drawing_.at("character").box.width / doctor->width());
  });
  // The callback owns the hold on input, so the player stays locked out until it runs after 750 +
  // 500 = 1250 ms.
  core::Util::callFunctionDelay(scope_, kStay + 500, [this, input = forms::InputHold::take()] { close(); });
}

// --- the offer to play on ---

FormRebornGuide::FormRebornGuide(std::function<void()> playOn, std::function<void()> giveUp)
    : Window("FormRebornGuide"), playOn_(std::move(playOn)), giveUp_(std::move(giveUp)) {}

void FormRebornGuide::build() {
  drawing_.picture(*this, "bg");
  drawing_.picture(*this, "title");
  std::string text = Text::TEXT_FORM_REBORN_GUIDE;
  // The text marks a paragraph with the four characters `/n/n`, not with real line breaks. Each
  // mark becomes a single one.
  for (auto at = text.find("/n/n"); at != std::string::npos; at = text.find("/n/n")) text.replace(at, 4, "\n");
  drawing_.field(*this, "explanation", text);
  auto confirm = drawing_.group(*this, {"btnConfirmBack", "WordConfirm", "IconElixir"});
  drawing_.field(*confirm, "price", std::to_string(battle::WinLossManager::kRebornPrice));
  auto cancel = drawing_.group(*this, {"btnCancelBack", "WordCancel"});
  // The second name in the list above, so the index depends on that order. stopCountDown() moves
  // this word.
  wordCancel_ = cancel->childAt(1);
  countdown_ = drawing_.field(*cancel, "countdown", fmt::format("({})", secondsLeft_));
  bind(confirm, [this] {
    stopCountDown();
    // If the player returns without diamonds, the form is shown again, now without a countdown.
    withRebornDiamonds(*this, scope_, [this] { close(playOn_); });
  });
  bind(cancel, [this] { close(giveUp_); });
  constexpr int kSecond = 1000;
  // `TickTimerManager` pauses the countdown while the game is in the background.
  core::TickTimerManager::add(base::handler(this, &FormRebornGuide::countDown), kSecond);
}

// The form appears at the moment of a defeat, when the player may still be swiping. Input stays off for a moment, so
// that such a swipe can't buy anything.
void FormRebornGuide::onOpened() {
  constexpr double kInputDelayMs = 500;
  core::Util::callFunctionDelay(scope_, kInputDelayMs, [hold = forms::InputHold::take()] { hold.release(); });
}

void FormRebornGuide::countDown() {
  // Ticks can still arrive after the offer was accepted or while the form closes, and must not
  // give up the battle then.
  if (closing() || !countdown_) return;
  countdown_->setText(fmt::format("({})", --secondsLeft_));
  // The count starts at 10, so the tenth tick reaches 0.
  if (secondsLeft_ <= 0) close(giveUp_);
}

// The countdown stops when the player accepts, because buying diamonds can take a while. Without the seconds, the text
// on the button is centered.
void FormRebornGuide::stopCountDown() {
  if (!countdown_) return;
  // The null marks the countdown as stopped, for countDown() as well as for a second call of this
  // method.
  std::exchange(countdown_, nullptr)->removeFromParent(true);
  const base::Rect &button = drawing_.at("btnCancelBack").box, &word = drawing_.at("WordCancel").box;
  // The position is relative to the button: a word 80 wide on a button of 200 goes to 60.
  wordCancel_->setX((button.width - word.width) / 2);
}

bool canOfferReborn() { return shop::canGetDiamonds(battle::WinLossManager::kRebornPrice); }

void withRebornDiamonds(forms::Form& form, const base::Life& life, std::function<void()> then) {
  scenes::checkOnlineIfNeed([&form, life, then = std::move(then)] {
    // The form may be gone when the check answers, and `form` is only a reference to it.
    if (life.over()) return;
    auto showForm = [&form] { form.setShown(true); };
    form.setShown(false);
    shop::ensureDiamonds(
        life, battle::WinLossManager::kRebornPrice,
        [showForm, then] {
          showForm();
          then();
        },
        showForm);
  });
}

}  // namespace battleui
