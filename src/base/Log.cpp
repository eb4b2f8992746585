/*
 * Sends each line to standard error, then to the listener, then to a short history. One mutex
 * guards all shared variables, so these three get the lines in the same order, even from several
 * threads. A time prefix is added first, so all three include it.
 */
#include "base/Log.h"

#include <ctime>
#include <iostream>
#include <mutex>
#include <utility>

#include "base/LogTimes.h"

namespace base {
namespace {
constexpr std::size_t kLinesKept = 99;
std::deque<std::string> recent;
std::function<void(const std::string&)> listener;
bool withTime = false;
std::mutex mutex;  // background threads log, too
}  // namespace

void timestampLog() {
  std::lock_guard lock(mutex);
  withTime = true;
}

void logLine(std::string line) {
  std::lock_guard lock(mutex);
  if (withTime) {
    char text[32];
    std::time_t now = std::time(nullptr);
    std::tm parts{};
    std::strftime(text, sizeof text, "%F %T ", localtime_r(&now, &parts));
    line.insert(0, text);
  }
  std::clog.clear();  // forgets earlier errors: a disk that was full may have space again
  std::clog << line + '\n';
  // Must come before the move below, which takes the text out of `line`.
  if (listener) listener(line);
  recent.push_back(std::move(line));
  if (recent.size() > kLinesKept) recent.pop_front();
}

std::deque<std::string> recentLog() {
  std::lock_guard lock(mutex);
  return recent;
}

std::function<void(const std::string&)> listenToLog(std::function<void(const std::string&)> next) {
  std::lock_guard lock(mutex);
  return std::exchange(listener, std::move(next));
}

}  // namespace base
