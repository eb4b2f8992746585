#pragma once
// What the steps of the compiler share: where sources lie, where the package is written, and what went wrong.
#include <filesystem>
#include <mutex>
#include <set>
#include <string>
#include <string_view>

#include "base/Bytes.h"

namespace pack {

namespace fs = std::filesystem;

class Package {
 public:
  Package(fs::path content, fs::path target, fs::path cache);

  const fs::path content;  // sources
  const fs::path target;   // the package that the game reads
  const fs::path cache;    // results of earlier runs, by the hash of what they were made from

  // Whether the target is new, empty or a package. Elsewhere files could be overwritten that somebody else has written.
  bool mayFill() const;
  // Writes below the package, and only when the content differs. All steps may write at the same time. A full disk
  // throws, here as in `keep`.
  void write(const std::string& path, const base::Bytes& bytes);
  void write(const std::string& path, std::string_view text);

  // A mistake in a source: told as "file:line: message"; the package is not good. Line 0: the whole file.
  void reportError(const fs::path& source, int line, const std::string& message);
  // Worth a line, but the package stands.
  void note(const std::string& message);

  // Earlier result for a key (any text that says all it depends on), or nothing.
  bool fetch(std::string_view key, base::Bytes& result) const;
  void keep(std::string_view key, const base::Bytes& result) const;

  int errors() const;
  // Removes files of earlier runs that no step has written in this one, and results that nobody has wanted for a month.
  // What else lies there is not the packer's, and stays.
  void sweep();

 private:
  fs::path cached(std::string_view key) const;
  mutable std::mutex mutex_;
  std::set<std::string> listed_, written_, faults_;  // the first are of all runs
};

fs::path cacheBeside(const fs::path& package);  // also when it is named "." or "package/"

std::string readText(const fs::path& file);

// A step of the compiler: reads sources, writes its part of the package.
struct Step {
  const char* name;
  void (*run)(Package&);
};

}  // namespace pack
