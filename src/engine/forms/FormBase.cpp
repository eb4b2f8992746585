/*
 * Turns a layout file and two atlases into the children of a form. `load` fetches the files, keeps
 * the atlases and the parsed nodes in members, and calls `open` after a delay; that leads to
 * `build`. There, `buildInto` and `make` call each other to walk down the tree of nodes, and
 * `initForm` follows when the children exist. Groups with a class name are also recorded as
 * templates, from which `createClassSpriteByName` builds copies later.
 */
#include "engine/forms/FormBase.h"

#include "engine/config/ConfigDynamic.h"
#include "engine/core/Util.h"
#include "engine/loading/ResourcePaths.h"
#include "engine/loading/ZipPackageManager.h"
#include "engine/media/FontManager.h"
#include "engine/media/MovieClip.h"
#include "engine/resources/TextureMaker.h"

namespace forms {

using media::UINode, media::UINodes;

void FormBase::load(std::function<void()> opened) {
  // The order of the paths matters below: 0 and 1 make the atlas, 2 and 3 the overlay with the
  // pictures that depend on the language, and 4 is the layout.
  auto paths = loading::getSpriteSeriesFilesForForm(resource_, {.isFormBase = true});
  for (std::string& path : paths) path = package_ + path;
  // If a package has no overlay in the player's language, fall back to English: the overlay also holds the buttons.
  const std::string ownFolder = loading::getLanguageFolder(loading::language),
                    englishFolder = loading::getLanguageFolder("en");
  // Only the first overlay path is looked up, but both are switched, so that the pair stays in one
  // language. Each must contain the folder of the player's language, or `replace` throws.
  if (!package_.empty() && !loading::ZipPackageManager::getByteArray(paths[2]))
    for (std::string* path : {&paths[2], &paths[3]})
      path->replace(path->find(ownFolder), ownFolder.size(), englishFolder);
  base::Ref<FormBase> self(this);  // keeps the form alive until it is shown
  // Disable input during the load. Otherwise the player could open a window meanwhile, and this form would cover it.
  auto hold = InputHold::take();
  loading::loadSeries(
      scope_, paths, [this, self, hold, paths, opened = std::move(opened)](std::vector<loading::Content>& files) {
        atlas_ = resources::makeAtlas(paths[0], files[0], files[1]);
        overlay_ = resources::makeAtlas(paths[2], files[2], files[3]);
        // A missing overlay doesn't stop the form; its pictures are then null, and `make` decides
        // what becomes of them.
        if (!atlas_ || !files[4].good) {
          dispose();
          // The message says to install the game again, which wouldn't repair a downloaded package.
          if (package_.empty()) showImagesMissing();
          if (opened) opened();
          return;
        }
        nodes_ = media::readLayout(files[4].xml);
        // The delayed call keeps copies of `self` and `hold`. So the form stays alive, and input
        // stays disabled until `open` has taken its own hold.
        core::Util::callFunctionDelay(
            scope_, config::ConfigDynamic::UI_RES_LOADED_CALLBACK_DELAY, [this, self, hold, opened] { open(opened); });
      });
}

void FormBase::build() {
  buildInto(*this, nodes_);
  // No longer needed: `templates_` has its own copies of the nodes that are used again.
  nodes_.clear();
  initForm();
}

base::Ref<media::BitmapData> FormBase::getBitmapDataFromResource(const std::string& name, bool isLanguageType) const {
  const auto& atlas = isLanguageType ? overlay_ : atlas_;
  return atlas ? atlas->getBitmapdata(name) : nullptr;
}

void FormBase::buildInto(platform::Container& container, const UINodes& nodes) {
  for (const UINode& node : nodes)
    if (auto object = make(node)) container.addChild(object);
}

base::Ref<platform::DisplayObject> FormBase::make(const UINode& node) {
  // Code of the game's own forms expects all of their children, so create them even if their image is missing.
  auto shouldMake = [this](const base::Ref<media::BitmapData>& picture) { return picture || package_.empty(); };
  // Stays null if a package lacks the picture, and `buildInto` then skips the node.
  base::Ref<platform::DisplayObject> object;
  if (auto* info = std::get_if<media::UIBitmapInfo>(&node.info)) {
    if (auto picture = getBitmapDataFromResource(info->resourceName, info->languageType); shouldMake(picture))
      object = base::make<media::Bitmap>(picture);
  } else if (auto* info = std::get_if<media::UISpriteInfo>(&node.info)) {
    auto sprite = base::make<media::Sprite>();
    buildInto(*sprite, info->childArr);
    object = sprite;
  } else if (auto* info = std::get_if<media::UITextFieldInfo>(&node.info)) {
    auto field = base::make<platform::TextField>(
        info->width, info->height, info->content, media::FontManager::byKey(info->fontKey), info->fontSize,
        info->fontColor, info->bold);
    field->setAlign(info->hAlign);
    field->setVerticalAlign(info->vAlign);
    field->setShrink(true);
    object = field;
  } else if (auto* info = std::get_if<media::UIScale9BitmapInfo>(&node.info)) {
    // Looks in the main atlas only, since `isLanguageType` is left false.
    if (auto picture = getBitmapDataFromResource(info->resourceName); shouldMake(picture))
      object = base::make<platform::NineSlice>(
          picture, base::Rect{double(info->cutX), double(info->cutY), double(info->cutWidth), double(info->cutHeight)},
          info->width, info->height);
  } else if (auto* info = std::get_if<media::UIMovieClipInfo>(&node.info)) {
    auto clip = base::make<media::MovieClip>(int(info->frames.size()));
    // `frameAt` counts from 1, so `frames[0]` fills frame 1.
    for (std::size_t i = 0; i < info->frames.size(); ++i) buildInto(*clip->frameAt(int(i) + 1), info->frames[i]);
    object = clip;
  } else if (auto* info = std::get_if<media::UIClassInfo>(&node.info)) {
    auto sprite = base::make<media::Sprite>();
    buildInto(*sprite, info->childArr);
    // If two groups share a class name, the later one replaces the template of the earlier.
    templates_[info->className] = info->childArr;
    object = sprite;
  }
  if (object) {
    // `child` finds objects by this name.
    object->name = node.childName;
    object->setPosition(node.x, node.y);
  }
  return object;
}

base::Ref<media::Sprite> FormBase::createClassSpriteByName(const std::string& className) const {
  auto model = templates_.find(className);
  if (model == templates_.end()) return nullptr;
  auto sprite = base::make<media::Sprite>();
  // Building isn't const, because `make` records the templates of nested groups. New entries in a
  // `std::map` leave `model` valid.
  const_cast<FormBase*>(this)->buildInto(*sprite, model->second);
  return sprite;
}

// For "box/title", the first round looks up "box" (characters 0 to 2) and goes on at 4; the second
// reaches the end of the path, 9, and returns "title". If a part before the last is missing or
// isn't a container, `at` becomes null and the loop ends.
platform::DisplayObject* FormBase::child(const std::string& path) const {
  const platform::Container* at = this;
  for (std::size_t from = 0; at;) {
    // Without another slash, `find` returns `npos`, and `min` turns that into the end of the path.
    std::size_t end = std::min(path.find('/', from), path.size());
    platform::DisplayObject* found = at->childByName(path.substr(from, end - from));
    if (end == path.size()) return found;
    at = dynamic_cast<platform::Container*>(found);
    from = end + 1;
  }
  return nullptr;
}

}  // namespace forms
