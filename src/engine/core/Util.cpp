/*
 * Delayed calls, polling for a condition, and helpers for address parameters and names. Polling is
 * built on one-shot timers: `check` tests once and, if it has to go on, sets the timer for the
 * next test. `doUntil` is expressed through `waitDo`, so both share the same handling of timeout
 * and lifetime.
 */
#include "engine/core/Util.h"

#include <algorithm>
#include <memory>

#include "engine/core/StringUtil.h"
#include "platform/data/Text.h"
#include "platform/time/Clock.h"
#include "platform/time/Timers.h"

namespace core::Util {

std::uint32_t callFunctionDelay(const base::Life& life, double delay, std::function<void()> func) {
  return platform::Timers::set(life, delay, std::move(func));
}

void cancelDelay(std::uint32_t key) { platform::Timers::cancel(key); }

namespace {
struct Wait {
  base::Life life;
  int interval;
  std::function<bool()> condition;
  std::function<void()> action;
  double end;
  std::function<void()> timeoutAction;
};

// The timer's function holds the shared `Wait`, which keeps it alive between checks. Polling ends
// when no new timer is set: after the action, after the timeout, or when `life` is over.
void check(const std::shared_ptr<Wait>& wait) {
  if (wait->life.over()) return;
  // The timeout is tested before the condition. With a timeout of 0, `timedOut` runs at once and
  // the condition is never asked.
  if (platform::Clock::now() >= wait->end) {
    if (wait->timeoutAction) wait->timeoutAction();
  } else if (!wait->condition()) {
    platform::Timers::set(wait->life, wait->interval, [wait] { check(wait); });
  } else if (wait->action) {
    wait->action();
  }
}
}  // namespace

void waitDo(
    const base::Life& life, int checkInterval, std::function<bool()> condition, std::function<void()> action,
    double timeout, std::function<void()> timedOut) {
  double end = timeout >= kNoTimeout ? 1e300 : platform::Clock::now() + timeout;
  // The first check runs inside this call, so `action` may already have been called when `waitDo`
  // returns.
  check(std::make_shared<Wait>(
      Wait{life, checkInterval, std::move(condition), std::move(action), end, std::move(timedOut)}));
}

void doUntil(
    const base::Life& life, int checkInterval, std::function<void()> action, std::function<bool()> until,
    double timeout, std::function<void()> timedOut) {
  // The step poses as the condition of `waitDo`: it does the work and reports false to be called
  // again. `until` is asked first, so `action` doesn't run at all if it is true from the start.
  auto step = [action = std::move(action), until = std::move(until)] {
    if (until()) return true;
    action();
    return false;
  };
  waitDo(life, checkInterval, step, {}, timeout, std::move(timedOut));
}

std::map<std::string, std::string> getURLVariables(std::string_view location) {
  std::size_t separator = location.find('?');
  if (separator == location.npos) separator = location.find('#');
  if (separator == location.npos) return {};
  std::map<std::string, std::string> variables;
  for (const std::string& pair : StringUtil::splitString(location.substr(separator + 1), "&")) {
    // Without "=", the whole pair is the name and the value is empty. Only the first "="
    // separates: "a=b=c" gives "b=c". Decoding comes after splitting, so decoded characters can't
    // act as separators. If a name occurs twice, the later value wins.
    std::size_t equals = std::min(pair.find('='), pair.size());
    variables[platform::formDecode(pair.substr(0, equals))] =
        platform::formDecode(std::string_view(pair).substr(std::min(equals + 1, pair.size())));
  }
  return variables;
}

std::string composeName(const std::string& first, const std::string& last) {
  auto chinese = [](const std::string& text) {
    std::u32string letters = platform::codePoints(text);
    return std::all_of(letters.begin(), letters.end(), [](char32_t c) { return c >= 0x4E00 && c <= 0x9FA5; });
  };
  // If one name is empty, this returns the other without a space. A single character outside the
  // range in either name is enough for the order with first name and space.
  if (first.empty() || last.empty() || (chinese(first) && chinese(last))) return last + first;
  return first + " " + last;
}

}  // namespace core::Util
