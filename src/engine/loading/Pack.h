#pragma once
// Downloadable resource packs. On the server, each archive has a marker file that changes with it. A pack is up to date
// if the marker that was saved when it was installed equals the server's. The old files are replaced only after the new
// pack has been downloaded and unpacked completely.
#include <functional>
#include <string>

#include "base/Scope.h"
#include "platform/files/Files.h"

namespace loading {

struct Pack {
  // Files written here hide the installed ones of the same name, until another version of the game is installed.
  static constexpr platform::Files::Place kPlace = platform::Files::Place::Installation;

  std::string archive;  // address of the archive; its marker is at the same address plus ".md5". "": no updates
  std::string marker;   // file with the marker of the installed pack
  std::string folder;   // folder to unpack to
  std::string requiredPrefix = {};  // all files must be below this path; protects other files

  bool isInstalled() const { return platform::Files::exists(kPlace, marker); }
};

enum class PackState { Current, Stale, Unknown };  // Unknown: the server's marker can't be read
void checkPack(const base::Life& life, const Pack& pack, std::function<void(PackState)> done);

// Downloads the pack, unpacks it and saves its marker.
void installPack(
    const base::Life& life, const Pack& pack, std::function<void(bool good)> done,
    std::function<void(std::size_t loaded, std::size_t total)> progress = {});

}  // namespace loading
