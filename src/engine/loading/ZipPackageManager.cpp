/*
 * Keeps ZIP packages in one shared map and reads single files from them by path. The map holds
 * shared pointers, so a package that was handed out stays usable after it is replaced or
 * unregistered. `getByteArray` splits a path into name and inner path, finds the package through
 * `get`, and returns nothing if a step fails.
 */
#include "engine/loading/ZipPackageManager.h"

#include <algorithm>
#include <map>
#include <utility>

namespace loading {
namespace {
std::map<std::string, ZipPackageManager::Package> packages;
constexpr std::string_view kBegin = "zip:{", kEnd = "}//";
}  // namespace

ZipPackageManager::Package ZipPackageManager::registerPackage(const std::string& name, Package package) {
  Package previous = std::exchange(packages[name], package);
  return previous ? previous : package;
}

ZipPackageManager::Package ZipPackageManager::unregister(const std::string& name) {
  auto found = packages.extract(name);
  return found ? found.mapped() : nullptr;
}

ZipPackageManager::Package ZipPackageManager::get(const std::string& name) {
  auto found = packages.find(name);
  return found == packages.end() ? nullptr : found->second;
}

std::optional<base::Bytes> ZipPackageManager::getByteArray(std::string_view path) {
  if (!path.starts_with(kBegin)) return std::nullopt;
  std::size_t end = path.find(kEnd, kBegin.size());
  if (end == path.npos) return std::nullopt;
  std::string name(path.substr(kBegin.size(), end - kBegin.size()));
  auto wordCharacter = [](unsigned char c) { return std::isalnum(c) || c == '_'; };
  Package package = std::all_of(name.begin(), name.end(), wordCharacter) ? get(name) : nullptr;
  // For "zip:{ui}//./a.png", `end` is 7, so 10 characters go and "./a.png" is left, which then
  // becomes "a.png".
  path.remove_prefix(end + kEnd.size());
  if (path.starts_with("./")) path.remove_prefix(2);  // the game's own paths may begin with "./"
  return package ? package->read(path) : std::nullopt;
}

}  // namespace loading
