// `main` of all test programs. Log output is kept in memory, and its end is printed only if a test fails or crashes.
#include <gtest/gtest.h>
#include <signal.h>
#include <unistd.h>

#include <iostream>

#include "base/Log.h"

namespace {

// A static buffer, since the heap may be damaged after a crash.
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
  say("Last lines of the log:\n");
  if (written > kKept) say({lastLines + next, kKept - next});
  say({lastLines, next});
}

void crash(int signal) {
  tellLastLines();
  ::signal(signal, SIG_DFL);  // the fault repeats after this handler, and then ends the process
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
    if (now.sa_handler == SIG_DFL) ::signal(signal, crash);  // sanitizers keep their handlers, which end with SIGABRT
  }
  return RUN_ALL_TESTS();
}
