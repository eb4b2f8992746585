#include "engine/texts/FormLayoutArg.h"

namespace texts {

static std::map<std::string, int> storedNumbers;

void FormLayoutArg::readNumbers(const std::map<std::string, int>& numbers) {
  for (const auto& [name, number] : numbers) storedNumbers[name] = number;
}

int FormLayoutArg::number(const std::string& name, int drawn) {
  auto found = storedNumbers.find(name);
  return found == storedNumbers.end() ? drawn : found->second;
}

}  // namespace texts
