#include "drive/Scene.h"

#include "base/Join.h"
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
  auto ended = [&](const char* part) { return [end = join.part(part)] { end(true); }; };
  media::FontManager::initFont(ended("fonts"));
  resources::BasicUIResourceManager::initResource(ended("pictures"));
  texts::Text::loadLanguageXML(join.part("texts"));
  join.go();
}

}  // namespace drive
