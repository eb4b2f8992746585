#include "engine/loading/Pack.h"

#include <fcntl.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <stdexcept>

#include "base/Log.h"
#include "engine/core/StringUtil.h"
#include "engine/loading/FileLoader.h"
#include "platform/data/Archive.h"
#include "platform/data/Text.h"
#include "platform/files/Background.h"
#include "platform/files/Request.h"

namespace loading {
namespace {

namespace fs = std::filesystem;
using platform::Files;
namespace StringUtil = core::StringUtil;

// Passes the server's marker to `done`, or "" if it can't be read. An answer that begins with '<' is a web page, such
// as the login page of a hotel's network, and not a marker.
void fetchMarker(const base::Life& life, const Pack& pack, std::function<void(std::string)> done) {
  auto handleResponse = [done](const platform::Response& response) {
    std::string marker = response.good ? StringUtil::trim(platform::decodeText(response.body)) : "";
    done(marker.starts_with('<') ? "" : marker);
  };
  try {
    if (!platform::isSecure(pack.archive)) throw std::invalid_argument("the server's address must begin with https");
    platform::Request::start(life, pack.archive + ".md5", handleResponse, {.idleTimeout = kServerTimeoutMs});
  } catch (const std::exception& error) {
    base::log("cannot check the pack for {}: {}", pack.marker, error.what());
    handleResponse({});
  }
}

// Puts the file or folder `unpacked` in the place of `destination`, atomically if the file system supports it.
bool swapEntries(const fs::path& unpacked, const fs::path& destination) {
  if (renameat2(AT_FDCWD, unpacked.c_str(), AT_FDCWD, destination.c_str(), RENAME_EXCHANGE) == 0) return true;
  if (errno != EINVAL) return false;
  fs::path old = unpacked;
  old += ".old";
  std::error_code error, back;
  fs::rename(destination, old, error);
  if (error) return false;
  fs::rename(unpacked, destination, error);
  if (error) fs::rename(old, destination, back);
  return !error;
}

// Moves all entries of the folder `unpacked` to `target`. An entry with the same name is replaced.
bool replaceFiles(const fs::path& unpacked, const fs::path& target) {
  std::error_code error;
  std::vector<fs::path> entries;
  for (auto& entry : fs::directory_iterator(unpacked, error)) entries.push_back(entry.path());
  for (const fs::path& entry : entries) {
    fs::path destination = target / entry.filename();
    if (fs::exists(destination, error)) {
      if (!swapEntries(entry, destination)) return false;
    } else {
      fs::rename(entry, destination, error);
    }
    if (error) return false;
  }
  return !error;
}

bool hasOnlyPathsIn(const platform::Zip& zip, const std::string& start) {
  return std::all_of(zip.entries().begin(), zip.entries().end(), [&](const platform::Zip::Entry& entry) {
    return fs::path(entry.name).lexically_normal().string().starts_with(start);
  });
}

// Flushes the unpacked files to the disk. Otherwise a power failure could leave empty files with a valid marker.
bool flushToDisk(const fs::path& folder) {
  int file = ::open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
  if (file < 0) return false;
  bool good = ::syncfs(file) == 0;
  ::close(file);
  return good;
}

bool unpack(const Pack& pack, base::Bytes archive) {
  auto refuse = [&](const std::string& reason) {
    base::log("cannot install the pack for {}: {}", pack.marker, reason);
    return false;
  };
  auto target = Files::writableFolder(Pack::kPlace, pack.folder);
  if (!target) return refuse("cannot create the folder");
  auto zip = platform::Zip::open(std::move(archive));
  if (!zip) return refuse("not a ZIP archive");
  if (!hasOnlyPathsIn(*zip, pack.requiredPrefix)) return refuse("it contains files outside " + pack.requiredPrefix);
  std::string reason = "cannot replace the old files";
  fs::path unpacked = *target / ".new";
  std::error_code error;
  fs::remove_all(unpacked, error);
  bool good = zip->unpack(unpacked, &reason) && flushToDisk(unpacked) && replaceFiles(unpacked, *target);
  fs::remove_all(unpacked, error);
  return good || refuse(reason);
}

}  // namespace

void checkPack(const base::Life& life, const Pack& pack, std::function<void(PackState)> done) {
  if (pack.archive.empty()) return done(pack.isInstalled() ? PackState::Current : PackState::Unknown);
  fetchMarker(life, pack, [pack, done](const std::string& marker) {
    auto installed = Files::read(Pack::kPlace, pack.marker);
    if (marker.empty())
      done(PackState::Unknown);
    else
      done(
          installed && StringUtil::trim(platform::decodeText(*installed)) == marker ? PackState::Current
                                                                                    : PackState::Stale);
  });
}

void installPack(
    const base::Life& life, const Pack& pack, std::function<void(bool)> done,
    std::function<void(std::size_t, std::size_t)> progress) {
  // Fetch the marker before the archive. If the pack changes in between, the next check finds that it is outdated.
  fetchMarker(life, pack, [=](const std::string& marker) {
    if (marker.empty()) return done(false);
    platform::Request::start(
        life, pack.archive,
        [=](const platform::Response& response) {
          if (!response.good) base::log("cannot download the pack for {}: {}", pack.folder, response.error);
          auto good = std::make_shared<bool>(response.good);
          platform::inBackground(
              life,
              [=] {
                *good = *good && unpack(pack, response.body) &&
                        Files::write(Pack::kPlace, pack.marker, base::asBytes(marker));
              },
              [=] { done(*good); });
        },
        {.idleTimeout = kServerTimeoutMs, .progress = progress});
  });
}

}  // namespace loading
