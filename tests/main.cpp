// Runs the tests of a program. Their log is silent; when one fails or crashes, its last lines tell what went before.
#include <gtest/gtest.h>
#include <signal.h>
#include <unistd.h>

#include <iostream>

#include "base/Log.h"

namespace {

// Memory of its own, since a crash may have spoilt all other.
constexpr std::size_t kKept = 3000;
char lastLines[kKept];
std::size_t written = 0;

struct Keeper : std::streambuf {
  std::streamsize xsputn(const char* text, std::streamsize size) override {
    for (std::streamsize i = 0; i < size; ++i) lastLines[written++ % kKept] = text[i];
    return size;
  }
};

void say(std::string_view text) {
  while (!text.empty()) {
    const ssize_t said = write(STDOUT_FILENO, text.data(), text.size());
    if (said <= 0) return;
    text.remove_prefix(std::size_t(said));
  }
}

void tellLastLines() {
  const std::size_t next = written % kKept;
  say("The log's last lines:\n");
  if (written > kKept) say({lastLines + next, kKept - next});
  say({lastLines, next});
}

void crash(int signal) {
  tellLastLines();
  ::signal(signal, SIG_DFL);  // and it happens again
}

struct Watch : testing::EmptyTestEventListener {
  void OnTestStart(const testing::TestInfo& test) override {
    base::log("{}.{} begins", test.test_suite_name(), test.name());
  }
  void OnTestEnd(const testing::TestInfo& test) override {
    if (test.result()->Failed()) tellLastLines();
  }
};

}  // namespace

int main(int count, char** arguments) {
  testing::InitGoogleTest(&count, arguments);
  testing::UnitTest::GetInstance()->listeners().Append(new Watch);
  std::clog.rdbuf(new Keeper);
  for (int signal : {SIGABRT, SIGBUS, SIGFPE, SIGILL, SIGSEGV}) {
    struct sigaction now{};
    sigaction(signal, nullptr, &now);
    if (now.sa_handler == SIG_DFL) ::signal(signal, crash);  // else it is the sanitizers', which abort in the end
  }
  return RUN_ALL_TESTS();
}
