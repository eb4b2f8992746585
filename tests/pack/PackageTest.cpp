#include "pack/Package.h"

#include <gtest/gtest.h>
#include <sys/resource.h>

#include <csignal>

using namespace pack;

namespace {

struct Folder : testing::Test {
  void TearDown() override { fs::remove_all(root); }

  std::vector<fs::path> files() const {
    std::vector<fs::path> found;
    for (auto& entry : fs::recursive_directory_iterator(root))
      if (entry.is_regular_file()) found.push_back(entry.path());
    return found;
  }
  bool isKept(std::string_view key) const {
    base::Bytes result;
    return package.fetch(key, result) && result == piece;
  }

  const fs::path root = fs::temp_directory_path() / ("velbrook-package-" + std::to_string(getpid()));
  const base::Bytes piece = base::asBytes("a finished picture");
  Package package{root / "content", root / "package", root / "cache"};
};

}  // namespace

TEST_F(Folder, APieceThatAPowerCutHasSpoiltIsMadeAnew) {
  package.keep("picture", piece);
  EXPECT_TRUE(isKept("picture"));
  for (const std::uintmax_t size : {fs::file_size(files().at(0)) - 1, std::uintmax_t(0)}) {
    fs::resize_file(files().at(0), size);
    EXPECT_FALSE(isKept("picture"));
  }
  package.keep("picture", piece);
  EXPECT_TRUE(isKept("picture"));
}

TEST_F(Folder, AFullDiskIsToldAndKeepsNoTorso) {
  rlimit size, full;
  getrlimit(RLIMIT_FSIZE, &size);
  full = {10, size.rlim_max};
  std::signal(SIGXFSZ, SIG_IGN);
  setrlimit(RLIMIT_FSIZE, &full);
  EXPECT_THROW(package.write("picture.png", piece), fs::filesystem_error);
  EXPECT_THROW(package.keep("picture", piece), fs::filesystem_error);
  setrlimit(RLIMIT_FSIZE, &size);
  EXPECT_EQ(files().size(), 0u);
}

TEST_F(Folder, PiecesGoThatNobodyHasWantedForAMonth) {
  package.keep("old", piece);
  package.keep("wanted again", piece);
  for (const fs::path& file : files()) fs::last_write_time(file, fs::last_write_time(file) - std::chrono::days(31));
  package.write("picture.png", piece);
  EXPECT_TRUE(isKept("wanted again"));
  package.sweep();
  EXPECT_TRUE(isKept("wanted again"));
  EXPECT_FALSE(isKept("old"));
}
