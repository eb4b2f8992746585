#pragma once
// Reads the layout file of a form. `forms::FormBase` then creates the objects that it describes.
#include <string>
#include <variant>
#include <vector>

#include "platform/data/Xml.h"
#include "platform/display/TextField.h"

namespace media {

struct UINode;
using UINodes = std::vector<UINode>;

struct UIBitmapInfo {
  std::string resourceName;
  bool languageType = false;  // whether the image is in the atlas of the current language, not in the common one
};
struct UISpriteInfo {
  UINodes childArr;
};
struct UITextFieldInfo {
  int width = 0, height = 0, fontSize = 0;
  std::uint32_t fontColor = 0;
  platform::Align hAlign = platform::Align::Left;
  platform::VerticalAlign vAlign = platform::VerticalAlign::Top;
  bool bold = false;
  std::string content;
  std::string fontKey;  // a font role; see FontManager
};
struct UIScale9BitmapInfo {
  std::string resourceName;
  int width = 0, height = 0;
  int cutX = 0, cutY = 0, cutWidth = 0, cutHeight = 0;  // the middle part, which is stretched; in pixels of the image
};
struct UIMovieClipInfo {
  std::vector<UINodes> frames;
};
// A group that is shown like a `UISpriteInfo`, but `FormBase::createClassSpriteByName` can also create copies of it.
struct UIClassInfo {
  std::string className;
  UINodes childArr;
};

struct UINode {
  std::string childName;
  int x = 0, y = 0;
  std::variant<UIBitmapInfo, UISpriteInfo, UITextFieldInfo, UIScale9BitmapInfo, UIMovieClipInfo, UIClassInfo> info;
};

// The nodes of the document's `UILayout`, in document order.
UINodes readLayout(const platform::Xml& document);

}  // namespace media
