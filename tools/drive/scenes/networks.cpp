// The title screen with social networks set up, and the small one behind it. Key B: the player answers in his browser.
// Key W: another one sits down there. Key T: the player shows a victory on Twitter.
#include <unistd.h>

#include <fstream>

#include "SmallWorld.h"
#include "base/Join.h"
#include "drive/Scene.h"
#include "engine/core/GameEnds.h"
#include "engine/media/FontManager.h"
#include "game/scenes/Scenes.h"
#include "game/social/Networks.h"
#include "game/social/SnsManager.h"
#include "platform/app/App.h"
#include "platform/input/Keys.h"
#include "rules/tables/ExcelFileDataManager.h"

namespace {

using social::SnsManager;

std::unique_ptr<service::Service> gameService;
std::unique_ptr<SmallWorld> world;
std::string asked;  // in the browser

void build() {
  using config::ConfigDynamic;
  world = std::make_unique<SmallWorld>("content/data/residents.tsv", gameService);
  core::atGameEnd([] {
    world = nullptr;
    gameService = nullptr;
  });
  ConfigDynamic::IS_LANGUAGE_BTN_OPEN = ConfigDynamic::SUPPLY_DIFFICULTY_SELECTION_FUNCTION = true;
  ConfigDynamic::IS_NEWER_GUIDE_OPEN = false;
  platform::Device::browser = [](const std::string& address) { asked = address; };
  platform::App::frame().add({base::Scope::program(), [] {
                                if (world) world->turn();
                              }});
  platform::Keys::down().add({base::Scope::program(), [](const platform::KeyEvent& key) {
                                if (key.code == 'B') world->browse(asked);
                                if (key.code == 'W') world->who = 1 - world->who;
                                if (key.code == 'T') SnsManager::of(social::SNS_TWITTER).share({2, 4}, nullptr);
                              }});
  drive::line().state = service::Line::Whole;
  online::Client::gameLine() = [](auto& request, const online::Fields& fields, const auto& answered) {
    if (gameService) drive::line().ask(*gameService, request, fields, answered);
  };
  drive::begin([] {
    base::Join join(base::Scope::program(), "tables", [] { scenes::gotoFormLogin({.page = 1}); });
    media::FontManager::registCombosFont([end = join.part("combo font")] { end(true); });
    tables::ExcelFileDataManager::load(join);
    join.go();
  });
}

drive::Scene scene("networks", build);

}  // namespace
