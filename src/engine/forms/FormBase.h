#pragma once
// A form that builds itself from a layout file and its atlases: every picture, text and group becomes a child under its
// name.
#include <map>

#include "engine/forms/Form.h"
#include "engine/loading/FileLoader.h"
#include "engine/media/BitmapDataAtlas.h"
#include "engine/media/Layout.h"

namespace forms {

class FormBase : public Form {
 public:
  // `resource`: the atlas picture below the assets folder. `package`: what stands before its path, "zip:{notice}//".
  FormBase(std::string resource, Options options, std::string package = "")
      : Form(std::move(options)), resource_(std::move(resource)), package_(std::move(package)) {}
  // Loads, then opens. A form whose atlas or layout is missing clears itself and answers.
  void load(std::function<void()> opened = {});

 protected:
  virtual void initForm() = 0;  // called when all children have been made; binds the buttons
  void build() final;

  // "box/title": names from the form down; none when absent.
  platform::DisplayObject* child(const std::string& path) const;
  base::Ref<media::BitmapData> getBitmapDataFromResource(const std::string& name, bool isLanguageType = false) const;
  // A copy of a template; none when unknown.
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
