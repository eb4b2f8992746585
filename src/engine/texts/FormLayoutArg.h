#pragma once
// What a language sets elsewhere, or larger or smaller, than the drawings have it: the numbers of its sheet.
#include <map>
#include <string>

namespace texts {

class FormLayoutArg {
 public:
  // Takes the numbers of a sheet by their names; numbers that are missing there keep their value.
  static void readNumbers(const std::map<std::string, int>& numbers);
  // The number of this name, or `drawn` while no sheet has it.
  static int number(const std::string& name, int drawn);
};

}  // namespace texts
