#pragma once
// The most called helpers: delayed calls and polling waits, in ms.
#include <cstdint>
#include <functional>
#include <string>

#include "base/Scope.h"

namespace core::Util {

constexpr double kNoTimeout = 4294967295.;

// The key serves to cancel. With `isZeroRapidly` and no delay the function runs inside the call, and the key is 0.
std::uint32_t callFunctionDelay(
    const base::Life& life, std::function<void()> func, double delay, bool isZeroRapidly = false);
void cancelDelay(std::uint32_t key);

// Tests at once, then every so often; at each check the time-out comes before the condition.
void waitDo(
    const base::Life& life, int checkInterval, std::function<bool()> waitfor, std::function<void()> fncdo,
    double timeout = kNoTimeout, std::function<void()> timeoutdo = {});

std::string composeName(const std::string& first, const std::string& last);  // Chinese names stand the other way round

}  // namespace core::Util
