#pragma once
// Zip archives and the zlib forms. Damaged input is an answer, never a crash; what comes out is limited in size.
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
    std::size_t size = 0;  // uncompressed
  };
  static std::shared_ptr<const Zip> open(base::Bytes bytes);  // none when it is no archive

  virtual ~Zip() = default;
  virtual const std::vector<Entry>& entries() const = 0;                     // in archive order
  virtual std::optional<base::Bytes> read(std::string_view name) const = 0;  // exact name; a copy of its own
  // Writes the entries that are not empty below a folder. Refused as a whole, with nothing written, when one name
  // leaves the folder or all together are larger than the limit. False with a reason in `error` when anything fails.
  virtual bool unpack(const std::filesystem::path& folder, std::string* error = nullptr) const = 0;
};

constexpr std::size_t kInflateLimit = 256u << 20;  // of one piece
constexpr std::size_t kUnpackLimit = 1u << 30;     // of a whole archive
std::optional<base::Bytes> inflateZlib(const base::Bytes& bytes, std::size_t limit = kInflateLimit);
base::Bytes deflateZlib(const base::Bytes& bytes);
std::optional<base::Bytes> inflateRaw(const base::Bytes& bytes, std::size_t limit = kInflateLimit);
base::Bytes deflateRaw(const base::Bytes& bytes);

}  // namespace platform
