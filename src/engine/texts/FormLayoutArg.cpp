#include "engine/texts/FormLayoutArg.h"

namespace texts {

static std::map<std::string, int> known;

void FormLayoutArg::readNumbers(const std::map<std::string, int>& numbers) {
  for (const auto& [name, number] : numbers) known[name] = number;
}

int FormLayoutArg::number(const std::string& name, int drawn) {
  auto found = known.find(name);
  return found == known.end() ? drawn : found->second;
}

}  // namespace texts
