#pragma once
// Helpers to write XML for the game. Attributes stay in the given order, because the game often reads them by position
// instead of by name.
#include <initializer_list>
#include <pugixml.hpp>
#include <string>

#include "pack/Package.h"

namespace pack {

struct Attribute {
  Attribute(const char* name, std::string_view value) : name(name), value(value) {}
  Attribute(const char* name, const char* value) : name(name), value(value) {}
  Attribute(const char* name, bool value) : name(name), value(value ? "true" : "false") {}
  Attribute(const char* name, int value) : name(name), value(std::to_string(value)) {}
  Attribute(const char* name, double value);

  const char* name;
  std::string value;
};

pugi::xml_node add(pugi::xml_node parent, const char* name, std::initializer_list<Attribute> attributes = {});
void set(pugi::xml_node node, std::initializer_list<Attribute> attributes);
std::string textOf(const pugi::xml_document& document);

}  // namespace pack
