/*
 * Starts the game's display, resources and input for a test scene, and routes the game's requests
 * to a service in this process. `openSetup` looks up a registered scene and runs its builder while
 * the display is being created. A builder calls `prepareScreens` or `prepareGame`, whose loaders
 * each report the end of their part to a `Join`, and continues in the callback `then`.
 */
#include "drive/Setup.h"

#include "base/Join.h"
#include "base/Log.h"
#include "engine/config/ConfigDynamic.h"
#include "engine/forms/Layers.h"
#include "engine/media/FontManager.h"
#include "engine/resources/BasicUIResourceManager.h"
#include "engine/texts/LanguageManager.h"
#include "engine/texts/Text.h"
#include "game/shell/Wiring.h"
#include "platform/app/App.h"
#include "platform/app/DisplayPlatform.h"
#include "platform/display/DisplayObject.h"
#include "platform/input/Keys.h"
#include "rules/tables/ExcelFileDataManager.h"
#include "sim/Numbers.h"

namespace drive {

void prepareScreens(std::function<void()> then) {
  if (auto language = platform::App::launchParameter("language"); !language.empty())
    texts::LanguageManager::CURRENT_LANGUAGE_TYPE = language;
  platform::Stage::current()->addChild(forms::Layers::build());
  shell::wire();
  base::Join join(base::Scope::program(), "scene", std::move(then));
  // `ended` refers to the local `join`, but is only called before this function returns. The
  // callback that it returns owns its part, so a loader may call it later.
  auto ended = [&](const char* part) { return [end = join.part(part)] { end(true); }; };
  media::FontManager::initFont(ended("fonts"));
  resources::BasicUIResourceManager::initResource(ended("pictures"));
  texts::Text::loadLanguageXML(join.part("texts"));
  join.go();
}

void prepareGame(std::function<void()> then) {
  // The tables and battle fonts get a second `Join`, created only when the screens are ready, so
  // `then` runs after both stages.
  prepareScreens([then = std::move(then)] {
    base::Join join(base::Scope::program(), "tables", then);
    media::FontManager::registerCombosFont([end = join.part("combo font")] { end(true); });
    media::FontManager::registerStageTopicFont([end = join.part("headline font")] { end(true); });
    tables::ExcelFileDataManager::load(join);
    join.go();
  });
}

void applySettings() {
  using platform::Files;
  auto settings = Files::read(Files::Place::Installation, "config/dynamic.xml");
  config::ConfigDynamic::apply(*platform::Xml::parse(base::asText(*settings)));
}

void sendRequestsTo(const std::unique_ptr<service::Service>& service) {
  // Holds a reference to the caller's pointer, not the service, so a restarted service gets the
  // next requests without a new call. The pointer must outlive this handler. While it is null,
  // requests are dropped and `answered` isn't called.
  online::Client::gameTransport() = [&](auto& request, const online::Fields& fields, const auto& answered) {
    if (service) connection().ask(*service, request, fields, answered);
  };
}

void onKey(char key, std::function<void()> action) {
  auto pressed = [=](const platform::KeyEvent& event) {
    if (event.code == key) action();
  };
  platform::Keys::down().add({base::Scope::program(), pressed});
}

int parameter(const char* name, int defaultValue) {
  std::string value = platform::App::launchParameter(name);
  // An empty value counts as missing.
  return value.empty() ? defaultValue : sim::numberIn<int>(value);
}

bool openSetup(const std::string& name) {
  auto scene = Setup::all().find(name);
  if (scene == Setup::all().end()) {
    base::log("there is no test scene named {}", name);
    return false;
  }
  using platform::DisplayPlatform;
  auto fit = [] {
    DisplayPlatform::setViewPort(DisplayPlatform::fit(platform::NativeStage::width(), platform::NativeStage::height()));
  };
  platform::NativeStage::resized().add({base::Scope::program(), fit});
  DisplayPlatform::create(
      [build = scene->second] {
        // The builder runs before `start`. The returned container stays empty here, since scenes
        // add their objects to the stage themselves.
        build();
        DisplayPlatform::start();
        return base::make<platform::Container>();
      },
      platform::kStageArea);
  return true;
}

}  // namespace drive
