// `main` of all test programs. Log output is kept in memory, and its end is printed only if a test fails or crashes.
#include <gtest/gtest.h>
#include <signal.h>
#include <unistd.h>

#include <iostream>

#include "base/Log.h"

namespace {

// A static buffer, since the heap may be damaged after a crash.
constexpr std::size_t kBufferSize = 3000;
char lastLines[kBufferSize];
std::size_t written = 0;

struct LogBuffer : std::streambuf {
  std::streamsize xsputn(const char* text, std::streamsize size) override {
    for (std::streamsize i = 0; i < size; ++i) lastLines[written++ % kBufferSize] = text[i];
    return size;
  }
};

void print(std::string_view text) {
  while (!text.empty()) {
    const ssize_t printed = write(STDOUT_FILENO, text.data(), text.size());
    if (printed <= 0) return;
    text.remove_prefix(std::size_t(printed));
  }
}

void printLastLines() {
  const std::size_t next = written % kBufferSize;
  print("Last lines of the log:\n");
  if (written > kBufferSize) print({lastLines + next, kBufferSize - next});
  print({lastLines, next});
}

constexpr unsigned kLongestTest = 600;  // in s; afterwards, `SIGALRM` ends the program

void handleCrash(int signal) {
  if (signal == SIGALRM) print("The test hangs, or takes longer than ten minutes.\n");
  printLastLines();
  ::signal(signal, SIG_DFL);
  raise(signal);  // ends the process after this handler
}

struct TestObserver : testing::EmptyTestEventListener {
  void OnTestStart(const testing::TestInfo& test) override {
    base::log("{}.{} begins", test.test_suite_name(), test.name());
    alarm(kLongestTest);
  }
  void OnTestEnd(const testing::TestInfo& test) override {
    alarm(0);
    if (test.result()->Failed()) printLastLines();
  }
};

}  // namespace

int main(int count, char** arguments) {
  testing::InitGoogleTest(&count, arguments);
  testing::UnitTest::GetInstance()->listeners().Append(new TestObserver);
  std::clog.rdbuf(new LogBuffer);
  for (int signal : {SIGABRT, SIGALRM, SIGBUS, SIGFPE, SIGILL, SIGSEGV}) {
    struct sigaction action{};
    sigaction(signal, nullptr, &action);
    // Keeps the handlers of the sanitizers. They raise SIGABRT in the end, which then leads to `handleCrash`.
    if (action.sa_handler == SIG_DFL) ::signal(signal, handleCrash);
  }
  return RUN_ALL_TESTS();
}
