#pragma once
// Reads XML. An `Xml` object is a node, and keeps its document in memory. A missing node has empty texts and no
// children.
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
  // Returns the root element. If the text is malformed, returns nothing and sets `error`. Skips a byte-order mark, and
  // never loads external entities.
  static std::optional<Xml> parse(std::string_view text, std::string* error = nullptr);

  explicit operator bool() const { return node_; }
  std::string name() const;          // with its namespace prefix
  std::string localName() const;     // without that prefix
  std::string namespaceUri() const;  // the namespace that the prefix stands for
  // The text of this element, without that of its children. White space at both ends is removed, unless the element has
  // xml:space="preserve".
  std::string text() const;

  struct Attribute {
    std::string name, value;
  };
  std::vector<Attribute> attributes() const;                          // in document order
  std::optional<std::string> attribute(std::string_view name) const;  // nothing if missing
  std::string attribute(std::string_view name, std::string_view fallback) const;
  double number(std::string_view name, double fallback = 0) const;  // `fallback` if missing or not a number

  std::vector<Xml> children(std::string_view name = {}) const;  // elements; optionally only with this local name
  Xml child(std::string_view name) const;
  std::vector<Xml> descendants(std::string_view name) const;

 private:
  std::shared_ptr<const pugi::xml_document> document_;
  pugi::xml_node_struct* node_ = nullptr;
};

// Converts a text to a number and cuts off the fraction. Returns 0 if the text isn't a number.
int wholeNumber(std::string_view text);
// The same, but keeps the fraction. Returns NaN if the text isn't a number.
double realNumber(std::string_view text);
// The whole number at the beginning of the text, such as 12 for "12px"; 0 if there is none.
int leadingNumber(std::string_view text);

}  // namespace platform
