#include "pack/Package.h"

#include <gtest/gtest.h>
#include <sys/resource.h>

#include <csignal>
#include <fstream>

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
  fs::path put(const fs::path& name) const {  // writes a file that isn't the packer's
    fs::create_directories((root / name).parent_path());
    std::ofstream(root / name) << "thesis";
    return root / name;
  }
  bool isKept(std::string_view key) const {
    base::Bytes result;
    return package.fetch(key, result) && result == piece;
  }

  static fs::path fresh(const fs::path& folder) {  // a killed run may have left files there
    fs::remove_all(folder);
    return folder;
  }

  const fs::path root = fresh(fs::temp_directory_path() / ("velbrook-package-" + std::to_string(getpid())));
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
  for (const fs::path& file : files()) EXPECT_EQ(file.filename(), ".packed");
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

TEST_F(Folder, OnlyFilesThatAnEarlierRunHasWrittenGo) {
  package.write("old.png", piece);
  package.write("picture.png", piece);
  const fs::path thesis = put("package/thesis.txt"), letter = put("cache/letters/letter.txt");
  fs::last_write_time(letter, fs::last_write_time(letter) - std::chrono::days(31));
  Package later{package.content, package.target, package.cache};
  later.write("picture.png", piece);
  later.sweep();
  EXPECT_FALSE(fs::exists(root / "package/old.png"));
  for (const fs::path& file : {root / "package/picture.png", thesis, letter}) EXPECT_TRUE(fs::exists(file)) << file;
}

TEST_F(Folder, NoFolderIsFilledThatHoldsSomethingElse) {
  EXPECT_TRUE(package.mayFill());
  fs::create_directories(package.target);
  EXPECT_TRUE(package.mayFill());
  const fs::path thesis = put("package/thesis.txt");
  EXPECT_FALSE(package.mayFill());
  fs::remove(thesis);
  package.write("picture.png", piece);  // as if the run had been killed after that
  EXPECT_TRUE(package.mayFill());
}

TEST(Cache, LiesBesideThePackage) {
  const fs::path here = fs::current_path();
  EXPECT_EQ(cacheBeside("package"), here / "package.cache");
  EXPECT_EQ(cacheBeside("package/"), here / "package.cache");
  EXPECT_EQ(cacheBeside("."), here.string() + ".cache");
}
