#include "engine/loading/Pack.h"

#include "base/Log.h"
#include "engine/core/StringUtil.h"
#include "platform/data/Archive.h"
#include "platform/data/Text.h"
#include "platform/files/Request.h"

namespace loading {
namespace {

namespace fs = std::filesystem;
using platform::Files;
namespace StringUtil = core::StringUtil;

// The server's marker, or an empty text, which equals nothing.
void fetchMarker(const base::Life& life, const Pack& pack, std::function<void(std::string)> done) {
  auto answered = [done](const platform::Answer& answer) {
    done(answer.good ? StringUtil::trim(platform::decodeText(answer.body)) : "");
  };
  try {
    platform::Request::start(life, pack.archive + ".md5", answered);
  } catch (const std::exception& error) {
    base::log("pack marker: {}", error.what());
    answered({});
  }
}

// Every top entry of the new folder takes the place of the old one of that name.
bool putInPlace(const fs::path& fresh, const fs::path& target) {
  std::error_code error;
  for (auto& entry : fs::directory_iterator(fresh, error)) {
    fs::path goal = target / entry.path().filename(), old = goal;
    old += ".old";
    fs::remove_all(old, error);
    bool existed = fs::exists(goal, error);
    if (existed) fs::rename(goal, old, error);
    if (error) return false;
    fs::rename(entry.path(), goal, error);
    if (error) {
      if (existed) fs::rename(old, goal, error);
      return false;
    }
    fs::remove_all(old, error);
  }
  return !error;
}

bool unpack(const Pack& pack, base::Bytes archive) {
  auto target = Files::writableFolder(pack.place, pack.folder);
  auto zip = platform::Zip::open(std::move(archive));
  std::string reason = "no archive";
  if (!target) return false;
  fs::path fresh = *target / ".new";
  std::error_code error;
  fs::remove_all(fresh, error);
  bool good = zip && zip->unpack(fresh, &reason) && putInPlace(fresh, *target);
  if (!good) base::log("pack for {}: {}", pack.folder, reason);
  fs::remove_all(fresh, error);
  return good;
}

}  // namespace

void checkPack(const base::Life& life, const Pack& pack, std::function<void(PackState)> done) {
  if (pack.archive.empty()) return done(pack.installed() ? PackState::Current : PackState::Unknown);
  fetchMarker(life, pack, [pack, done](const std::string& marker) {
    auto installed = Files::read(pack.place, pack.marker);
    if (marker.empty())
      done(PackState::Unknown);
    else
      done(installed && StringUtil::trim(platform::decodeText(*installed)) == marker ? PackState::Current
                                                                                     : PackState::Stale);
  });
}

void installPack(const base::Life& life, const Pack& pack, std::function<void(bool)> done,
                 std::function<void(std::size_t, std::size_t)> progress) {
  // The marker comes first: a pack that changes in between is then fetched again, never taken for current.
  fetchMarker(life, pack, [=](const std::string& marker) {
    if (marker.empty()) return done(false);
    platform::Request::start(life, pack.archive,
                             [=](const platform::Answer& answer) {
                               auto good = std::make_shared<bool>(answer.good);
                               platform::inBackground(
                                   life,
                                   [=] {
                                     *good = *good && unpack(pack, answer.body) &&
                                             Files::write(pack.place, pack.marker, base::asBytes(marker));
                                   },
                                   [=] { done(*good); });
                             },
                             {.progress = progress});
  });
}

}  // namespace loading
