#include "engine/texts/FormLayoutArg.h"

namespace texts {

#define NUMBER(name, value) int FormLayoutArg::name = value;
#include "engine/texts/LayoutNumbers.inc"
#undef NUMBER

void FormLayoutArg::analyseLayoutArgData(const std::map<std::string, int>& numbers) {
  static const std::pair<const char*, int*> all[] = {
#define NUMBER(name, value) {#name, &name},
#include "engine/texts/LayoutNumbers.inc"
#undef NUMBER
  };
  for (auto& [name, number] : all)
    if (auto found = numbers.find(name); found != numbers.end()) *number = found->second;
}

}  // namespace texts
