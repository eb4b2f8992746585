/*
 * Turns the XML tree of a form into a tree of `UINode` values. `readLayout` collects the top nodes
 * and `read` converts them with `readNode`, which chooses the kind of info by `className`. Kinds
 * that contain other objects go back to `read` through `childNodes`, so the recursion follows the
 * nesting of the document. Sizes, positions and colors have attributes of their own, while names,
 * resources and flags are packed into the `name` attribute, which `Parts` splits.
 */
#include "engine/media/Layout.h"

namespace media {
namespace {

using platform::Xml;

// The attribute `name` of a node, split at each "_". If there are fewer than `minCount` parts, they are all ignored.
struct Parts {
  // Empty parts are kept, so that later parts don't change their number: "a__b" gives "a", "" and
  // "b". An empty name gives one empty part.
  Parts(const Xml& node, std::size_t minCount) {
    std::string name = node.attribute("name", "");
    for (std::size_t from = 0; from <= name.size();) {
      std::size_t end = std::min(name.find('_', from), name.size());
      parts.push_back(name.substr(from, end - from));
      from = end + 1;
    }
    if (parts.size() < minCount) parts.clear();
  }
  // `number` counts from 1 and must not be 0. Past the last part, the text is empty.
  std::string text(std::size_t number) const { return number <= parts.size() ? parts[number - 1] : ""; }
  int readInt(std::size_t number) const { return platform::wholeNumber(text(number)); }
  std::vector<std::string> parts;
};

int readInt(const Xml& node, const char* name) { return platform::wholeNumber(node.attribute(name, "")); }

UINodes read(const std::vector<Xml>& nodes);

UINodes childNodes(const Xml& node) {
  std::vector<Xml> children;
  for (const Xml& group : node.children("ChildObject"))
    for (const Xml& child : group.children()) children.push_back(child);
  return read(children);
}

UITextFieldInfo textField(const Xml& node, const Parts& parts) {
  using platform::Align, platform::VerticalAlign;
  // For example, the name "a_b_basic_1_2" gives the font role "basic", centered horizontally and
  // at the bottom.
  int h = parts.readInt(4), v = parts.readInt(5);
  return {
      readInt(node, "Width"),
      readInt(node, "Height"),
      readInt(node, "FontSize"),
      std::uint32_t(readInt(node, "Color")),
      h == 1   ? Align::Center
      : h == 2 ? Align::Right
               : Align::Left,
      v == 1   ? VerticalAlign::Center
      : v == 2 ? VerticalAlign::Bottom
               : VerticalAlign::Top,
      node.attribute("Bold") == "true",
      node.attribute("Content", ""),
      parts.text(3)};
}

UINode readNode(const Xml& node) {
  UINode result;
  std::string kind = node.attribute("className", "");
  // With too few parts, the child name is lost too: a shape called "a_icon_img" has three parts
  // instead of four, so its name and its resource are both empty.
  auto readName = [&](std::size_t minCount) {
    Parts parts(node, minCount);
    result.childName = parts.text(2);
    return parts;
  };
  result.x = readInt(node, "x");
  result.y = readInt(node, "y");
  if (kind == "[object Shape]") {
    Parts parts = readName(4);
    result.info = UIBitmapInfo{parts.text(3), parts.text(4) == "1"};
  } else if (kind == "[object Sprite]") {
    readName(2);
    result.info = UISpriteInfo{childNodes(node)};
  } else if (kind == "[object TextField]") {
    result.info = textField(node, readName(5));
  } else if (kind == "[object Scacle9]") {  // misspelled in the files
    Parts parts = readName(7);
    result.info =
        UIScale9BitmapInfo{parts.text(3),    readInt(node, "width"), readInt(node, "height"), parts.readInt(4),
                           parts.readInt(5), parts.readInt(6),       parts.readInt(7)};
  } else if (kind == "[object MovieClip]") {
    readName(2);
    UIMovieClipInfo clip;
    // Each direct child is a frame, and the objects of the frame are in its own `ChildObject`
    // groups.
    for (const Xml& frame : node.children()) clip.frames.push_back(childNodes(frame));
    result.info = std::move(clip);
  } else {
    // Any other kind ends up here. The class name comes from the first part of `name`, not from
    // the attribute `className`.
    Parts parts = readName(2);
    result.info = UIClassInfo{parts.text(1), childNodes(node)};
  }
  return result;
}

UINodes read(const std::vector<Xml>& nodes) {
  UINodes result;
  for (const Xml& node : nodes) result.push_back(readNode(node));
  return result;
}

}  // namespace

UINodes readLayout(const Xml& document) {
  std::vector<Xml> nodes;
  for (const Xml& layout : document.children("UILayout"))
    for (const Xml& node : layout.children()) nodes.push_back(node);
  return read(nodes);
}

}  // namespace media
