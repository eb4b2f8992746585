#include "game/shell/LanguageSwitch.h"

#include "base/Join.h"
#include "engine/forms/FormConfirm.h"
#include "engine/forms/LoadingAction.h"
#include "engine/forms/SceneTransForm.h"
#include "engine/forms/Toast.h"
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

void showLoadingFailed() {
  using forms::FormConfirm;
  FormConfirm::show(
      texts::Text::TEXT_LANGUAGE_PACK_VERTIFY_ERROR_TIPS,
      {.type = FormConfirm::Type::PackUnknown, .needBtnCancel = false});
}

// Frees the fonts, images and tables of the current language. Call this before another language becomes current.
void disposeLanguageRes() {
  media::FontManager::unregisterBasicFont();
  resources::ScreenAtlas::clearAll();
  resources::DataIconVSNameResource.recycle();
  tables::DataLanxScene::instance().recycle();
  tables::DataTechLine::instance().recycle();
}

// Loads everything that depends on the language. The game can't be used without its texts and the buttons of message
// boxes: if one of these can't be loaded, it returns to the language `old`, unless `old` is empty.
void resetLanguageRes(std::string code, std::string old, std::function<void(bool good)> done) {
  LanguageManager::CURRENT_LANGUAGE_TYPE = code;
  auto isComplete = std::make_shared<bool>(true);
  base::Join join(Game::life(), "language " + code, [=] {
    if (!*isComplete && !old.empty()) {
      disposeLanguageRes();
      return resetLanguageRes(old, "", [done](bool) { done(false); });
    }
    profile::Player::setLocalLanguageInfo(code);
    done(true);
  });
  auto requiredPart = [&](const char* part) {
    return [isComplete, end = join.part(part)](bool good) {
      *isComplete &= good;
      end(good);
    };
  };
  media::FontManager::initFont([end = join.part("fonts")] { end(true); });
  texts::Text::loadLanguageXML(requiredPart("texts"));
  BasicUIResourceManager::initResourceFormConfirm(requiredPart("answers"));
  tables::ExcelFileDataManager::load(join);
  join.go();
  tables::ExcelFileDataManager::loadExcelPromotionData();
}

void switchLanguagePack(const std::string& code) {
  if (scenes::destination() != scenes::Switch::ToTitle) return;  // the player has begun to play during the download
  auto failed = std::make_shared<bool>(false);
  scenes::Switch next = scenes::toTitle({.shown = [failed] {
    if (*failed) showLoadingFailed();
  }});
  next.clear = [] {
    forms::SceneTransForm::hideTips();
    disposeLanguageRes();
  };
  next.load = [code, failed](const base::Life&, scenes::Done done) {
    resetLanguageRes(code, LanguageManager::CURRENT_LANGUAGE_TYPE, [failed, done](bool good) {
      *failed = !good;
      done();
    });
  };
  scenes::run(std::move(next));
  forms::SceneTransForm::hideTips();  // the curtain would show a tip in the old language
}

void download(const std::string& code) {
  LanguageLoadingProgress::showProgress(code);
  loading::installPack(
      Game::life(), LanguageManager::pack(code),
      [code](bool good) {
        LanguageLoadingProgress::removeProgress();
        // If the download has failed, an older pack will do until the next attempt.
        if (good || LanguageManager::isLanguagePackInstalled(code))
          switchLanguagePack(code);
        else
          forms::toast(texts::Text::TEXT_NEED_NETWORK_TIPS);
      },
      &LanguageLoadingProgress::loadingProgress);
}

}  // namespace

void changeLanguage(const std::string& code) {
  auto wait = forms::LoadingAction::start();
  auto checked = [=](bool isOutdated) {
    wait.end();
    if (isOutdated) {
      download(code);
    } else {
      switchLanguagePack(code);
    }
  };
  if (!LanguageManager::checkLanguagePack(Game::life(), code, checked)) wait.end();
}

}  // namespace shell
