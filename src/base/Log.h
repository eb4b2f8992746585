#pragma once
// The one road for text meant for developers. Lines go to the error stream, the last of them are kept, and a
// test may listen in.
#include <fmt/format.h>

#include <deque>
#include <functional>
#include <string>

namespace base {

void logLine(std::string line);

// Never put a password, a token or an address with a query into a line.
template <class... Values>
void log(fmt::format_string<Values...> format, Values&&... values) {
  logLine(fmt::format(format, std::forward<Values>(values)...));
}

std::deque<std::string> recentLog();

// Hears every line until it is replaced; returns the listener it replaces.
std::function<void(const std::string&)> listenToLog(std::function<void(const std::string&)> listener);

// Runs what the main loop calls out to: an exception is logged and the loop goes on.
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
