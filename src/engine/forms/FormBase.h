#pragma once
// A form that is built from a layout file. Each image, text and group in the file becomes a child with the same name.
#include <map>

#include "engine/forms/Form.h"
#include "engine/loading/FileLoader.h"
#include "engine/media/BitmapDataAtlas.h"
#include "engine/media/Layout.h"

namespace forms {

class FormBase : public Form {
 public:
  // `resource`: image of the form's atlas, in the assets folder. `package`: prefix of the path if the files are in a
  // package in memory, such as "zip:{notice}//".
  FormBase(std::string resource, Options options, std::string package = "")
      : Form(std::move(options)), resource_(std::move(resource)), package_(std::move(package)) {}
  // Loads the files, opens the form and calls `opened`. If the atlas or the layout is missing, the form is removed, and
  // `opened` is called as well.
  void load(std::function<void()> opened = {});

 protected:
  virtual void initForm() = 0;  // called when all children exist; binds the buttons
  void build() final;

  // Finds a child by its path, such as "box/title". Returns null if there is none.
  platform::DisplayObject* child(const std::string& path) const;
  base::Ref<media::BitmapData> getBitmapDataFromResource(const std::string& name, bool isLanguageType = false) const;
  // Creates a copy of a template. Returns null if there is none with this name.
  base::Ref<media::Sprite> createClassSpriteByName(const std::string& className) const;

 private:
  void buildInto(platform::Container& container, const media::UINodes& nodes);
  base::Ref<platform::DisplayObject> make(const media::UINode& node);
  std::string resource_, package_;
  base::Ref<media::BitmapDataAtlas> atlas_, overlay_;
  media::UINodes nodes_;
  std::map<std::string, media::UINodes> templates_;
};

}  // namespace forms
