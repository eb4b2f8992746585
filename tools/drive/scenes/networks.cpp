// Test scene "networks": the title screen with social networks, which are simulated.
//
//   key B   logs in on the page that the game has opened in the browser
//   key W   lets another person use the browser
//   key T   posts a victory on Twitter
#include "game/social/Networks.h"
#include "FakeInternet.h"
#include "drive/Setup.h"
#include "engine/core/GameEnds.h"
#include "game/scenes/Scenes.h"
#include "game/social/SnsManager.h"
#include "platform/app/App.h"

namespace {

using social::SnsManager;

std::unique_ptr<service::Service> gameService;
std::unique_ptr<FakeInternet> world;
std::string openedAddress;  // address of the last page that the game has opened in the browser

void build() {
  using config::ConfigDynamic;
  world = std::make_unique<FakeInternet>("content/data/residents.tsv", gameService);
  core::atGameEnd([] {
    world = nullptr;
    gameService = nullptr;
  });
  ConfigDynamic::IS_LANGUAGE_BTN_OPEN = ConfigDynamic::SUPPLY_DIFFICULTY_SELECTION_FUNCTION = true;
  ConfigDynamic::IS_NEWER_GUIDE_OPEN = false;
  platform::Device::browser = [](const std::string& address) { openedAddress = address; };
  auto runWorld = [] {
    if (world) world->runOnce();
  };
  platform::App::frame().add({base::Scope::program(), runWorld});
  drive::onKey('B', [] { world->browse(openedAddress); });
  drive::onKey('W', [] { world->user = 1 - world->user; });
  drive::onKey('T', [] { SnsManager::of(social::SNS_TWITTER).share({2, 4}, nullptr); });
  drive::connection().state = service::Connection::Whole;
  drive::sendRequestsTo(gameService);
  drive::prepareGame([] { scenes::gotoFormLogin({.page = scenes::Title::Online}); });
}

drive::Setup scene("networks", build);

}  // namespace
