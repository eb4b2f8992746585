#pragma once
// What a language sets elsewhere, or larger or smaller, than the drawings have it: the numbers of its sheet.
#include <map>
#include <string>

namespace texts {

class FormLayoutArg {
 public:
  static void analyseLayoutArgData(const std::map<std::string, int>& numbers);  // by name; others keep their value
  static int number(const std::string& name, int drawn);                        // as drawn while no sheet has it
};

}  // namespace texts
