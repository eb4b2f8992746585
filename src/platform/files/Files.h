#pragma once
// The two folders of the program. Installed files are never overwritten: what is written below the installation lies
// in a writable folder above it, which every read tries first.
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

#include "base/Bytes.h"

namespace platform {

class Files {
 public:
  enum class Place { Installation, Storage };

  // Set once, before anything is read. By default the program's own package and the user's data folder.
  static void setFolders(std::filesystem::path installation, std::filesystem::path storage);
  // Beside the program or above it, wherever it is started from.
  static std::filesystem::path packageOf(const std::filesystem::path& program);

  // False when another running copy holds the storage: two would overwrite each other's saves. Held until the end.
  static bool lockStorage();
  // What was written above the installation belongs to one version of it, and goes when there is another.
  static void keepWrittenFor(std::string_view version);

  // The native path of a relative one ("./config/config.xml"), or nothing when it would leave its root. For the
  // installation: the written copy if there is one.
  static std::optional<std::filesystem::path> path(Place place, std::string_view relative);
  static bool exists(Place place, std::string_view relative);
  static std::optional<base::Bytes> read(Place place, std::string_view relative);
  static bool write(Place place, std::string_view relative, const base::Bytes& bytes);  // to a new file, then renamed
  static bool remove(Place place, std::string_view relative);
  // Where unpacked archives for a place belong; made if missing.
  static std::optional<std::filesystem::path> writableFolder(Place place, std::string_view relative);

  // The one join of a root and a name from outside: nothing when the result leaves the root.
  static std::optional<std::filesystem::path> join(const std::filesystem::path& root, std::string_view relative);
  // Any text as a file name: what is not a letter, digit, '-' or '_' becomes %XX; different texts, different names.
  static std::string safeName(std::string_view text);
  // Written beside, synced, renamed: a kill at any moment leaves the old or the new file whole.
  static bool replace(const std::filesystem::path& file, const base::Bytes& bytes);
};

}  // namespace platform
