#pragma once
// Archives in memory, by name. A path "zip:{name}//inner/path" reads a file of one; every loader asks here first.
#include <memory>
#include <optional>
#include <string>

#include "platform/data/Archive.h"

namespace loading {

class ZipPackageManager {
 public:
  using Package = std::shared_ptr<const platform::Zip>;
  // Gives back the package that had the name before, or `package` itself when there was none.
  static Package registerPackage(const std::string& name, Package package);
  static Package unregister(const std::string& name);
  static Package get(const std::string& name);
  static std::optional<base::Bytes> getByteArray(std::string_view path);  // nothing when the path names no packed file
};

}  // namespace loading
