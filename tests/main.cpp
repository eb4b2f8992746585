// Runs the tests of a program. Their log is silent; when one fails, its last lines tell what went before.
#include <gtest/gtest.h>

#include <iostream>

#include "base/Log.h"

namespace {

struct LastLines : testing::EmptyTestEventListener {
  void OnTestStart(const testing::TestInfo& test) override {
    base::log("{}.{} begins", test.test_suite_name(), test.name());
  }
  void OnTestEnd(const testing::TestInfo& test) override {
    if (!test.result()->Failed()) return;
    constexpr std::size_t kShown = 20;
    auto lines = base::recentLog();
    if (lines.size() > kShown) lines.erase(lines.begin(), lines.end() - kShown);
    std::cout << "The log's last lines:\n";
    for (const std::string& line : lines) std::cout << "  " << line << '\n';
  }
};

}  // namespace

int main(int count, char** arguments) {
  testing::InitGoogleTest(&count, arguments);
  testing::UnitTest::GetInstance()->listeners().Append(new LastLines);
  std::clog.rdbuf(nullptr);
  return RUN_ALL_TESTS();
}
