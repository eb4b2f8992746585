#pragma once
// Where words stand and how large they are, as far as it differs between languages.
#include <map>
#include <string>

namespace texts {

class FormLayoutArg {
 public:
#define NUMBER(name, value) static int name;
#include "engine/texts/LayoutNumbers.inc"
#undef NUMBER

  static void analyseLayoutArgData(const std::map<std::string, int>& numbers);  // by name; others keep their value
};

}  // namespace texts
