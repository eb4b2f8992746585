#pragma once
// Reads and writes the program's files. They are in two folders: the installation with the game's content, and the
// storage with the user's data. Files in the installation are never changed. If the game writes a new version of one,
// for example from a downloaded pack, it is saved in the storage, and is read from then on instead of the installed
// file.
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

#include "base/Bytes.h"

namespace platform {

class Files {
 public:
  enum class Place { Installation, Storage };

  // Call this before anything is read. The defaults are the package next to the program, and the user's data folder.
  static void setFolders(std::filesystem::path installation, std::filesystem::path storage);
  // Finds the folder "package" that belongs to a program. It is next to the program, or in one of the folders above.
  static std::filesystem::path findPackage(const std::filesystem::path& program);

  // Locks the storage until the program ends. Returns false if another running copy of the game has locked it: two
  // copies would overwrite each other's saves.
  static bool lockStorage();
  // Deletes the new versions of installed files, unless they were written by this `version` of the game.
  static void removeOutdatedFiles(std::string_view version);

  // Returns the full path of a relative one such as "./config/config.xml", or nothing if that leads out of the folder.
  // If the game has written a new version of an installed file, returns the path of that version.
  static std::optional<std::filesystem::path> path(Place place, std::string_view relative);
  static bool exists(Place place, std::string_view relative);
  static std::optional<base::Bytes> read(Place place, std::string_view relative);
  static bool write(Place place, std::string_view relative, const base::Bytes& bytes);  // atomic, see `replace`
  static bool remove(Place place, std::string_view relative);
  // Returns the full path of a folder into which files may be written. Creates it if it doesn't exist.
  static std::optional<std::filesystem::path> writableFolder(Place place, std::string_view relative);

  // Appends a path from an untrusted source to `root`. Returns nothing if the result isn't inside `root`.
  static std::optional<std::filesystem::path> join(const std::filesystem::path& root, std::string_view relative);
  // Turns any text into a file name: ASCII letters, digits, '-' and '_' stay, all other bytes become %XX. If the name
  // would be too long for a file, it is a checksum of the text instead. Different texts give different names.
  static std::string safeName(std::string_view text);
  // Replaces a file atomically: writes the bytes to a temporary file, syncs that to disk, and renames it. If the
  // program is killed meanwhile, the file has either all of its old content or all of the new.
  static bool replace(const std::filesystem::path& file, const base::Bytes& bytes);
};

}  // namespace platform
