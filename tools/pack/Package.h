#pragma once
// Everything that the steps of the packer share: the folders, the cache and the errors found so far.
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

  const fs::path content;  // the source files
  const fs::path target;   // the compiled package, which the game reads
  const fs::path cache;    // results of earlier runs; see `fetchCached`

  // Whether `target` is missing, empty, or already a package. The packer refuses any other folder, since it might
  // overwrite somebody's files there.
  bool isTargetUsable() const;
  // Writes a file of the package, unless it already has this content. Threads may write different files at the same
  // time. Throws `fs::filesystem_error` if the disk is full, as `storeCached` does.
  void write(const std::string& path, const base::Bytes& bytes);
  void write(const std::string& path, std::string_view text);

  // Prints "file:line: message". The packer goes on, but returns an error code at the end. If the error concerns the
  // whole file, `line` is 0.
  void reportError(const fs::path& source, int line, const std::string& message);
  // Prints a message that isn't an error.
  void printNote(const std::string& message);
  // Prints a message about something that should be changed on this computer. The next run does all steps again, and
  // repeats the message if necessary.
  void printWarning(const std::string& message);

  // Whether the package can stay as it is, because content, package and packer are the same as after the last complete
  // run without warnings. Doesn't notice changes in installed typefaces, instruments and license notices.
  bool isUpToDate() const;
  void markUpToDate();  // at the end of a complete run

  // The cache. `key` is a text with everything that the result depends on, so a changed source gives a new key.
  // `fetchCached` returns false if the cache has no intact result for the key.
  bool fetchCached(std::string_view key, base::Bytes& result) const;
  void storeCached(std::string_view key, const base::Bytes& result) const;

  int errors() const;
  // Deletes outdated files from the package: those that an earlier run has written, but not this one. Also deletes
  // cached results that weren't used for 30 days. Files that the packer hasn't written are never deleted.
  void removeOutdatedFiles();

 private:
  fs::path cacheFileOf(std::string_view key) const;
  std::string stamp() const;
  mutable std::mutex mutex_;
  std::set<std::string> listedFiles_, writtenFiles_, errors_;  // `listedFiles_` includes the files of earlier runs
  bool hasWarnings_ = false;
};

// Returns the path of the cache: PACKAGE.cache next to the package, even if that is given as "." or "package/".
fs::path cacheBeside(const fs::path& package);

std::string readText(const fs::path& file);

// One step of the packer. It compiles some of the sources, or checks the sources or the package.
struct Step {
  const char* name;
  void (*run)(Package&);
};

}  // namespace pack
