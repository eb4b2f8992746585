#include "pack/Package.h"

#include <cstdio>
#include <fstream>
#include <sstream>

#include "platform/data/Text.h"

namespace pack {
namespace {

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
}

}  // namespace

std::string readText(const fs::path& file) {
  std::ifstream in(file, std::ios::binary);
  std::ostringstream text;
  text << in.rdbuf();
  return text.str();
}

Package::Package(fs::path content, fs::path target, fs::path cache)
    : content(std::move(content)), target(std::move(target)), cache(std::move(cache)) {}

void Package::write(const std::string& path, const base::Bytes& bytes) {
  {
    std::lock_guard lock(mutex_);
    written_.insert(path);
  }
  fs::path file = target / path;
  std::error_code error;
  if (fs::file_size(file, error) == bytes.size() && !error && readBytes(file) == bytes) return;
  writeBytes(file, bytes);
}

void Package::write(const std::string& path, std::string_view text) { write(path, base::asBytes(text)); }

void Package::fault(const fs::path& source, int line, const std::string& message) {
  std::string text = source.string() + (line ? ":" + std::to_string(line) : "") + ": " + message;
  std::lock_guard lock(mutex_);
  if (!faults_.insert(text).second) return;  // several steps may read the same source
  std::fprintf(stderr, "%s\n", text.c_str());
}

int Package::faults() const {
  std::lock_guard lock(mutex_);
  return int(faults_.size());
}

void Package::note(const std::string& message) {
  std::lock_guard lock(mutex_);
  std::fprintf(stderr, "%s\n", message.c_str());
}

fs::path Package::cached(std::string_view key) const {
  std::string name = platform::md5(key);
  return cache / name.substr(0, 2) / name;
}

bool Package::fetch(std::string_view key, base::Bytes& result) const {
  fs::path file = cached(key);
  if (!fs::exists(file)) return false;
  result = readBytes(file);
  return true;
}

void Package::keep(std::string_view key, const base::Bytes& result) const {
  fs::path file = cached(key), fresh = file;
  fresh += ".new" + std::to_string(reinterpret_cast<std::uintptr_t>(&result));
  writeBytes(fresh, result);
  fs::rename(fresh, file);
}

void Package::sweep() {
  for (auto& entry : fs::recursive_directory_iterator(target))
    if (entry.is_regular_file() && !written_.count(entry.path().lexically_relative(target).generic_string()))
      fs::remove(entry.path());
}

}  // namespace pack
