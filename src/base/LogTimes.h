#pragma once

namespace base {

// Begins all further log lines with date and time. Useful for programs that run for weeks.
void timestampLog();

}  // namespace base
