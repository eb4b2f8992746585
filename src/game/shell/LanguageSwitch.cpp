#include "game/shell/LanguageSwitch.h"

#include "base/Join.h"
#include "engine/forms/FormConfirm.h"
#include "engine/forms/LoadingAction.h"
#include "engine/forms/RaiseTipsManager.h"
#include "engine/forms/SceneTransForm.h"
#include "engine/media/FontManager.h"
#include "engine/resources/AssetTables.h"
#include "engine/resources/BasicUIResourceManager.h"
#include "engine/resources/ScreenAtlas.h"
#include "engine/texts/LanguageManager.h"
#include "engine/texts/Text.h"
#include "game/accounts/FormSelectLanguage.h"
#include "game/scenes/Switch.h"
#include "game/shell/Game.h"
#include "rules/profile/Player.h"
#include "rules/tables/DataLanxScene.h"
#include "rules/tables/DataTechLine.h"
#include "rules/tables/ExcelFileDataManager.h"

namespace shell {
namespace {

using accounts::LanguageLoadingProgress;
using resources::BasicUIResourceManager;
using texts::LanguageManager;

constexpr int kPackUnknown = 998;  // of questions: one at a time

// While the old language is still the current one.
void disposeLanguageRes() {
  media::FontManager::unregistBasicFont();
  for (resources::ScreenAtlas* atlas : resources::ScreenAtlas::all()) atlas->clear();
  resources::DataIconVSNameResource.recycle();
  tables::DataLanxScene::instance().recycle();
  tables::DataTechLine::instance().recycle();
}

void resetLanguageRes(const std::string& code, std::function<void()> done) {
  LanguageManager::CURRENT_LANGUAGE_TYPE = code;
  base::Join join(Game::life(), "language " + code, [code, done] {
    profile::Player::setLocalLanguageInfo(code);
    done();
  });
  auto ended = [&](const char* part) { return [end = join.part(part)] { end(true); }; };
  media::FontManager::initFont(ended("fonts"));
  texts::Text::loadLanguageXML(ended("texts"));
  BasicUIResourceManager::initResourceFormConfirm(ended("answers"));
  tables::ExcelFileDataManager::load(join);
  join.go();
  tables::ExcelFileDataManager::loadExcelPromotionData();
}

void switchLanguagePack(const std::string& code) {
  scenes::Switch next = scenes::toTitle();
  next.clear = [] {
    forms::SceneTransForm::hideTips();  // they are about to change
    disposeLanguageRes();
  };
  next.load = [code](const base::Life&, scenes::Done done) { resetLanguageRes(code, std::move(done)); };
  scenes::run(std::move(next));
}

void download(const std::string& code) {
  LanguageLoadingProgress::showProgress(code);
  loading::installPack(
      Game::life(), LanguageManager::pack(code),
      [code](bool good) {
        LanguageLoadingProgress::removeProgress();
        if (good)
          switchLanguagePack(code);
        else
          forms::RaiseTipsManager::addRaiseTips(texts::Text::TEXT_NEED_NETWORK_TIPS);
      },
      &LanguageLoadingProgress::loadingProgress);
}

}  // namespace

void changeLanguage(const std::string& code) {
  auto wait = forms::LoadingAction::start();
  auto checked = [=](bool stale) {
    wait.end();
    stale ? download(code) : switchLanguagePack(code);
  };
  auto unknown = [=] {
    wait.end();
    forms::FormConfirm::show(
        texts::Text::TEXT_LANGUAGE_PACK_VERTIFY_ERROR_TIPS, {.type = kPackUnknown, .needBtnCancel = false});
  };
  if (!LanguageManager::checkLanguagePack(Game::life(), code, checked, unknown)) wait.end();
}

}  // namespace shell
