/*
 * Reads zip archives from memory with libzip, and packs or unpacks single blocks of data with
 * zlib. `Zip::open` loads the list of entries once, and `read` and `unpack` then fetch contents on
 * demand. Sizes are limited before memory is reserved or files are written, and damaged input
 * gives an empty result instead of partial data.
 */
#include "platform/data/Archive.h"

#include <zip.h>
#include <zlib.h>

#include <algorithm>
#include <bit>
#include <fstream>

namespace platform {
namespace {

namespace fs = std::filesystem;

class ZipFile : public Zip {
 public:
  bool load(base::Bytes bytes) {
    // libzip doesn't copy the buffer, so the bytes must stay in this object, unchanged, until the
    // archive is closed.
    bytes_ = std::move(bytes);
    zip_source_t* source = zip_source_buffer_create(bytes_.data(), bytes_.size(), 0, nullptr);
    archive_ = source ? zip_open_from_source(source, ZIP_RDONLY, nullptr) : nullptr;
    if (!archive_) {
      // The archive owns the source only after a successful open.
      if (source) zip_source_free(source);
      return false;
    }
    for (zip_int64_t i = 0, count = zip_get_num_entries(archive_, 0); i < count; ++i) {
      zip_stat_t info;
      if (zip_stat_index(archive_, zip_uint64_t(i), 0, &info) == 0) entries_.push_back({info.name, info.size});
    }
    return true;
  }
  ~ZipFile() override {
    // Closes the archive without writing. `bytes_` is destroyed after this body, so the buffer is
    // still there.
    if (archive_) zip_discard(archive_);
  }

  const std::vector<Entry>& entries() const override { return entries_; }

  std::optional<base::Bytes> read(std::string_view name) const override {
    zip_int64_t index = zip_name_locate(archive_, std::string(name).c_str(), 0);
    zip_stat_t info;
    if (index < 0 || zip_stat_index(archive_, zip_uint64_t(index), 0, &info) != 0 || info.size > kInflateLimit)
      return std::nullopt;
    zip_file_t* file = zip_fopen_index(archive_, zip_uint64_t(index), 0);
    if (!file) return std::nullopt;
    base::Bytes content(info.size);
    zip_int64_t got = zip_fread(file, content.data(), content.size());
    char more;  // reading past the end makes libzip check the checksum
    bool good = got == zip_int64_t(content.size()) && zip_fread(file, &more, 1) == 0;
    zip_fclose(file);
    if (!good) return std::nullopt;
    return content;
  }

  bool unpack(const fs::path& folder, std::string* error) const override {
    auto refuse = [&](std::string reason) {
      if (error) *error = std::move(reason);
      return false;
    };
    // All entries are checked before the first file is written. `sum` never exceeds the limit, so
    // the subtraction can't wrap: with a limit of 100 and a sum of 70, an entry of 40 is refused
    // because 40 > 30.
    std::size_t sum = 0;
    for (const Entry& entry : entries_) {
      if (!staysInside(entry.name)) return refuse("a file name leads out of the folder: " + entry.name);
      if (entry.size > kUnpackLimit - sum) return refuse("the unpacked files are too large");
      sum += entry.size;
    }
    for (const Entry& entry : entries_) {
      // Skips the entries of folders, and empty files too. Folders are created only for files that
      // have content.
      if (entry.size == 0) continue;
      auto content = read(entry.name);
      if (!content) return refuse("damaged file: " + entry.name);
      fs::path file = folder / entry.name;
      // If the folder can't be created, opening the file fails as well, and `flush` reports that
      // below. Files written before a failure remain.
      std::error_code ignored;
      fs::create_directories(file.parent_path(), ignored);
      std::ofstream out(file, std::ios::binary);
      out.write(reinterpret_cast<const char*>(content->data()), std::streamsize(content->size()));
      if (!out.flush()) return refuse("cannot write " + entry.name);
    }
    return true;
  }

 private:
  static bool staysInside(std::string_view name) {
    if (name.find('\\') != name.npos || name.find(':') != name.npos) return false;
    // Normalizing resolves inner steps first: "a/../b" becomes "b" and passes, while "a/../../b"
    // becomes "../b" and is refused.
    fs::path path = fs::path(name).lexically_normal();
    return path.is_relative() && (path.empty() || *path.begin() != "..");
  }

  base::Bytes bytes_;
  zip_t* archive_ = nullptr;
  std::vector<Entry> entries_;
};

// For zlib, a negative number means data without header and checksum. 15 is the largest window, so
// it also reads data that was packed with a smaller one.
constexpr int kZlibWindow = 15, kRawWindow = -15;

std::optional<base::Bytes> inflateWith(int window, const base::Bytes& bytes, std::size_t limit) {
  z_stream stream{};
  if (bytes.empty() || inflateInit2(&stream, window) != Z_OK) return std::nullopt;
  base::Bytes result;
  stream.next_in = const_cast<Bytef*>(bytes.data());
  stream.avail_in = uInt(bytes.size());
  int state = Z_OK;
  while (state == Z_OK) {
    std::size_t filled = result.size();
    if (filled >= limit) break;
    // The buffer starts at four times the input and then doubles: 100 bytes get 400, then 800,
    // then 1600, but never more than `limit`. If the limit is reached before the stream ends,
    // `state` is still `Z_OK` and the result is empty.
    result.resize(std::min(limit, std::max<std::size_t>(bytes.size() * 4, filled * 2)));
    stream.next_out = result.data() + filled;
    stream.avail_out = uInt(result.size() - filled);
    state = inflate(&stream, Z_NO_FLUSH);
    // Cuts off the unused part, so that `size` is again the number of bytes unpacked so far.
    result.resize(result.size() - stream.avail_out);
    if (state == Z_OK && stream.avail_in == 0 && stream.avail_out > 0) break;  // the input is incomplete
  }
  inflateEnd(&stream);
  if (state != Z_STREAM_END) return std::nullopt;
  return result;
}

base::Bytes deflateWith(int window, const base::Bytes& bytes) {
  // Let zlib use less memory for short texts. Otherwise, it would spend most of the time clearing that memory.
  int bits = std::clamp(int(std::bit_width(bytes.size())), 9, kZlibWindow), memory = std::min(bits - 6, 8);
  z_stream stream{};
  // Only the sign of `window` matters here; the size comes from `bits`.
  deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, window < 0 ? -bits : bits, memory, Z_DEFAULT_STRATEGY);
  // With this much space, a single call with `Z_FINISH` can write the whole stream.
  base::Bytes result(deflateBound(&stream, bytes.size()));
  stream.next_in = const_cast<Bytef*>(bytes.data());
  stream.avail_in = uInt(bytes.size());
  stream.next_out = result.data();
  stream.avail_out = uInt(result.size());
  deflate(&stream, Z_FINISH);
  result.resize(stream.total_out);
  deflateEnd(&stream);
  return result;
}

}  // namespace

std::shared_ptr<const Zip> Zip::open(base::Bytes bytes) {
  auto zip = std::make_shared<ZipFile>();
  if (bytes.empty() || !zip->load(std::move(bytes))) return nullptr;
  return zip;
}

std::optional<base::Bytes> inflateZlib(const base::Bytes& bytes, std::size_t limit) {
  return inflateWith(kZlibWindow, bytes, limit);
}
base::Bytes deflateZlib(const base::Bytes& bytes) { return deflateWith(kZlibWindow, bytes); }
std::optional<base::Bytes> inflateRaw(const base::Bytes& bytes, std::size_t limit) {
  return inflateWith(kRawWindow, bytes, limit);
}
base::Bytes deflateRaw(const base::Bytes& bytes) { return deflateWith(kRawWindow, bytes); }

}  // namespace platform
