#include "game/menu/HudMenuMain.h"

#include "engine/config/ConfigDynamic.h"
#include "engine/forms/FormConfirm.h"
#include "engine/forms/RaiseTipsManager.h"
#include "engine/input/KeyboardManager.h"
#include "engine/media/SoundManager.h"
#include "engine/resources/ScreenAtlases.h"
#include "engine/texts/Text.h"
#include "game/common/URIHandler.h"
#include "game/menu/PageLevelSelect.h"
#include "game/menu/PageStageSelect.h"
#include "game/research/FormTech.h"
#include "game/rewards/FormAchievement.h"
#include "game/scenes/Services.h"
#include "game/shop/FormShop.h"
#include "rules/profile/Progress.h"
#include "rules/profile/Shown.h"

namespace menu {

using config::ConfigDynamic;
using scenes::Page;
using texts::Text;

namespace {

bool tell(const std::string& why) {
  forms::RaiseTipsManager::addRaiseTips(why);
  return false;
}

bool mayPlayVersus() {
  if (!profile::Player::onlineUserData) return tell(Text::TEXT_PVP_FORM_LOGIN_ENTER_ONLINE_USER_LIMIT);
  return profile::Progress::isStageLevelOpen(0, 1) || tell(Text::TEXT_PVP_FORM_LOGIN_ENTER_NEW_PLAYER_FORBBIDEN);
}

bool mayPlayChallenge() { return profile::Progress::isStageLevelOpen(0, 10) || tell(Text::TEXT_VS_CHALLENGE_NOT_OPEN); }

}  // namespace

struct HudMenuMain::Row {
  Page page;
  HudTopInfos::Right right;
  bool bonus;  // the first recharge's button beside the diamonds
  base::Ref<common::MenuPage> (*make)(HudMenuMain& menu, int detail) = nullptr;  // none: the page comes later
  bool (*allowed)() = nullptr;
};

const HudMenuMain::Row HudMenuMain::kPages[] = {
    {Page::Stages, HudTopInfos::Diamonds, true,
     [](HudMenuMain& menu, int) -> base::Ref<common::MenuPage> { return base::make<PageStageSelect>(menu); }},
    {Page::Levels, HudTopInfos::Energy, false,
     [](HudMenuMain& menu, int) -> base::Ref<common::MenuPage> { return base::make<PageLevelSelect>(menu.stage_); }},
    {Page::Shop, HudTopInfos::Diamonds, true,
     [](HudMenuMain&, int goods) -> base::Ref<common::MenuPage> {
       return base::make<shopview::FormShop>(goods < 0 ? shopview::FormShop::kDiamondGoods : goods);
     }},
    {Page::Techs, HudTopInfos::Diamonds, true,
     [](HudMenuMain&, int tab) -> base::Ref<common::MenuPage> {
       return base::make<research::FormTech>(tab > 0 ? research::FormTech::Magic : research::FormTech::Warriors);
     }},
    {Page::Bestiary, HudTopInfos::Diamonds, true},
    {Page::OldChallenges, HudTopInfos::Energy, false},
    {Page::Achievements, HudTopInfos::Diamonds, true,
     [](HudMenuMain&, int) -> base::Ref<common::MenuPage> { return base::make<rewards::FormAchievement>(); }},
    {Page::Versus, HudTopInfos::Diamonds, true, nullptr, mayPlayVersus},
    {Page::Challenges, HudTopInfos::Energy, false, nullptr, mayPlayChallenge},
};

const HudMenuMain::Row& HudMenuMain::rowOf(Page page) {
  for (const Row& row : kPages)
    if (row.page == page) return row;
  return kPages[0];
}

void comingSoon() { tell(Text::TEXT_COMING_SOON); }

void logButton(int subType) {
  constexpr int kMenu = 1;
  profile::shown().usage(kMenu, subType, 0, "");
}

HudMenuMain* HudMenuMain::getExistInstance() { return dynamic_cast<HudMenuMain*>(scenes::present()); }

void HudMenuMain::onCreate() {
  View::onCreate();
  name = "HudMenuMain";
  resources::Drawing drawing(resources::HudMenuMainResourceManager, "HudMenuMain-hub");
  for (const char* picture : {"HudMenuBack", "HudMenuBackUp", "ResInfoBack"}) drawing.picture(*this, picture);
  drawing.of("right").picture(*this, "ResInfoBack");
  drawing.picture(*this, "HudMenuBackDown");
  pages_ = media::VexelUtil::put(*this, base::make<platform::Container>());  // whose tabs stand on the bar
  bottom_ = media::VexelUtil::put(*this, base::make<HudBottomBtns>(*this));
  top_ = media::VexelUtil::put(*this, base::make<HudTopInfos>(*this));
  input::KeyboardManager::regKeyBackFuncSoft(this, base::handler(this, &HudMenuMain::back));

  const Row& wished = rowOf(wish_.page);
  Page behind = stage_ >= 0 ? Page::Levels : Page::Stages;
  if (!wished.make) comingSoon();
  show(wished.page == Page::Stages || !wished.make ? rowOf(behind) : wished, wish_.subStatus);
  common::URIHandler::init();
}

void HudMenuMain::open(Page page, int detail) {
  const Row& row = rowOf(page);
  if (changing_ || (row.allowed && !row.allowed())) return;
  if (&row == row_) return page_->turnTo(detail);
  if (!row.make) return comingSoon();
  change(row, detail);
}

void HudMenuMain::openLevels(int stage) {
  stage_ = stage;
  open(Page::Levels);
}

void HudMenuMain::change(const Row& row, int detail) {
  changing_ = true;
  page_->tweenToDisappear([this, &row, detail] {
    changing_ = false;
    page_->dispose();
    show(row, detail);
  });
}

void HudMenuMain::show(const Row& row, int detail) {
  row_ = &row;
  page_ = media::VexelUtil::put(*pages_, row.make(*this, detail));
  top_->show(row.right, row.bonus);
  bottom_->setFunctionBtnsView(row.page == Page::Stages || row.page == Page::Levels);
}

void HudMenuMain::back() {
  if (changing_ || !scenes::isInHudMenu() || page_->back()) return;
  if (row_->page == Page::Stages) return leaveMenu();
  if (row_->page == Page::Levels) stage_ = -1;
  open(stage_ >= 0 ? Page::Levels : Page::Stages);
}

void HudMenuMain::leaveMenu() {
  if (!ConfigDynamic::IS_HUD_MENU_RETURN_EXIT_GAME) return scenes::exitGameView();
  if (ConfigDynamic::LANGUAGE_TYPE_PLATFORM_SUFFIX == "ios") return void(tell(Text::TEXT_EXIT_TIPS_WHEN_IOS_SYSTEM));
  forms::FormConfirm::show(Text::TEXT_ARE_YOU_SURE_TO_EXIT, {.yes = scenes::services().exitGame});
}

}  // namespace menu
