/*
 * Shows help pages, each of them one large picture that is fetched when it is needed. Opening
 * creates the form, brings the page pack of the current language up to date if it is stale, and
 * then loads the first picture. The form appears only when that picture has arrived. Later page
 * turns take the same path through `loadPage`, which hands the new page to `slideIn`. Callbacks
 * and tweens are tied to `scope_`, and both ways out, `back` and `fail`, end in `onDisposed`,
 * which clears up whatever was still under way.
 */
#include "game/rewards/FormHelp.h"

#include "engine/config/ConfigDynamic.h"
#include "engine/core/GlobalEventManager.h"
#include "engine/core/GuideEvents.h"
#include "engine/forms/Toast.h"
#include "engine/loading/Pack.h"
#include "engine/resources/AssetTables.h"
#include "engine/resources/Places.h"
#include "engine/texts/LanguageManager.h"
#include "engine/texts/Text.h"
#include "game/scenes/Services.h"
#include "rules/profile/Progress.h"

namespace rewards {

using config::ConfigDynamic;
using media::VexelUtil::put;
using platform::Tween, platform::kStageWidth, platform::kStageHeight;
namespace prop = platform::prop;
namespace ease = platform::ease;

namespace {

constexpr double kSlide = 0.5;
enum Icon { Arrow, Close };

// The pack with the pages of the current language. If the settings name no server for it, the game uses the pages that
// are installed.
loading::Pack pack() {
  const std::string& server = ConfigDynamic::HELP_RESOURCE_PACK_URL;
  // With the suffix "x" and the language "en", the name is "help_x_en", which gives
  // "help/help_x_en.zip.md5" and the folder "help/help_x_en/".
  std::string name =
      "help_" + ConfigDynamic::LANGUAGE_TYPE_PLATFORM_SUFFIX + "_" + texts::LanguageManager::CURRENT_LANGUAGE_TYPE;
  return {server.empty() ? "" : server + name + ".zip", "help/" + name + ".zip.md5", "help/" + name + "/"};
}

// Puts the icon in its place at once and fills in the picture when it arrives. The callback holds
// its own reference to the bitmap. Without a picture, the bitmap stays empty.
base::Ref<media::Bitmap> addIcon(platform::Container& into, const base::Life& life, Icon icon, const char* place) {
  auto view = put(into, base::make<media::Bitmap>());
  resources::Places::of("help").put(*view, place);
  view->name = place;
  resources::FormHelpResource.getSingleData(life, icon, [view](const base::Ref<media::BitmapData>* picture) {
    if (picture) view->setBitmapData(*picture);
  });
  return view;
}

}  // namespace

void FormHelp::open(int page, bool isLesson) {
  // Negative pages become page 0, because `loadPage` converts the number to an unsigned one.
  if (auto form = create(std::max(page, 0), isLesson)) form->load();
}

void FormHelp::closeGuideFormHelp() {
  // Goes through `back`, so that the guide receives the closing event here too.
  if (base::Ref<FormHelp> form = getExistInstance()) form->back();
}

FormHelp::FormHelp(int page, bool isLesson)
    : Single({.slide = 0, .seconds = kSlide, .silent = true}), page_(page), isLesson_(isLesson) {
  name = "FormHelp";
}

void FormHelp::load() {
  constexpr int kWheelDelayMs = 100;
  loading_ = forms::LoadingAction::start(kWheelDelayMs);
  // This platform skips the pack and loads the picture directly.
  if (ConfigDynamic::LANGUAGE_TYPE_PLATFORM_SUFFIX == "web") return loadPage(page_, 1);
  loading::checkPack(scope_, pack(), [this](loading::PackState state) {
    if (state != loading::PackState::Stale) return loadPage(page_, 1);
    loading_.end();  // the progress bar covers the screen instead
    scenes::services().downloadBar.show();
    // The result of the installation is ignored. The page is tried in any case, and if its picture
    // is missing, `loadPage` ends in `fail`. The wheel has to start again, since it was ended when
    // the progress bar appeared.
    auto installed = [this](bool) {
      loading_ = forms::LoadingAction::start(kWheelDelayMs);
      scenes::services().downloadBar.remove();
      loadPage(page_, 1);
    };
    loading::installPack(scope_, pack(), installed, scenes::services().downloadBar.move);
  });
}

// Loads a page. The first one also opens the form.
void FormHelp::loadPage(int page, int direction) {
  resources::DataIconHelpResource.getSingleData(
      scope_, std::uint32_t(page), [this, page, direction](const base::Ref<media::BitmapData>* picture) {
        // This closes the whole form, even if an earlier page is already visible.
        if (!picture) return fail();
        // The images are large, so only the visible one stays in memory.
        resources::DataIconHelpResource.recycle();
        page_ = page;
        auto next = base::make<media::Sprite>();
        auto view = put(*next, base::make<media::Bitmap>(*picture));
        // A picture larger than the stage is cut equally on both sides: with a stage width of 960
        // and a picture width of 1000, x is -20.
        view->setPosition((kStageWidth - view->width()) / 2, (kStageHeight - view->height()) / 2);
        // The icon is a child of the page, so it slides in and out with it, and each new page
        // needs its own.
        if (!isLesson_) bind(addIcon(*next, scope_, Close, "X"), [this] { back(); });
        loading_.end();
        Form::open();  // does nothing if the form is open already
        slideIn(next, direction);
      });
}

void FormHelp::build() {
  setTouchable(!isLesson_);
  // The container is created even if it stays empty, because `back` moves it in every case.
  arrows_ = put(*this, base::make<platform::Container>());
  if (!isLesson_ && profile::Progress::getOpenHelpArr().size() > 1)
    for (int direction : {-1, 1}) addArrow(direction);
}

void FormHelp::addArrow(int direction) {
  constexpr double kBob = 30;
  auto arrow = addIcon(*arrows_, scope_, Arrow, direction < 0 ? "previous" : "IconIndexArrow");
  if (direction < 0) {  // the picture points right
    // The negative scale mirrors the picture around its own x, so it extends to the left from
    // there. In a box from 40 to 100, an arrow 60 wide must therefore start at 100.
    arrow->setX(resources::Places::of("help").at("previous").box.right());
    arrow->setScaleX(-1);
  }
  input::DisplayUtil::tweenLoopBetweenTwoPoint(arrow.get(), {arrow->x() + direction * kBob, arrow->y()}, 0.3);
  bind(arrow, [this, direction] { turnPage(direction); }, input::Press::Fade);
}

// Goes to the next or the previous page that the player has unlocked. The first page follows the last one.
void FormHelp::turnPage(int direction) {
  auto pages = profile::Progress::getOpenHelpArr();
  int count = int(pages.size()), at = int(std::ranges::find(pages, page_) - pages.begin());
  if (count == 0) return;
  // A page that isn't in the list counts as the first one.
  if (at == count) at = 0;
  // Adding `count` keeps the dividend from becoming negative. With three pages, going back from
  // the first gives (0 - 1 + 3) % 3 = 2, the last one, and going on from the last gives (2 + 1 +
  // 3) % 3 = 0.
  loadPage(pages[std::size_t((at + direction + count) % count)], direction);
}

void FormHelp::slideIn(const base::Ref<media::Sprite>& page, int direction) {
  // Index 0 puts the page below the arrows, and below the old page while that one slides out.
  addChildAt(page, 0);
  page->setX(direction * kStageWidth);
  // Input is held until the new page has arrived.
  auto hold = forms::InputHold::take();
  Tween::to(
      page.get(), kSlide, {{prop::x, 0}}, ease::backOut, {.life = scope_, .completed = [hold] { hold.release(); }});
  // For the first page there is no old one, so nothing slides out.
  if (auto old = std::exchange(shownPage_, page)) {
    auto gone = [old] { old->removeFromParent(true); };
    Tween::to(
        old.get(), kSlide, {{prop::x, -direction * kStageWidth}}, ease::backOut, {.life = scope_, .completed = gone});
  }
}

// A form that is still loading is removed without ever opening.
void FormHelp::back() {
  auto reportClosed = [] {
    core::GlobalEventManager::dispatchEvent(core::kGuideActionDone, core::GuideEvent::SYNC_FORM_CLOSED);
  };
  if (!parent()) {
    dispose();
    return reportClosed();
  }
  // Both parts exist here, since `loadPage` opens the form and slides in a page in the same step.
  for (platform::DisplayObject* part : {shownPage_.get(), arrows_.get()})
    Tween::to(part, kSlide, {{prop::x, -kStageWidth}}, ease::quadOut, {.life = scope_});
  close(reportClosed);
}

void FormHelp::fail() {
  forms::toast(texts::Text::TEXT_NEED_NETWORK_TIPS);
  dispose();
}

// The form can be disposed in the middle of a download, so the wheel and the progress bar are
// removed here and not just where the loading ends.
void FormHelp::onDisposed() {
  loading_.end();
  scenes::services().downloadBar.remove();
  resources::DataIconHelpResource.recycle();
  Single::onDisposed();
}

}  // namespace rewards
