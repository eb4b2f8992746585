#pragma once
// Reading XML. A node keeps its document alive; a missing node answers with empty texts and no children.
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/Bytes.h"

namespace pugi {
class xml_document;
struct xml_node_struct;
}  // namespace pugi

namespace platform {

class Xml {
 public:
  Xml() = default;
  // The root element, or nothing when malformed; `error` then says what is wrong and where. Never resolves external
  // entities; a byte-order mark is skipped.
  static std::optional<Xml> parse(std::string_view text, std::string* error = nullptr);

  explicit operator bool() const { return node_; }
  std::string name() const;       // as written
  std::string localName() const;  // without its prefix
  std::string space() const;      // the namespace that its prefix stands for
  // Direct text nodes joined. White space at both ends is dropped, but for xml:space="preserve".
  std::string text() const;

  struct Attribute {
    std::string name, value;
  };
  std::vector<Attribute> attributes() const;                          // in document order
  std::optional<std::string> attribute(std::string_view name) const;  // missing differs from empty
  std::string attribute(std::string_view name, std::string_view fallback) const;
  double number(std::string_view name, double fallback = 0) const;  // the fallback also when it is no number

  std::vector<Xml> children(std::string_view name = {}) const;  // elements in document order; by local name if given
  Xml child(std::string_view name) const;
  std::vector<Xml> descendants(std::string_view name) const;

 private:
  std::shared_ptr<const pugi::xml_document> document_;
  pugi::xml_node_struct* node_ = nullptr;
};

// The whole text as a decimal: leading zeros allowed, fraction cut toward zero; empty or no number gives 0.
int wholeNumber(std::string_view text);
// The same as a real; not-a-number when empty or no number.
double realNumber(std::string_view text);
// The whole number at the start of the text, 0 when none stands there.
int leadingNumber(std::string_view text);

}  // namespace platform
