#pragma once
// A mistake in a source, thrown where it is found; who reads the file knows its name and reports it.
#include <stdexcept>
#include <string>

#include "pack/Package.h"

namespace pack {

class Mistake : public std::runtime_error {
 public:
  Mistake(int line, const std::string& message) : std::runtime_error(message), line(line) {}
  const int line;  // from 1; 0 for the whole file
};

// Runs a part of a step. A mistake is reported against `source`, and the rest of the step goes on.
template <class Part>
bool checked(Package& package, const fs::path& source, Part&& part) {
  try {
    part();
    return true;
  } catch (const Mistake& mistake) {
    package.fault(source, mistake.line, mistake.what());
    return false;
  }
}

}  // namespace pack
