/*
 * Runs the menu, in which a table row for each page says what the bars show with it and how it is
 * changed. `open` checks a request, `changePage` lets the old page vanish or closes the curtain,
 * and `replacePage` then disposes of it and has `show` build the new one and adjust both bars.
 * `row_` and `page_` describe the page on view. `changing_` bars further requests in the meantime,
 * and `stage_` decides whether the way home leads to the stages or to the levels of one stage.
 */
#include "game/menu/HudMenuMain.h"

#include "engine/config/ConfigDynamic.h"
#include "engine/core/FuncOrderManager.h"
#include "engine/forms/FormConfirm.h"
#include "engine/forms/SceneTransForm.h"
#include "engine/forms/Toast.h"
#include "engine/input/KeyboardManager.h"
#include "engine/resources/ScreenAtlases.h"
#include "engine/texts/Text.h"
#include "game/common/URIHandler.h"
#include "game/menu/PageLevelSelect.h"
#include "game/menu/PageStageSelect.h"
#include "game/menu/VelbrookShadowMovie.h"
#include "game/scenes/Services.h"
#include "game/shop/FormShop.h"
#include "platform/app/App.h"
#include "platform/files/Store.h"
#include "rules/profile/Ui.h"
#include "rules/shop/Purchase.h"

namespace menu {

using common::Counter, config::ConfigDynamic;
using scenes::Page;
using texts::Text;
using Buttons = common::MenuPage::Buttons;

struct HudMenuMain::Row {
  Page page;
  common::Counter counter;
  bool crier = false;    // shows the crier, who calls out offers
  bool curtain = false;  // the curtain closes before the page opens, and when it is left
};

constexpr HudMenuMain::Row HudMenuMain::kPages[] = {
    {.page = Page::Stages, .counter = Counter::Diamonds, .crier = true},
    {.page = Page::Shop, .counter = Counter::Diamonds, .crier = true},
    {.page = Page::Techs, .counter = Counter::Diamonds, .crier = true},
    {.page = Page::Bestiary, .counter = Counter::Diamonds},
    {.page = Page::OldChallenges, .counter = Counter::Hearts},
    {.page = Page::Achievements, .counter = Counter::Diamonds, .crier = true},
    {.page = Page::Versus, .counter = Counter::Diamonds, .curtain = true},
    {.page = Page::Challenges, .counter = Counter::Hearts},
    {.page = Page::Levels, .counter = Counter::Hearts, .crier = true},
};

const HudMenuMain::Row& HudMenuMain::rowOf(Page page) {
  constexpr auto hasAllPages = [] {
    for (std::size_t i = 0; i < std::size(kPages); ++i)
      if (kPages[i].page != Page(i)) return false;
    return std::size(kPages) == std::size_t(Page::Count);
  };
  static_assert(hasAllPages(), "`kPages` needs a row for each page, in the order of `Page`");
  return kPages[std::size_t(page)];
}

// `show` makes the pages of stages and levels itself. It looks up the others in `pages`, so it
// must be called only for rows that pass this test.
bool HudMenuMain::exists(const Row& row) {
  return row.page == Page::Stages || row.page == Page::Levels || scenes::services().pages.contains(row.page);
}

const HudMenuMain::Row& HudMenuMain::homeRow() const { return rowOf(stage_ < 0 ? Page::Stages : Page::Levels); }

void comingSoon() { forms::toast(Text::TEXT_COMING_SOON); }

void logButton(int subType) { profile::logUsage(profile::Usage::Menu, subType); }

void HudMenuMain::shown() {
  top_->tweenBtnInviteGiftToAppear();
  if (!platform::Store::canSave()) forms::toast(Text::TEXT_DEVICE_FULL);
}

// Null if the current scene is not this menu.
HudMenuMain* HudMenuMain::getExistInstance() { return dynamic_cast<HudMenuMain*>(scenes::current()); }

void HudMenuMain::onCreate() {
  View::onCreate();
  name = "HudMenuMain";
  resources::Drawing drawing(resources::HudMenuMainResourceManager, "HudMenuMain-hub");
  for (const char* picture : {"HudMenuBack", "HudMenuBackUp", "ResInfoBack"}) drawing.picture(*this, picture);
  drawing.of("right").picture(*this, "ResInfoBack");
  addChild(base::make<VelbrookShadowMovie>(drawing));
  drawing.picture(*this, "HudMenuBackDown");
  // Pages are drawn over the background of the lower bar, since their tabs are on that bar, but under its buttons.
  pages_ = media::VexelUtil::put(*this, base::make<platform::Container>());
  bottom_ = media::VexelUtil::put(*this, base::make<HudBottomBtns>(*this));
  top_ = media::VexelUtil::put(*this, base::make<HudTopInfos>(*this));
  input::KeyboardManager::regKeyBackFuncSoft(this, base::handler(this, &HudMenuMain::back));

  constexpr int kOutsideCampaign = 5;  // stages from this number on are battles outside the campaign
  // A request for stage 2 makes the levels of stage 2 the home page. For stage 5 or above,
  // `stage_` stays -1 and home is the list of stages.
  if (request_.stage < kOutsideCampaign) stage_ = request_.stage;
  const Row& requested = rowOf(request_.page);
  if (!exists(requested)) comingSoon();
  // Asking for `Page::Stages` also leads to the home page, so with stage 2 it shows the levels of
  // that stage. Both bars have to exist by now, since `show` adjusts them.
  show(requested.page == Page::Stages || !exists(requested) ? homeRow() : requested, request_.detail);
  common::URIHandler::init();
}

void HudMenuMain::open(Page page, int detail) {
  const Row& row = rowOf(page);
  if (changing_) return;
  // Comes before the check whether the page exists, so a locked page gives its reason rather than
  // "coming soon".
  if (std::string reason = common::whyLocked(page); !reason.empty()) return forms::toast(reason);
  // Rows are compared by address, as each page has just one. The page on view isn't built again
  // but only turned.
  if (&row == row_) return page_->turnTo(detail);
  if (exists(row)) {
    changePage(row, detail);
  } else {
    comingSoon();
  }
}

void HudMenuMain::buyDiamonds() {
  // Already in the shop, so turning to the diamonds is enough.
  if (row_->page == Page::Shop) return page_->turnTo(shop::FormShop::kDiamondGoods);
  shop::offerDiamonds({});
}

common::Counter HudMenuMain::counter() const { return row_->counter; }

void HudMenuMain::changePage(const Row& row, int detail) {
  // `row` is an entry of the static table, so the reference is still valid when the animation
  // ends. If the menu is gone by then, nothing is replaced.
  std::function<void()> replaced = base::ifAlive(scope_, [this, &row, detail] { replacePage(row, detail); });
  // Set before the animation starts, because `replacePage` clears it and could otherwise come
  // first.
  changing_ = true;
  if (!row.curtain && !row_->curtain) return page_->tweenToDisappear(replaced);
  using forms::SceneTransForm;
  // If `show` returns false, `changing_` is cleared and the menu takes requests again. Both
  // callbacks hold a copy of `popupHold`, so popups are held back until the curtain has opened
  // again and not just until it has closed.
  changing_ = SceneTransForm::show({.covered = [replaced, popupHold = core::FuncOrderManager::hold()] {
    replaced();
    SceneTransForm::hide([popupHold] {});
  }});
}

void HudMenuMain::replacePage(const Row& row, int detail) {
  changing_ = false;
  page_->dispose();
  show(row, detail);
}

void HudMenuMain::show(const Row& row, int detail) {
  row_ = &row;
  // A negative detail keeps the earlier stage. That is how `back` returns from the shop, say, to
  // the levels the player came from.
  if (row.page == Page::Levels && detail >= 0) stage_ = detail;
  // The first branch names the common type, since the conditional operator can't derive one from
  // references to two different pages.
  page_ = row.page == Page::Stages   ? base::Ref<common::MenuPage>(base::make<PageStageSelect>(*this))
          : row.page == Page::Levels ? base::make<PageLevelSelect>(stage_, request_.stage >= 0)
                                     : scenes::services().pages.at(row.page)(detail);
  page_->buttonsChanged = [this] { updateButtons(); };
  pages_->addChild(page_);
  // Called directly as well, because the page may have settled its buttons before `buttonsChanged`
  // was set.
  updateButtons();
  top_->show(row.counter);
  bottom_->setFunctionBtnsView(row.page == Page::Stages || row.page == Page::Levels);
  bottom_->onPromotionMovieView(row.crier && page_->buttons() != Buttons::None);
}

// `All` enables everything and `None` disables even the return button; with any other value, only
// the return button works.
void HudMenuMain::updateButtons() {
  const bool all = page_->buttons() == Buttons::All;
  top_->setBtnMouse(all);
  bottom_->setBtnMouse(all);
  bottom_->setReturn(page_->buttons() != Buttons::None);
}

// The back key does nothing while touches are off, such as during a change of pages.
void HudMenuMain::back() {
  // `page_->back()` has to come last: it lets the page use the key for itself, and must not run if
  // an earlier check fails.
  if (changing_ || !stage()->input() || !scenes::isInHudMenu() || page_->back()) return;
  if (row_->page == Page::Stages) return leaveMenu();
  // Forgetting the stage turns `homeRow` into the list of stages. From other pages, `stage_` is
  // kept, so they lead back to the levels if one is set.
  if (row_->page == Page::Levels) stage_ = -1;
  open(homeRow().page);
}

void HudMenuMain::leaveMenu() {
  if (core::FuncOrderManager::isRunning()) return;  // the title screen would discard the remaining popups
  if (!ConfigDynamic::IS_HUD_MENU_RETURN_EXIT_GAME) return scenes::exitGameView();
  // Apps on iOS by convention don't quit themselves, so players get a message instead of the
  // question.
  if (ConfigDynamic::LANGUAGE_TYPE_PLATFORM_SUFFIX == "ios") {
    forms::toast(Text::TEXT_EXIT_TIPS_WHEN_IOS_SYSTEM);
    return;
  }
  forms::FormConfirm::show(Text::TEXT_ARE_YOU_SURE_TO_EXIT, {.yes = [] { platform::App::exit(); }});
}

}  // namespace menu
