/*
 * Opens registered test scenes and loads what they share. `show` finds the scene's builder and
 * hands it to the display platform, which runs it once the display is created. A builder can call
 * `begin`, which adds the layers and then loads fonts, pictures and texts as parts of one join
 * that leads to `then`.
 */
#include "drive/Scene.h"

#include "base/Join.h"
#include "base/Log.h"
#include "engine/forms/Layers.h"
#include "engine/media/FontManager.h"
#include "engine/resources/BasicUIResourceManager.h"
#include "engine/texts/LanguageManager.h"
#include "engine/texts/Text.h"
#include "game/shell/Wiring.h"
#include "platform/app/App.h"
#include "platform/display/DisplayObject.h"

namespace drive {

void begin(std::function<void()> then) {
  if (auto language = platform::App::launchParameter("language"); !language.empty())
    texts::LanguageManager::CURRENT_LANGUAGE_TYPE = language;
  platform::Stage::current()->addChild(forms::Layers::build());
  shell::wire();
  base::Join join(base::Scope::program(), "scene", std::move(then));
  // Fonts and pictures report only that they have ended, so they count as successful. The texts
  // report their own result.
  auto ended = [&](const char* part) { return [end = join.part(part)] { end(true); }; };
  media::FontManager::initFont(ended("fonts"));
  resources::BasicUIResourceManager::initResource(ended("pictures"));
  texts::Text::loadLanguageXML(join.part("texts"));
  // Comes last, when the three parts are already registered.
  join.go();
}

bool show(const std::string& name) {
  auto scene = Scene::all().find(name);
  if (scene == Scene::all().end()) {
    base::log("there is no scene {}", name);
    return false;
  }
  using platform::DisplayPlatform;
  auto fit = [] {
    DisplayPlatform::setViewPort(DisplayPlatform::fit(platform::NativeStage::width(), platform::NativeStage::height()));
  };
  platform::NativeStage::resized().add({base::Scope::program(), fit});
  DisplayPlatform::create(
      [build = scene->second] {
        // The builder runs before the platform starts.
        build();
        DisplayPlatform::start();
        return base::make<platform::Container>();
      },
      {0, 0, 960, 640});
  return true;
}

}  // namespace drive
