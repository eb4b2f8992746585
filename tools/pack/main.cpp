// Compiles content/ into the package that the game reads: pack <content> <package> [step…]
#include <cstdio>

#include "pack/Steps.h"

int main(int count, char** arguments) {
  if (count < 3) {
    std::fprintf(stderr, "usage: pack <content> <package>\n");
    return 2;
  }
  pack::Package package(arguments[1], arguments[2], std::string(arguments[2]) + ".cache");
  for (const pack::Step& step : pack::Steps) step.run(package);
  return package.faults() ? 1 : 0;
}
