#pragma once

namespace base {

void logTimes();  // from now on a line of the log begins with date and time: for programs that run for weeks

}  // namespace base
