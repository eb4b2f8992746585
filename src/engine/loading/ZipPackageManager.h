#pragma once
// ZIP archives that are kept in memory under a name. The path "zip:{name}//folder/file" refers to a file in one of
// them; `FileLoader` accepts such paths.
#include <memory>
#include <optional>
#include <string>

#include "platform/data/Archive.h"

namespace loading {

class ZipPackageManager {
 public:
  using Package = std::shared_ptr<const platform::Zip>;
  // Returns the package that had this name before, or `package` if there was none.
  static Package registerPackage(const std::string& name, Package package);
  static Package unregister(const std::string& name);
  static Package get(const std::string& name);
  static std::optional<base::Bytes> getByteArray(std::string_view path);  // nothing if there is no such file
};

}  // namespace loading
