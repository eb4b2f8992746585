#pragma once
// A mistake in a source, thrown where it is found; who reads the file knows its name and reports it.
#include <stdexcept>
#include <string>

#include "pack/Package.h"

namespace pack {

class ContentError : public std::runtime_error {
 public:
  ContentError(int line, const std::string& message) : std::runtime_error(message), line(line) {}
  const int line;  // from 1; 0 for the whole file
};

// Runs a part of a step. A mistake is reported against `source`, and the rest of the step goes on, unless the disk is
// full: then nothing can.
template <class Part>
bool checked(Package& package, const fs::path& source, Part&& part, int line = 0) {
  try {
    part();
    return true;
  } catch (const ContentError& mistake) {
    package.reportError(source, mistake.line ? mistake.line : line, mistake.what());
  } catch (const fs::filesystem_error&) {
    throw;
  } catch (const std::exception& error) {
    package.reportError(source, line, error.what());
  }
  return false;
}

}  // namespace pack
