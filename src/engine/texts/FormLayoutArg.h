#pragma once
// Positions and sizes for which the current language has other values than the drawings. They come from the language's
// table `layoutArg.xml`.
#include <map>
#include <string>

namespace texts {

class FormLayoutArg {
 public:
  // Stores numbers by name. Those that are missing in `numbers` keep their value.
  static void readNumbers(const std::map<std::string, int>& numbers);
  // Returns the number with this name. If there is none, returns `drawn`, the value in the drawing.
  static int number(const std::string& name, int drawn);
};

}  // namespace texts
