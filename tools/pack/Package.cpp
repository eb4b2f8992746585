#include "pack/Package.h"

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <cstdio>
#include <fstream>
#include <sstream>

#include "platform/data/Text.h"

namespace pack {
namespace {

constexpr std::size_t kDigestLength = 32;  // hex digits of an MD5
// The list of all files that the packer has written to the package, one per line. It is stored in the package itself,
// so that it can't be applied to another folder by mistake.
constexpr const char* kListName = ".packed";
constexpr const char* kStampName = "stamp";

base::Bytes readBytes(const fs::path& file) {
  std::ifstream in(file, std::ios::binary | std::ios::ate);
  base::Bytes bytes(in ? std::size_t(in.tellg()) : 0);
  in.seekg(0);
  in.read(reinterpret_cast<char*>(bytes.data()), std::streamsize(bytes.size()));
  return bytes;
}

void writeBytes(const fs::path& file, const base::Bytes& bytes) {
  fs::create_directories(file.parent_path());
  std::ofstream out(file, std::ios::binary);
  out.write(reinterpret_cast<const char*>(bytes.data()), std::streamsize(bytes.size()));
  out.close();
  if (out) return;
  const std::error_code reason(errno, std::generic_category());
  std::error_code ignored;
  fs::remove(file, ignored);
  throw fs::filesystem_error("cannot write", file, reason);
}

// Recognizes a cached result by its name, which begins with an MD5. The first two digits of it are also the name of the
// folder.
bool isCacheFile(const fs::path& file) {
  const std::string name = file.filename().string(), folder = file.parent_path().filename().string();
  return name.size() >= kDigestLength && name.substr(0, 2) == folder &&
         name.find_first_not_of("0123456789abcdef") >= kDigestLength;
}

}  // namespace

fs::path cacheBeside(const fs::path& package) {
  fs::path folder = fs::absolute(package).lexically_normal();
  if (!folder.has_filename()) folder = folder.parent_path();
  return folder += ".cache";
}

std::string readText(const fs::path& file) {
  std::ifstream in(file, std::ios::binary);
  std::ostringstream text;
  text << in.rdbuf();
  return text.str();
}

Package::Package(fs::path content, fs::path target, fs::path cache)
    : content(std::move(content)), target(std::move(target)), cache(std::move(cache)) {
  std::ifstream list(this->target / kListName);
  for (std::string path; std::getline(list, path);) listedFiles_.insert(path);
}

bool Package::isTargetUsable() const {
  // Every package has this folder. It identifies a package that was copied without the hidden file `kListName`.
  constexpr const char* kKnownFolder = "assets/gemui_vexel";
  if (!fs::exists(target)) return true;
  return fs::is_directory(target) &&
         (fs::is_empty(target) || fs::exists(target / kListName) || fs::exists(target / kKnownFolder));
}

void Package::write(const std::string& path, const base::Bytes& bytes) {
  {
    std::lock_guard lock(mutex_);
    writtenFiles_.insert(path);
    // Add the file to the list before writing it, since this run may be interrupted.
    if (listedFiles_.insert(path).second) {
      fs::create_directories(target);
      std::ofstream(target / kListName, std::ios::app) << path << "\n";
    }
  }
  fs::path file = target / path;
  std::error_code error;
  if (fs::file_size(file, error) == bytes.size() && !error && readBytes(file) == bytes) return;
  writeBytes(file, bytes);
}

void Package::write(const std::string& path, std::string_view text) { write(path, base::asBytes(text)); }

void Package::reportError(const fs::path& source, int line, const std::string& message) {
  std::string text = source.string() + (line ? ":" + std::to_string(line) : "") + ": " + message;
  std::lock_guard lock(mutex_);
  if (!errors_.insert(text).second) return;  // already reported, for example by another step
  std::fprintf(stderr, "%s\n", text.c_str());
}

int Package::errors() const {
  std::lock_guard lock(mutex_);
  return int(errors_.size());
}

void Package::printNote(const std::string& message) {
  std::lock_guard lock(mutex_);
  std::fprintf(stderr, "%s\n", message.c_str());
}

void Package::printWarning(const std::string& message) {
  printNote(message);
  std::lock_guard lock(mutex_);
  hasWarnings_ = true;
}

// Returns a hash of the names, sizes and modification times of all files in content and package, and of the packer.
std::string Package::stamp() const {
  std::vector<std::string> lines;
  auto add = [&](const fs::path& file) {
    const auto time = fs::last_write_time(file).time_since_epoch().count();
    lines.push_back(file.string() + " " + std::to_string(fs::file_size(file)) + " " + std::to_string(time));
  };
  add("/proc/self/exe");
  for (const fs::path& folder : {content, target})
    if (fs::is_directory(folder))
      for (auto& entry : fs::recursive_directory_iterator(folder))
        if (entry.is_regular_file()) add(entry.path());
  std::ranges::sort(lines);
  std::string all;
  for (const std::string& line : lines) all += line + "\n";
  return platform::md5(all);
}

bool Package::isUpToDate() const { return readText(cache / kStampName) == stamp(); }

void Package::markUpToDate() {
  if (!hasWarnings_) std::ofstream(cache / kStampName) << stamp();
}

fs::path Package::cacheFileOf(std::string_view key) const {
  std::string name = platform::md5(key);
  return cache / name.substr(0, 2) / name;
}

// Cached files end with the MD5 of their content. It reveals files that a power failure has truncated.
bool Package::fetchCached(std::string_view key, base::Bytes& result) const {
  const fs::path file = cacheFileOf(key);
  if (!fs::exists(file)) return false;
  base::Bytes stored = readBytes(file);
  const std::string_view all = base::asText(stored);
  const std::size_t size = all.size() - std::min(all.size(), kDigestLength);
  if (platform::md5(all.substr(0, size)) != all.substr(size)) return false;
  stored.resize(size);
  result = std::move(stored);
  fs::last_write_time(file, fs::file_time_type::clock::now());
  return true;
}

void Package::storeCached(std::string_view key, const base::Bytes& result) const {
  const fs::path file = cacheFileOf(key);
  fs::path temporary = file;
  temporary += ".new" + std::to_string(reinterpret_cast<std::uintptr_t>(&result));
  base::Bytes stored = result;
  const std::string digest = platform::md5(base::asText(result));
  stored.insert(stored.end(), digest.begin(), digest.end());
  writeBytes(temporary, stored);
  fs::rename(temporary, file);
}

void Package::removeOutdatedFiles() {
  for (auto& entry : fs::recursive_directory_iterator(target)) {
    const std::string path = entry.path().lexically_relative(target).generic_string();
    if (entry.is_regular_file() && listedFiles_.count(path) && !writtenFiles_.count(path)) fs::remove(entry.path());
  }
  listedFiles_ = writtenFiles_;
  std::string list;
  for (const std::string& path : listedFiles_) list += path + "\n";
  writeBytes(target / kListName, base::asBytes(list));

  constexpr std::chrono::days kUnused{30};
  const auto oldest = fs::file_time_type::clock::now() - kUnused;
  for (auto& entry : fs::recursive_directory_iterator(cache))
    if (entry.is_regular_file() && isCacheFile(entry.path()) && entry.last_write_time() < oldest)
      fs::remove(entry.path());
}

}  // namespace pack
