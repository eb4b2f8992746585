#include "game/research/FormTech.h"

#include <algorithm>
#include <utility>

#include "base/Join.h"
#include "engine/config/ConfigDynamic.h"
#include "engine/forms/Toast.h"
#include "engine/resources/ScreenAtlases.h"
#include "game/common/AssetsManager.h"
#include "game/common/DescriptionBoard.h"
#include "game/common/Hand.h"
#include "game/common/LevelUpForms.h"
#include "rules/profile/Player.h"
#include "rules/profile/Progress.h"
#include "rules/research/Gains.h"
#include "rules/tables/DataTechLine.h"

namespace research {

using media::VexelUtil::put;
using profile::Progress;

static const std::vector<int>& linesOf(FormTech::Tab tab) {
  static const std::vector<int> lines[] = {
      {0, 1, 2, 3, 4, 5, 6, 7, 9, 10}, {10000, 10001, 10002, 10003, 10004, 10005, 10006, 10008}};
  return lines[tab];
}

namespace {

struct Lesson {
  int level;
  FormTech::Tab tab;
};
constexpr Lesson kLessons[] = {{0, FormTech::Warriors}, {3, FormTech::Magic}, {8, FormTech::Magic}};

std::string dueKey(int level) { return "researchOwed" + std::to_string(level); }
std::string doneKey(int level) { return "research" + std::to_string(level); }

// A lesson is only due in the difficulty mode in which the player has won the gold for it.
bool isDue(const Lesson& lesson) {
  return config::ConfigDynamic::IS_NEWER_GUIDE_OPEN && Progress::hasFlag(dueKey(lesson.level)) &&
         !Progress::isKnown(doneKey(lesson.level));
}

}  // namespace

void FormTech::scheduleLesson(int stage, int level) {
  auto info = Progress::getStageLevelInfo(stage, level);
  bool isFirst = !info || info->second <= 1;
  bool hasLesson = stage == 0 && std::ranges::count(kLessons, level, &Lesson::level) > 0;
  if (isFirst && hasLesson) Progress::setFlag(dueKey(level));
}

int FormTech::lineToTeach() {
  constexpr int kMostLevels = 2;  // further ones are expensive, and would use up what the player has saved
  auto isCheap = [](int line) { return Progress::getTechLevel(line) < kMostLevels && canResearch(line); };
  for (const Lesson& lesson : kLessons) {
    if (!isDue(lesson)) continue;
    const std::vector<int>& lines = linesOf(lesson.tab);
    if (auto line = std::ranges::find_if(lines, isCheap); line != lines.end()) return *line;
  }
  return -1;
}

int FormTech::priceOf(int line) {
  int price = -1;
  base::Scope now;
  tables::DataTechLine::instance().getSingleData(now, line, [&](const tables::XMLTechLineData* found) {
    if (found) price = found->priceAfter(Progress::getTechLevel(line));
  });
  return price;
}

bool FormTech::canResearch(int line) {
  const int price = priceOf(line);
  return price >= 0 && price <= profile::Player::gold();
}

static FormTech::Tab tabOf(int line) {
  return std::ranges::count(linesOf(FormTech::Magic), line) ? FormTech::Magic : FormTech::Warriors;
}

FormTech::FormTech(int line)
    : line_(line), tab_(tabOf(line)), drawing_(resources::HudMenuMainResourceManager, "HudMenuMain-techs") {
  if (std::ranges::none_of(kLessons, isDue)) return;
  step_ = ToUpgrade;  // `beginLesson` decides once the prices are loaded
  popupHold_ = core::FuncOrderManager::hold();
}

// Loads the lines of both tabs, since a lesson needs all prices.
static void loadLines(const base::Life& life, std::function<void()> done) {
  base::Join lines(life, "research", std::move(done));
  for (FormTech::Tab tab : {FormTech::Warriors, FormTech::Magic})
    for (int line : linesOf(tab))
      tables::DataTechLine::instance().getSingleData(
          base::Scope::program(), line,
          [ended = lines.part(std::to_string(line))](const tables::XMLTechLineData* found) { ended(found); });
  lines.go();
}

void FormTech::onCreate() {
  View::onCreate();
  name = "FormTech";
  forms::keepToastsLow(scope_);
  loading_ = forms::LoadingAction::start(0);
  common::AssetsManager::preloadIconTechTexture(scope_, [this] {
    loadLines(scope_, [this] {
      loading_.end();
      build();
    });
  });
}

void FormTech::build() {
  drawing_.put(*this, base::make<common::DescriptionBoard>(), "DiscriptionBoard");
  row_ = put(*this, base::make<platform::Container>());
  description_ = drawing_.in("warriors").field(*this, "description");
  gain_ = drawing_.field(*this, "gain");
  upgrade_ = drawing_.group(*this, {"BtnUpgrade", "WordLevelUp"});
  auto openTab = [this](Tab tab) {
    return [this, tab] {
      if (tab != tab_) showTab(tab);
    };
  };
  warriors_ = addTab(drawing_, "tab-warriors", "IconWarrior", "TxtWarrior", openTab(Warriors));
  magic_ = addTab(drawing_, "tab-magic", "IconMagic", "TxtMagic", openTab(Magic));
  bind(upgrade_, [this] { upgrade(); });
  if (step_ != NoLesson) beginLesson();
  showTab(tab_);
  common::FormChallengeLevelUp::showIfDue(scope_);
}

void FormTech::showTab(Tab tab) {
  tab_ = tab;
  techBoxes_.clear();
  const std::vector<int>& lines = linesOf(tab);
  for (int line : lines)
    techBoxes_.push_back(base::make<TechBox>(line, tab == Warriors ? TechBox::Warrior : TechBox::Magic));
  for (const auto& box : techBoxes_) box->changed = [this] { showDescription(); };
  auto first = std::ranges::find(lines, line_);
  if (first != lines.end()) line_ = -1;  // next time, the tab begins with its first line
  const base::Rect& box = drawing_.in("warriors").at("TechWarriorBack").box;
  row_->removeChildren(true);
  carousel_ =
      put(*row_, base::make<common::Carousel>(
                     common::Carousel::Boxes(techBoxes_.begin(), techBoxes_.end()),
                     common::Carousel::Options{
                         .width = box.width,
                         .y = box.y + box.height,
                         .first = first == lines.end() ? 0 : int(first - lines.begin()),
                         .rested = [this] { showDescription(); }}));
  showStep(step_ == ToMagic && tab == Magic ? ToUpgrade : step_);
}

void FormTech::showDescription() {
  const TechBox& box = *techBoxes_[std::size_t(carousel_->index())];
  description_->setText(box.baseDescription());
  gain_->setText("");
  media::VexelUtil::turnBtnSpriteEnableView(upgrade_.get(), upgrade_->touchable() && !box.isTop());
  gainRequest_.restart();
  describeGain(gainRequest_, box.techType(), box.level(), box.isTop(), [this](const std::string& gain) {
    gain_->setText(gain);
  });
}

void FormTech::upgrade() {
  if (carousel_->isFlung()) return;
  // The first lesson also counts as given if an advised line on the other tab has replaced it.
  bool isFirst = true;
  for (const Lesson& lesson : kLessons)
    if (isDue(lesson) && (std::exchange(isFirst, false) || lesson.tab == tab_))
      Progress::setFlag(doneKey(lesson.level));
  auto callback = base::ifAlive(scope_, [this](int result) {
    if (step_ != ToUpgrade) return;
    // If the connection has failed, nothing was bought. The hand stays for another attempt, but the player may leave.
    canLeave_ = result == Progress::FAILED;
    showStep(canLeave_ ? ToUpgrade : ToReturn);
  });
  techBoxes_[std::size_t(carousel_->index())]->upgradeTech(step_ == NoLesson, callback);
}

// --- the lesson ---

// Begins a lesson, unless there is nothing to buy. After a defeat, the lesson is about the line that the player was
// advised to research. If the player is still saving gold for that, the lesson has to wait.
void FormTech::beginLesson() {
  const int taught = lineToTeach();
  if (line_ < 0) line_ = taught;
  if (taught < 0 || !canResearch(line_)) {
    step_ = NoLesson;
    popupHold_ = nullptr;
    return;
  }
  step_ = tabOf(line_) == tab_ ? ToUpgrade : ToMagic;
  hand_ = put(*this, base::make<common::Hand>());
}

// Goes to a step of the lesson: the hand points at one button, and the others are disabled.
void FormTech::showStep(Step step) {
  step_ = step;
  warriors_->setTouchable(step == NoLesson);
  magic_->setTouchable(step == NoLesson || step == ToMagic);
  upgrade_->setTouchable(step == NoLesson || step == ToUpgrade);
  setButtonFilter(*warriors_, tab_ == Warriors);
  setButtonFilter(*magic_, tab_ == Magic || step == ToMagic);
  carousel_->setLocked(step != NoLesson);
  showDescription();
  if (guidingChanged) guidingChanged();
  constexpr const char* kPlaces[] = {"", "hand-magic", "hand-upgrade", "hand-return"};
  if (!hand_) return;
  const base::Rect& place = drawing_.at(kPlaces[step]).box;
  hand_->setPosition(place.x, place.y);
  hand_->setScaleY(step == ToUpgrade ? -1 : 1);  // points from below, so as not to cover the line of research
}

bool FormTech::back() {
  forms::clearToasts();  // the message about the upgrade would cover the buttons of the next level's window
  return false;
}

}  // namespace research
