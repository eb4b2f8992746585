#pragma once
// The log, for all messages to developers. Lines go to the standard error stream, and the last 99 are also kept in
// memory. Tests can listen to them.
#include <fmt/format.h>

#include <deque>
#include <functional>
#include <string>

namespace base {

void logLine(std::string line);

// Never log a password, a token, or a URL with its query.
template <class... Values>
void log(fmt::format_string<Values...> format, Values&&... values) {
  logLine(fmt::format(format, std::forward<Values>(values)...));
}

std::deque<std::string> recentLog();

// Sets the function that receives every further line, also from background threads, and returns the previous function.
// The function must not log anything itself, since the log is locked during the call.
std::function<void(const std::string&)> listenToLog(std::function<void(const std::string&)> listener);

// Calls `function`. If it throws an exception, logs `what` and the exception's message, and the program goes on.
template <class Function>
void guarded(const char* what, Function&& function) noexcept {
  try {
    function();
  } catch (const std::exception& error) {
    log("{}: {}", what, error.what());
  } catch (...) {
    log("{}: unknown exception", what);
  }
}

}  // namespace base
