/*
 * Parses XML with pugixml and hands out its nodes as small value objects. `parse` builds the
 * document once; each node reached from another is a copy that shares the same document and
 * differs only in its raw pointer, so a single surviving `Xml` keeps the whole tree alive. Lookups
 * of elements compare names without prefix, while lookups of attributes compare the full name. The
 * number functions at the end also serve `number`, which relies on NaN to detect unusable text.
 */
#include "platform/data/Xml.h"

#include <fmt/format.h>

#include <algorithm>
#include <charconv>
#include <cmath>
#include <pugixml.hpp>

#include "base/Numbers.h"

namespace platform {
namespace {

constexpr std::string_view kSpace = " \t\r\n\f";

// The result is a view into the argument, so it must not outlive that text.
std::string_view trimmed(std::string_view text) {
  std::size_t first = text.find_first_not_of(kSpace);
  if (first == text.npos) return {};
  return text.substr(first, text.find_last_not_of(kSpace) - first + 1);
}

// Without a colon, `find` returns npos, and npos + 1 wraps to 0, so the whole name is kept.
// "svg:rect" gives "rect".
std::string_view local(std::string_view name) { return name.substr(name.find(':') + 1); }

pugi::xml_node node(pugi::xml_node_struct* raw) { return pugi::xml_node(raw); }

constexpr int kMaxDepth = 200;  // limits nesting, since the input is untrusted, and code that reads it is recursive

// Walks the tree with a loop, so that the check itself can't exhaust the stack. The root element
// is at depth 0, and a node at depth 201 makes it fail; text nodes count as a level too.
bool tooDeep(pugi::xml_node top) {
  int depth = 0;
  for (pugi::xml_node at = top.first_child(); at;) {
    if (at.first_child()) {
      if (++depth > kMaxDepth) return true;
      at = at.first_child();
      continue;
    }
    // Climbs from a finished branch to the nearest ancestor with a next sibling. Reaching `top`
    // means that everything has been visited.
    while (at != top && !at.next_sibling()) {
      at = at.parent();
      --depth;
    }
    at = at == top ? pugi::xml_node() : at.next_sibling();
  }
  return false;
}

int lineOf(std::string_view text, std::ptrdiff_t offset) {
  return 1 + int(std::count(text.begin(), text.begin() + std::min(offset, std::ptrdiff_t(text.size())), '\n'));
}

}  // namespace

std::optional<Xml> Xml::parse(std::string_view text, std::string* error) {
  // Blank text is kept only where it is the sole child of its element, so indentation between
  // elements creates no nodes.
  auto document = std::make_shared<pugi::xml_document>();
  // pugixml only knows the five standard entities, so a small document can't expand to a huge one, or load other files.
  auto result = document->load_buffer(
      text.data(), text.size(), pugi::parse_default | pugi::parse_ws_pcdata_single, pugi::encoding_auto);
  if (!result || !document->document_element()) {
    if (error) *error = fmt::format("line {}: {}", lineOf(text, result.offset), result.description());
    return std::nullopt;
  }
  if (tooDeep(*document)) {
    if (error) *error = "elements are nested too deeply";
    return std::nullopt;
  }
  Xml root;
  // The raw pointer stays valid after the move below, since that moves only the shared pointer,
  // not the document.
  root.node_ = document->document_element().internal_object();
  root.document_ = std::move(document);
  return root;
}

std::string Xml::name() const { return node(node_).name(); }

std::string Xml::localName() const { return std::string(local(node(node_).name())); }

// The nearest declaration wins, as the search goes from this element upwards: "svg:rect" looks for
// "xmlns:svg", and a name without prefix for "xmlns".
std::string Xml::namespaceUri() const {
  std::string_view full = node(node_).name();
  std::size_t colon = full.find(':');
  std::string declared = colon == full.npos ? "xmlns" : "xmlns:" + std::string(full.substr(0, colon));
  for (pugi::xml_node at = node(node_); at; at = at.parent())
    if (auto attribute = at.attribute(declared.c_str())) return attribute.value();
  return {};
}

// Joins all direct pieces: "a<b>x</b>c" gives "ac". Only this element's own xml:space counts, not
// one set on an ancestor.
std::string Xml::text() const {
  std::string text;
  for (pugi::xml_node child : node(node_))
    if (child.type() == pugi::node_pcdata || child.type() == pugi::node_cdata) text += child.value();
  if (std::string_view(node(node_).attribute("xml:space").value()) == "preserve") return text;
  return std::string(trimmed(text));
}

std::vector<Xml::Attribute> Xml::attributes() const {
  std::vector<Attribute> list;
  for (auto attribute : node(node_).attributes()) list.push_back({attribute.name(), attribute.value()});
  return list;
}

std::optional<std::string> Xml::attribute(std::string_view name) const {
  for (auto attribute : node(node_).attributes())
    if (name == attribute.name()) return attribute.value();
  return std::nullopt;
}

// The fallback replaces only a missing attribute; one that is present but empty gives an empty
// text.
std::string Xml::attribute(std::string_view name, std::string_view fallback) const {
  return attribute(name).value_or(std::string(fallback));
}

double Xml::number(std::string_view name, double fallback) const {
  double value = realNumber(attribute(name, ""));
  return std::isnan(value) ? fallback : value;
}

std::vector<Xml> Xml::children(std::string_view name) const {
  std::vector<Xml> list;
  for (pugi::xml_node child : node(node_).children())
    if (child.type() == pugi::node_element && (name.empty() || local(child.name()) == name)) {
      list.push_back(*this);
      list.back().node_ = child.internal_object();
    }
  return list;
}

Xml Xml::child(std::string_view name) const {
  for (pugi::xml_node child : node(node_).children())
    if (child.type() == pugi::node_element && local(child.name()) == name) {
      Xml found = *this;
      found.node_ = child.internal_object();
      return found;
    }
  return {};
}

// The node itself is never in the list, even if its name matches.
std::vector<Xml> Xml::descendants(std::string_view name) const {
  std::vector<Xml> list;
  pugi::xml_node top = node(node_), at = top;
  while (at) {  // in document order, without recursion
    pugi::xml_node next = at.first_child();
    while (!next && at != top) {
      next = at.next_sibling();
      if (!next) at = at.parent();
    }
    if (!next) break;
    at = next;
    if (at.type() == pugi::node_element && local(at.name()) == name) {
      list.push_back(*this);
      list.back().node_ = at.internal_object();
    }
  }
  return list;
}

// The whole text must be a number, so "12px" gives NaN. The plus sign is removed because
// `from_chars` doesn't accept one.
double realNumber(std::string_view text) {
  text = trimmed(text);
  if (text.starts_with('+')) text.remove_prefix(1);
  double number = 0;
  auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
  if (text.empty() || error != std::errc() || end != text.data() + text.size()) return std::nan("");
  return number;
}

int wholeNumber(std::string_view text) { return base::truncate<int>(realNumber(text)); }

// `from_chars` leaves `number` unchanged when it finds no digits or the value doesn't fit an int,
// so both cases return 0.
int leadingNumber(std::string_view text) {
  text = trimmed(text);
  if (text.starts_with('+')) text.remove_prefix(1);
  int number = 0;
  std::from_chars(text.data(), text.data() + text.size(), number);
  return number;
}

}  // namespace platform
