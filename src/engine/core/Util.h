#pragma once
// Delayed calls, waiting for a condition, and a few other helpers. Times are in ms.
#include <cstdint>
#include <functional>
#include <map>
#include <string>

#include "base/Scope.h"

namespace core::Util {

constexpr double kNoTimeout = 4294967295.;

// Returns a key for `cancelDelay`.
std::uint32_t callFunctionDelay(const base::Life& life, double delay, std::function<void()> func);
void cancelDelay(std::uint32_t key);

// Checks the condition immediately and then at each interval, and calls `action` once it is true. The first check after
// the timeout calls `timedOut` instead, even if the condition has become true since the last check.
void waitDo(
    const base::Life& life, int checkInterval, std::function<bool()> condition, std::function<void()> action,
    double timeout = kNoTimeout, std::function<void()> timedOut = {});

// Currently unused. Calls `action` immediately and then at each interval, as long as `until` returns false. Once the
// timeout has passed, `timedOut` is called instead.
void doUntil(
    const base::Life& life, int checkInterval, std::function<void()> action, std::function<bool()> until,
    double timeout = kNoTimeout, std::function<void()> timedOut = {});

// Reads the parameters of a web address, which follow its first "?" or, if it has none, its first "#".
std::map<std::string, std::string> getURLVariables(std::string_view location);

// Joins first and last name. In a Chinese name, the last name comes first.
std::string composeName(const std::string& first, const std::string& last);

}  // namespace core::Util
