/*
 * Shows the heroes in pages of ten boxes and turns taps into tasks of the shared `LanxTouch`,
 * which holds the current task and hero. Boxes and window read that state anew on every frame in
 * their `update()`. `build()` creates empty boxes, and `initHeroDatas()` fills them when the ropes
 * are down. The start and give-up buttons, `back()` and used magic leave through `closeThen()`,
 * which ends the task and passes on the callback to run.
 */
#include "game/battle/FormLanx.h"

#include "engine/forms/Toast.h"
#include "engine/texts/Text.h"
#include "rules/profile/Progress.h"

namespace battle {
namespace {

using base::make, base::Ref;
using lane::HeroDataLanx;
using media::VexelUtil::enable;
using platform::Tween;
using Task = LanxTouch::Task;
namespace ease = platform::ease;
namespace prop = platform::prop;

constexpr double kFade = 0.3;
const forms::Form::Options kStaysInPlace{.backdrop = false, .slide = 0, .seconds = kFade};

}  // namespace

// --- a box ---

HeroBoxLanx::HeroBoxLanx(
    const LanxTouch& touch, lane::HeroPlacement& heroes, const resources::Drawing& drawing, int number)
    : touch_(touch), heroes_(heroes), drawing_(drawing), group_("box_hero_" + std::to_string(number)) {
  name = group_;
}

void HeroBoxLanx::onCreate() {
  View::onCreate();
  selected_ = put("icon_selected");
  icon_back_ = drawing_.of(group_).picture(*this, "icon_back");
  icon_skill_ = put("icon_skill");
  for (const auto& picture : {selected_, icon_skill_}) picture->setTouchable(false);
  frame().add(base::handler(this, &HeroBoxLanx::update));
  update();
}

Ref<platform::DisplayObject> HeroBoxLanx::put(const char* picture) {
  auto made = drawing_.in("pictures").picture(*this, picture);
  const base::Rect &here = drawing_.at(group_ + "/icon_back").box, &first = drawing_.at("box_hero_1/icon_back").box;
  // If `icon_back` is at x 20 in box 1 and at x 110 here, a picture drawn at x 25 moves to 25 +
  // 110 - 20 = 115.
  made->setPosition(made->x() + here.x - first.x, made->y() + here.y - first.y);
  return made;
}

void HeroBoxLanx::bindClick(std::function<void()> clicked) { bind(icon_back_, std::move(clicked), input::Press::Fade); }

// The box doesn't own `hero`. `turnPage()` passes the address of an element in the placement's
// list, which must stay in place while the box shows it.
void HeroBoxLanx::setBoxContent(HeroDataLanx* hero) {
  heroData_ = hero;
  if (img_hero_) img_hero_->removeFromParent(true);
  img_hero_ = nullptr;
  if (hero) {
    img_hero_ = make<common::UnitFigure>(hero->modelType);
    drawing_.of(group_).put(*this, img_hero_, "figure");
  }
  update();
}

// Magic that cools down is pale, and becomes clearer bit by bit.
void HeroBoxLanx::update() {
  bool isOnLane = heroData_ && heroes_.isIntoBattle(*heroData_);
  icon_back_->setTouchable(heroData_);
  // The null check matters: while no hero is chosen, `touch_.hero()` is null and would equal the
  // null of an empty box.
  selected_->setVisible(heroData_ && touch_.hero() == heroData_);
  icon_skill_->setVisible(isOnLane);
  if (!heroData_) return;
  img_hero_->setVisible(!isOnLane);
  double cooled = heroes_.cooldownProgress(*heroData_);
  // Rises from 0.25 through 0.5 at half time to just under 0.75, then jumps to 1, so magic that is
  // ready stands out.
  icon_skill_->setAlpha(cooled < 1 ? 0.25 + cooled / 2 : 1);
}

// --- the form ---

FormLanx::FormLanx(Ref<Battle> battle, Ref<LanxTouch> touch, std::function<void()> start, std::function<void()> giveUp)
    : Window("FormLanx", kStaysInPlace),
      battle_(std::move(battle)),
      touch_(std::move(touch)),
      start_(std::move(start)),
      giveUp_(std::move(giveUp)) {}

void FormLanx::build() {
  auto rope = drawing_.picture(*this, "mc_rope_1");
  mc_rope_1_ = rope;
  mc_rope_2_ = make<media::Bitmap>(rope->bitmapData());
  drawing_.put(*this, mc_rope_2_, "mc_rope_2");
  drawing_.picture(*this, "back");
  drawing_.field(*this, "txt_title", texts::Text::TEXT_FORM_LANX_TITLE);
  for (int number = 1; number <= HERO_BOXES_PER_PAGE; ++number) {
    auto box = make<HeroBoxLanx>(*touch_, battle_->lane->heroes, drawing_, number);
    addChild(box);
    // Captures a raw pointer, since a `Ref` in the box's own handler would keep the box alive.
    // Taps during the closing fade are dropped, or they would begin a task after `closeThen()` has
    // ended the last one.
    box->bindClick([this, box = box.get()] {
      if (!closing()) clickBox(*box);
    });
    hero_boxes_.push_back(box);
  }
  btn_prev_ = drawing_.picture(*this, "btn_prev");
  btn_next_ = drawing_.picture(*this, "btn_next");
  drawing_.picture(*this, "mc_process")->setTouchable(false);
  drawing_.picture(*this, "icon_star");
  int stars = profile::Progress::getTotalBottleStar(profile::Progress::levelInfos());
  drawing_.field(*this, "txt_star_num", std::to_string(stars));
  btn_remove_ = drawing_.picture(*this, "btn_remove");
  btn_drag_ = drawing_.picture(*this, "btn_drag");
  btn_start_battle_ = drawing_.group(*this, {"btn_start_battle", "btn_start_battle_Zi"});
  btn_giveup_battle_ = drawing_.group(*this, {"btn_giveup_battle", "btn_giveup_battle_Zi"});

  bind(btn_prev_, [this] { turnPage(-1); });
  bind(btn_next_, [this] { turnPage(1); });
  bind(btn_remove_, [this] { toggle(Task::Remove); }, input::Press::None);
  bind(btn_drag_, [this] { toggle(Task::Move); }, input::Press::None);
  bind(btn_start_battle_, [this] { startBattle(); });
  bind(btn_giveup_battle_, [this] { closeThen(giveUp_); });
  touch_->magicUsed = base::ifAlive(scope_, [this] { closeThen(start_); });
  // `update()` scales these two, and they have to shrink around their middle.
  for (const auto& button : {btn_remove_, btn_drag_}) media::VexelUtil::pivotInMiddle(*button);
  frame().add(base::handler(this, &FormLanx::update));
  appear();
}

// The window fades in while its ropes become longer. Once the ropes have their full length, the heroes appear in their
// boxes.
void FormLanx::appear() {
  Tween::to(this, 2, {{prop::alpha, 0}}, ease::backOut, {.life = scope_, .from = true});
  Tween::to(mc_rope_1_.get(), 1, {{prop::scaleY, 0}}, ease::bounceOut, {.life = scope_, .from = true});
  // This rope starts 0.1 s after the other and finishes last, after 1.1 s, so its end is the one
  // that fills the boxes.
  Tween::to(
      mc_rope_2_.get(), 1, {{prop::scaleY, 0}}, ease::bounceOut,
      {.life = scope_, .delay = 0.1, .from = true, .completed = [this] { initHeroDatas(); }});
}

void FormLanx::initHeroDatas() {
  // 10 heroes give 9 / 10 = page 0 as the last page, 11 give page 1. The cast comes before the
  // subtraction, since an unsigned size of 0 would wrap around.
  max_page_ = std::max(0, int(battle_->lane->heroes.heroes().size()) - 1) / HERO_BOXES_PER_PAGE;
  turnPage(0);
}

void FormLanx::turnPage(int by) {
  // Turning by 0 only refills the boxes. A real turn first drops the chosen hero, whose box is
  // about to show another one.
  if (by && touch_->hero()) touch_->begin(Task::None);
  cur_page_ = std::clamp(cur_page_ + by, 0, max_page_);
  enable(*btn_prev_, cur_page_ > 0);
  enable(*btn_next_, cur_page_ < max_page_);
  auto& heroes = battle_->lane->heroes.heroes();
  for (std::size_t i = 0; i < hero_boxes_.size(); ++i) {
    // With 23 heroes, page 2 starts at index 20: three boxes get heroes 20 to 22, and the other
    // seven get null.
    std::size_t index = std::size_t(cur_page_) * HERO_BOXES_PER_PAGE + i;
    hero_boxes_[i]->setBoxContent(index < heroes.size() ? &heroes[index] : nullptr);
  }
}

void FormLanx::clickBox(HeroBoxLanx& box) {
  // Not null here, since `HeroBoxLanx::update()` makes the background of an empty box untouchable.
  HeroDataLanx* hero = box.heroData();
  const lane::HeroPlacement& heroes = battle_->lane->heroes;
  // Checked first, so that a second tap on the chosen hero cancels, whether it was about to be
  // placed or to cast magic.
  if (touch_->hero() == hero) return touch_->begin(Task::None);
  if (!heroes.isIntoBattle(*hero)) return touch_->begin(Task::Place, hero);
  if (heroes.cooldownProgress(*hero) < 1) return forms::toastOnce(texts::Text::TEXT_MAGIC_IS_COOLING_DOWN);
  touch_->begin(Task::Aim, hero);
}

void FormLanx::toggle(Task task) { touch_->begin(touch_->task() == task ? Task::None : task); }

// The button of the current task looks pressed.
void FormLanx::update() {
  constexpr double kPressed = 0.85;
  btn_remove_->setScale(touch_->task() == Task::Remove ? kPressed : 1);
  btn_drag_->setScale(touch_->task() == Task::Move ? kPressed : 1);
}

void FormLanx::startBattle() {
  touch_->begin(Task::None);
  auto slide = [this](const Ref<platform::DisplayObject>& button, double delay, std::function<void()> done) {
    constexpr double kSlideDistance = 300;
    button->setTouchable(false);
    Tween::to(
        button.get(), 0.25, {{prop::x, button->x() + kSlideDistance}, {prop::autoAlpha, 0}}, ease::backOut,
        {.life = scope_, .delay = delay, .completed = std::move(done)});
  };
  slide(btn_start_battle_, 0, {});
  // Starts later and ends last, after 0.31 s, so the window closes once both buttons are gone.
  slide(btn_giveup_battle_, 0.06, [this] { closeThen(start_); });
}

void FormLanx::closeThen(const std::function<void()>& then) {
  // The first way out wins. If `back()` or used magic closes the window while the buttons still
  // slide, their later call does nothing, and `start_` isn't passed on twice.
  if (closing()) return;
  touch_->begin(Task::None);
  Tween::to(this, kFade, {{prop::alpha, 0}}, ease::quadOut, {.life = scope_});
  close(then);
}

// If the window ends without having been closed, for example because its images can't be loaded, the battle begins or
// continues without it.
void FormLanx::onDisposed() {
  Window::onDisposed();
  // The scene holds `touch_` too and uses it again for the next window, which sets its own handler
  // in `build()`.
  touch_->magicUsed = nullptr;
  if (!closing()) battle_->resume(PauseReason::Start);
}

}  // namespace battle
