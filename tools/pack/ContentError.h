#pragma once
// An error in a content file. It only knows the line: `runAndReport` adds the file when it reports the error.
#include <stdexcept>
#include <string>

#include "pack/Package.h"

namespace pack {

class ContentError : public std::runtime_error {
 public:
  ContentError(int line, const std::string& message) : std::runtime_error(message), line(line) {}
  const int line;  // counted from 1; 0 if the error concerns the whole file
};

// Runs `part`, and returns whether it succeeded. Errors are reported for the file `source`, and for `line` if they
// don't name a line themselves. Only file system errors, such as a full disk, are rethrown: they end the whole step.
template <class Part>
bool runAndReport(Package& package, const fs::path& source, Part&& part, int line = 0) {
  try {
    part();
    return true;
  } catch (const ContentError& error) {
    package.reportError(source, error.line ? error.line : line, error.what());
  } catch (const fs::filesystem_error&) {
    throw;
  } catch (const std::exception& error) {
    package.reportError(source, line, error.what());
  }
  return false;
}

}  // namespace pack
