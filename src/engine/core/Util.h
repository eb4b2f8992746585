#pragma once
// The most called helpers: delayed calls and polling waits, in ms.
#include <cstdint>
#include <functional>
#include <map>
#include <string>

#include "base/Scope.h"

namespace core::Util {

constexpr double kNoTimeout = 4294967295.;

// The key serves to cancel.
std::uint32_t callFunctionDelay(const base::Life& life, double delay, std::function<void()> func);
void cancelDelay(std::uint32_t key);

// Tests at once, then every so often; at each check the time-out comes before the condition.
void waitDo(
    const base::Life& life, int checkInterval, std::function<bool()> condition, std::function<void()> action,
    double timeout = kNoTimeout, std::function<void()> timedOut = {});

// Acts at once, then every so often, until the condition holds or the time is over. Not called by the
// game today.
void doUntil(
    const base::Life& life, int checkInterval, std::function<void()> action, std::function<bool()> until,
    double timeout = kNoTimeout, std::function<void()> timedOut = {});

// What an address carries behind its first "?", or without one behind its first "#".
std::map<std::string, std::string> getURLVariables(std::string_view location);

std::string composeName(const std::string& first, const std::string& last);  // Chinese names stand the other way round

}  // namespace core::Util
