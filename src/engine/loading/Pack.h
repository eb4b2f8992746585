#pragma once
// Downloadable resource packs. On the server, each archive has a marker: a small file whose content changes whenever
// the archive changes. Installing a pack saves its marker. The pack is up to date as long as the server has the same
// marker. The old files are replaced only after the new pack has been downloaded and unpacked completely.
#include <functional>
#include <string>

#include "base/Scope.h"
#include "platform/files/Files.h"

namespace loading {

struct Pack {
  // Packs are installed where the game reads its own files. A file of a pack is used instead of the game's file with
  // the same name, until another version of the game is installed.
  static constexpr platform::Files::Place kPlace = platform::Files::Place::Installation;

  // Web address of the archive. Its marker is at the same address plus ".md5". If empty, the pack is never updated.
  std::string archive;
  std::string marker;               // file with the marker of the installed pack
  std::string folder;               // folder to unpack to
  std::string requiredPrefix = {};  // an archive with files outside this path is refused, to protect other files

  bool isInstalled() const { return platform::Files::exists(kPlace, marker); }
};

// `Unknown`: the server's marker can't be read, or there is neither a server nor an installed pack.
enum class PackState { Current, Stale, Unknown };
void checkPack(const base::Life& life, const Pack& pack, std::function<void(PackState)> done);

// Downloads the pack, unpacks it and saves its marker.
void installPack(
    const base::Life& life, const Pack& pack, std::function<void(bool good)> done,
    std::function<void(std::size_t loaded, std::size_t total)> progress = {});

}  // namespace loading
