/*
 * Turns relative names into full paths, and reads, writes and deletes whole files there. Reads go
 * through `path`, which prefers a copy under "installed" in the storage, and then through
 * `readWhole`. `write` and `remove` change only the storage, whichever `Place` they are given;
 * `write` gets there through `writableFolder` and `replace`. All of these depend on the global
 * `folders`, which has its defaults before `main` starts, until `setFolders` replaces them.
 */
#include "platform/files/Files.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <cstdlib>
#include <fstream>

#include "base/Log.h"
#include "platform/data/Text.h"

namespace platform {
namespace {

namespace fs = std::filesystem;

fs::path userFolder() {
  // Ignore a relative path in this variable: each working directory would have its own saves.
  if (const char* data = std::getenv("XDG_DATA_HOME"); data && fs::path(data).is_absolute())
    return fs::path(data) / "velbrook";
  // An empty HOME is skipped, since it would give a path relative to the working directory.
  if (const char* home = std::getenv("HOME"); home && *home) return fs::path(home) / ".local/share/velbrook";
  return fs::temp_directory_path() / "velbrook";
}

fs::path ownProgram() {
  std::error_code error;
  // If the link can't be read, the path is empty, and `findPackage` falls back to "package" in the
  // working directory.
  return fs::read_symlink("/proc/self/exe", error);
}

struct Folders {
  fs::path installation = Files::findPackage(ownProgram()), storage = userFolder();
  // The folder with the game's new versions of installed files.
  fs::path updatedFiles() const { return storage / "installed"; }
  const fs::path& root(Files::Place place) const { return place == Files::Place::Storage ? storage : installation; }
} folders;

std::optional<base::Bytes> readWhole(const fs::path& path) {
  std::ifstream in(path, std::ios::binary | std::ios::ate);
  std::error_code error;
  if (!in || !fs::is_regular_file(path, error)) return std::nullopt;
  base::Bytes bytes(std::size_t(in.tellg()));
  in.seekg(0);
  in.read(reinterpret_cast<char*>(bytes.data()), std::streamsize(bytes.size()));
  // A file that has shrunk since its size was taken gives nothing, not a partly filled buffer. An
  // empty file gives empty bytes.
  if (!in) return std::nullopt;
  return bytes;
}

}  // namespace

void Files::setFolders(fs::path installation, fs::path storage) {
  folders.installation = fs::absolute(installation);
  folders.storage = fs::absolute(storage);
}

fs::path Files::findPackage(const fs::path& program) {
  std::error_code error;
  // For "/opt/velbrook/bin/game", this tries "/opt/velbrook/bin", "/opt/velbrook" and "/opt", and
  // stops before "/".
  for (fs::path folder = program.parent_path(); folder.has_relative_path(); folder = folder.parent_path())
    if (fs::exists(folder / "package/config", error)) return folder / "package";
  return "package";
}

bool Files::lockStorage() {
  auto folder = writableFolder(Place::Storage, "");
  // The descriptor stays open, since closing it would release the lock. O_CLOEXEC keeps programs
  // that the game starts from holding the lock after it ends.
  int file = folder ? ::open((*folder / "lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600) : -1;
  // Only a lock held elsewhere returns false. If the file can't be opened or locked for another
  // reason, the game runs without a lock.
  return file < 0 || ::flock(file, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK;
}

void Files::removeOutdatedFiles(std::string_view version) {
  constexpr const char* kVersionFile = ".version";
  // `read` would fall back to a file of this name in the installation.
  auto lastVersion = readWhole(folders.updatedFiles() / kVersionFile);
  if (lastVersion && base::asText(*lastVersion) == version) return;
  std::error_code error;
  fs::remove_all(folders.updatedFiles(), error);
  // Comes last, since the marker is in the deleted folder. If the program is killed before this,
  // the next start finds no marker and deletes again.
  write(Place::Installation, kVersionFile, base::asBytes(version));
}

std::optional<fs::path> Files::join(const fs::path& root, std::string_view relative) {
  fs::path path = fs::path(relative).lexically_normal();
  // "a/../b" has become "b" and passes, but "a/../../b" has become "../b" and is refused. An
  // absolute path would replace `root` in the `/` below, and a NUL would cut the name short in
  // system calls.
  if (path.is_absolute() || (!path.empty() && *path.begin() == "..") || relative.find('\0') != relative.npos)
    return std::nullopt;
  return root / path;
}

std::optional<fs::path> Files::path(Place place, std::string_view relative) {
  if (place == Place::Installation) {
    auto updatedFile = join(folders.updatedFiles(), relative);
    std::error_code error;
    if (updatedFile && fs::is_regular_file(*updatedFile, error)) return updatedFile;
  }
  return join(folders.root(place), relative);
}

bool Files::exists(Place place, std::string_view relative) {
  auto file = path(place, relative);
  std::error_code error;
  return file && fs::exists(*file, error);
}

std::optional<base::Bytes> Files::read(Place place, std::string_view relative) {
  auto file = path(place, relative);
  return file ? readWhole(*file) : std::nullopt;
}

std::optional<fs::path> Files::writableFolder(Place place, std::string_view relative) {
  auto folder = join(place == Place::Storage ? folders.storage : folders.updatedFiles(), relative);
  std::error_code error;
  if (folder) fs::create_directories(*folder, error);
  return error ? std::nullopt : folder;
}

bool Files::write(Place place, std::string_view relative, const base::Bytes& bytes) {
  fs::path name(relative);
  auto folder = writableFolder(place, name.parent_path().string());
  if (folder && !name.filename().empty()) return replace(*folder / name.filename(), bytes);
  base::log("cannot write {}", relative);
  return false;
}

bool Files::remove(Place place, std::string_view relative) {
  // For an installed file, this deletes only its new version, so `path` finds the installed one
  // again.
  auto file = join(place == Place::Storage ? folders.storage : folders.updatedFiles(), relative);
  std::error_code error;
  return file && fs::remove(*file, error);
}

std::string Files::safeName(std::string_view text) {
  constexpr std::size_t kMaxLength = 240;  // of 255, so that endings such as ".json.damaged" fit as well
  std::string name;
  for (unsigned char c : text) {
    if ((c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '-' || c == '_')
      name += char(c);
    else
      name += fmt::format("%{:02X}", c);
  }
  if (name.size() > kMaxLength) return "%md5-" + md5(text);  // "%m" occurs in no other name
  return name.empty() ? "%" : name;
}

bool Files::replace(const fs::path& file, const base::Bytes& bytes) {
  fs::path temporary = file;
  temporary += ".new";
  int out = ::open(temporary.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
  std::size_t done = 0;
  while (out >= 0 && done < bytes.size()) {
    // The system may accept only part of the bytes, so the loop continues after those already
    // written.
    ssize_t count = ::write(out, bytes.data() + done, bytes.size() - done);
    if (count <= 0) break;
    done += std::size_t(count);
  }
  // The sync must precede the rename. Otherwise, a power failure could leave the new name with
  // incomplete content.
  bool isWritten = out >= 0 && done == bytes.size() && ::fdatasync(out) == 0;
  // `close` stands first in the condition, so that it also runs after a failed write.
  if (out >= 0) isWritten = ::close(out) == 0 && isWritten;
  isWritten = isWritten && ::rename(temporary.c_str(), file.c_str()) == 0;
  if (!isWritten) {
    ::unlink(temporary.c_str());
    base::log("cannot write {}", file.filename().string());
  }
  return isWritten;
}

}  // namespace platform
