#pragma once
// Downloadable packs: an archive with a marker beside it. A pack is current when the installed marker equals the
// server's. It is put in place only when it is whole; until then the old one stays.
#include <functional>
#include <string>

#include "base/Scope.h"
#include "platform/files/Files.h"

namespace loading {

struct Pack {
  // Above what came with the game, until a newer version of it comes.
  static constexpr platform::Files::Place kPlace = platform::Files::Place::Installation;

  std::string archive;      // address; the marker's is the same with ".md5" behind it. "": never changes
  std::string marker;       // file of the installed marker
  std::string folder;       // where the archive's entries go
  std::string within = {};  // how all its entries begin: a pack of one language changes nothing else

  bool installed() const { return platform::Files::exists(kPlace, marker); }
};

enum class PackState { Current, Stale, Unknown };  // Unknown: the server's marker cannot be had
void checkPack(const base::Life& life, const Pack& pack, std::function<void(PackState)> done);

// Downloads the pack and the marker that belongs to it.
void installPack(
    const base::Life& life, const Pack& pack, std::function<void(bool good)> done,
    std::function<void(std::size_t loaded, std::size_t total)> progress = {});

}  // namespace loading
