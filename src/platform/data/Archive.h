#pragma once
// Reads zip archives, and compresses and decompresses data. These functions fail if the input is damaged, or if the
// result would be too large.
#include <filesystem>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/Bytes.h"

namespace platform {

class Zip {
 public:
  struct Entry {
    std::string name;
    std::size_t size = 0;  // bytes, uncompressed
  };
  static std::shared_ptr<const Zip> open(base::Bytes bytes);  // null if it isn't a zip archive

  virtual ~Zip() = default;
  virtual const std::vector<Entry>& entries() const = 0;                     // in archive order
  virtual std::optional<base::Bytes> read(std::string_view name) const = 0;  // nothing if missing or damaged
  // Writes all files, except empty ones, to a folder. It writes nothing if a file name leads out of that folder, or if
  // the files are larger than `kUnpackLimit` together. Returns false and sets `error` if anything fails.
  virtual bool unpack(const std::filesystem::path& folder, std::string* error = nullptr) const = 0;
};

constexpr std::size_t kInflateLimit = 256u << 20;  // bytes, for a single file or text
constexpr std::size_t kUnpackLimit = 1u << 30;     // bytes, for a whole archive
std::optional<base::Bytes> inflateZlib(const base::Bytes& bytes, std::size_t limit = kInflateLimit);
base::Bytes deflateZlib(const base::Bytes& bytes);
std::optional<base::Bytes> inflateRaw(const base::Bytes& bytes, std::size_t limit = kInflateLimit);
base::Bytes deflateRaw(const base::Bytes& bytes);

}  // namespace platform
