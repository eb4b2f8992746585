/*
 * Checks how a package writes its output, keeps a cache of results and cleans up both, using real
 * files. The tests of the fixture work in a temporary root with folders for content, package and
 * cache. Between calls to the package they shorten, age or add files, and then look at what is
 * left on disk or what the cache still returns. A second package on the same folders plays the
 * part of a later run.
 */
#include "pack/Package.h"

#include <gtest/gtest.h>

#include <fstream>

#include "FullDisk.h"

using namespace pack;

namespace {

struct PackageFolder : testing::Test {
  void TearDown() override { fs::remove_all(root); }

  // Searches all three folders. A test may take `files().at(0)` as its cached file only while
  // nothing else has been written.
  std::vector<fs::path> files() const {
    std::vector<fs::path> found;
    for (auto& entry : fs::recursive_directory_iterator(root))
      if (entry.is_regular_file()) found.push_back(entry.path());
    return found;
  }
  fs::path writeOtherFile(const fs::path& name) const {  // writes a file that isn't the packer's
    fs::create_directories((root / name).parent_path());
    // The temporary stream is closed at the end of this statement, so the text is in the file
    // before the caller goes on.
    std::ofstream(root / name) << "thesis";
    return root / name;
  }
  // Content that differs from `bytes` counts as a miss, too. Fetching also has an effect: it keeps
  // an old cache file from being removed.
  bool isCached(std::string_view key) const {
    base::Bytes result;
    return package.fetchCached(key, result) && result == bytes;
  }

  static fs::path emptied(const fs::path& folder) {  // a killed run may have left files there
    fs::remove_all(folder);
    return folder;
  }

  // Has to stay above `package`, since members are initialized in this order and the folder must
  // be emptied first. The process ID keeps simultaneous runs apart.
  const fs::path root = emptied(fs::temp_directory_path() / ("velbrook-package-" + std::to_string(getpid())));
  const base::Bytes bytes = base::asBytes("a finished picture");
  Package package{root / "content", root / "package", root / "cache"};
};

}  // namespace

TEST_F(PackageFolder, DamagedCacheFileIsReplaced) {
  package.storeCached("picture", bytes);
  EXPECT_TRUE(isCached("picture"));
  // Both sizes are computed before the loop: one byte too short, and empty. The second pass
  // shortens the same file again, so a miss has to leave it in place.
  for (const std::uintmax_t size : {fs::file_size(files().at(0)) - 1, std::uintmax_t(0)}) {
    fs::resize_file(files().at(0), size);
    EXPECT_FALSE(isCached("picture"));
  }
  package.storeCached("picture", bytes);
  EXPECT_TRUE(isCached("picture"));
}

TEST_F(PackageFolder, FullDiskCausesAnErrorAndLeavesNoPartialFile) {
  withFullDisk(10, [this] {
    EXPECT_THROW(package.write("picture.png", bytes), fs::filesystem_error);
    EXPECT_THROW(package.storeCached("picture", bytes), fs::filesystem_error);
  });
  // The marker is the one file that may remain. Part of a picture or of a cache entry would have
  // another name.
  for (const fs::path& file : files()) EXPECT_EQ(file.filename(), ".packed");
}

TEST_F(PackageFolder, UnusedCacheFilesAreRemovedAfterAMonth) {
  package.storeCached("old", bytes);
  package.storeCached("wanted again", bytes);
  for (const fs::path& file : files()) fs::last_write_time(file, fs::last_write_time(file) - std::chrono::days(31));
  package.write("picture.png", bytes);
  // This fetch counts as a use, so it has to come before the cleanup. The other file stays 31 days
  // old.
  EXPECT_TRUE(isCached("wanted again"));
  package.removeOutdatedFiles();
  EXPECT_TRUE(isCached("wanted again"));
  EXPECT_FALSE(isCached("old"));
}

TEST_F(PackageFolder, OnlyFilesOfEarlierRunsAreRemoved) {
  package.write("old.png", bytes);
  package.write("picture.png", bytes);
  const fs::path otherFile = writeOtherFile("package/thesis.txt"),
                 otherCacheFile = writeOtherFile("cache/letters/letter.txt");
  // Makes the file old enough for removal, so its age can't be the reason why it stays.
  fs::last_write_time(otherCacheFile, fs::last_write_time(otherCacheFile) - std::chrono::days(31));
  // Acts as the next run. It writes only one of the two pictures again, which makes the other
  // outdated.
  Package later{package.content, package.target, package.cache};
  later.write("picture.png", bytes);
  later.removeOutdatedFiles();
  EXPECT_FALSE(fs::exists(root / "package/old.png"));
  for (const fs::path& file : {root / "package/picture.png", otherFile, otherCacheFile})
    EXPECT_TRUE(fs::exists(file)) << file;
}

TEST_F(PackageFolder, FolderWithOtherFilesIsRefused) {
  // The target can be used if it is missing, empty or written by the packer. One file of somebody
  // else is enough to refuse it.
  EXPECT_TRUE(package.isTargetUsable());
  fs::create_directories(package.target);
  EXPECT_TRUE(package.isTargetUsable());
  const fs::path otherFile = writeOtherFile("package/thesis.txt");
  EXPECT_FALSE(package.isTargetUsable());
  fs::remove(otherFile);
  package.write("picture.png", bytes);  // as if the run had been killed after that
  EXPECT_TRUE(package.isTargetUsable());
}

TEST_F(PackageFolder, RunWithWarningsIsRepeated) {
  package.write("picture.png", bytes);
  package.storeCached("picture", bytes);
  EXPECT_FALSE(package.isUpToDate());
  package.markUpToDate();
  EXPECT_TRUE(package.isUpToDate());
  // A new file in the content makes the finished package outdated.
  writeOtherFile("content/units.tsv");
  EXPECT_FALSE(package.isUpToDate());
  package.printWarning("a license notice is missing");
  package.markUpToDate();
  // After a warning, the mark that worked above has no effect.
  EXPECT_FALSE(package.isUpToDate());
}

TEST(Cache, IsNextToThePackage) {
  const fs::path here = fs::current_path();
  EXPECT_EQ(cacheBeside("package"), here / "package.cache");
  EXPECT_EQ(cacheBeside("package/"), here / "package.cache");
  // The cache goes beside the folder, not into it: in `/work/game`, "." gives `/work/game.cache`,
  // while "package/" gives `/work/game/package.cache`.
  EXPECT_EQ(cacheBeside("."), here.string() + ".cache");
}
