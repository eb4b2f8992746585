#include "pack/data/Element.h"

#include <fmt/format.h>

#include <sstream>

namespace pack {

Attribute::Attribute(const char* name, double value) : name(name), value(fmt::format("{}", value)) {}

void set(pugi::xml_node node, std::initializer_list<Attribute> attributes) {
  for (const Attribute& attribute : attributes) node.append_attribute(attribute.name) = attribute.value.c_str();
}

pugi::xml_node add(pugi::xml_node parent, const char* name, std::initializer_list<Attribute> attributes) {
  pugi::xml_node node = parent.append_child(name);
  set(node, attributes);
  return node;
}

std::string textOf(const pugi::xml_document& document) {
  std::ostringstream out;
  document.save(out, "", pugi::format_raw | pugi::format_no_declaration, pugi::encoding_utf8);
  return out.str();
}

}  // namespace pack
