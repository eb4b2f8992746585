#pragma once
// For the game service, whose log is often read long after something has happened.

namespace base {

// Begins all further log lines with date and time. Useful for programs that run for weeks.
void timestampLog();

}  // namespace base
