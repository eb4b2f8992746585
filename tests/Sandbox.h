#pragma once
// Fixture with an empty package and storage folder, and a clock that only moves when the test steps it.
#include <gtest/gtest.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <stdexcept>

#include "platform/files/Files.h"
#include "platform/files/Request.h"
#include "platform/files/Store.h"
#include "platform/time/Clock.h"
#include "platform/time/Timers.h"

struct Sandbox : testing::Test {
  void SetUp() override {
    auto* test = testing::UnitTest::GetInstance()->current_test_info();
    std::string name = std::string(test->test_suite_name()) + "-" + test->name();
    std::ranges::replace(name, '/', '-');  // parameterized tests have slashes in their names
    folder = std::filesystem::temp_directory_path() / ("velbrook-" + std::to_string(getpid()) + "-" + name);
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder / "package");
    platform::Files::setFolders(folder / "package", folder / "storage");
    platform::Clock::stepByHand();
  }
  // Ends everything that could reach into the next test, as the program does at its end.
  void TearDown() override {
    platform::Request::forgetAll();  // first, since this may set timers
    platform::Timers::forgetAll();
    platform::Store::closeAll();
    std::filesystem::remove_all(folder);
  }

  // Writes a file into the package. Fails if `install` has linked it, since this would change the compiled content.
  void put(const std::string& name, std::string_view content) {
    namespace fs = std::filesystem;
    const fs::path file = fs::canonical(folder) / "package" / name;
    if (fs::weakly_canonical(file) != file) throw std::logic_error("the package has only a link to " + name);
    fs::create_directories(file.parent_path());
    std::ofstream(file, std::ios::binary) << content;
  }

  // Links the compiled content into the test's package, except for the file or folder `without`, a path within the
  // package. The test may write its own version of that.
  void install(const std::string& without = "") {
    namespace fs = std::filesystem;
    fs::path from = fs::absolute(VELBROOK_ROOT "/package"), to = folder / "package", rest = without;
    for (auto part = rest.begin(); part != rest.end(); ++part) {
      for (auto& entry : fs::directory_iterator(from))
        if (entry.path().filename() != *part) fs::create_symlink(entry.path(), to / entry.path().filename());
      from /= *part;
      to /= *part;
      if (std::next(part) != rest.end()) fs::create_directory(to);
    }
    if (rest.empty())
      for (auto& entry : fs::directory_iterator(from)) fs::create_symlink(entry.path(), to / entry.path().filename());
  }

  std::filesystem::path folder;
};
