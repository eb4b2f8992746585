#include "engine/core/Util.h"

#include <algorithm>
#include <memory>

#include "platform/data/Text.h"
#include "platform/time/Clock.h"
#include "platform/time/Timers.h"

namespace core::Util {

std::uint32_t callFunctionDelay(const base::Life& life, std::function<void()> func, double delay, bool isZeroRapidly) {
  if (!isZeroRapidly || delay > 0) return platform::Timers::set(life, std::move(func), delay);
  if (func && !life.over()) func();
  return 0;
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

void check(const std::shared_ptr<Wait>& wait) {
  if (wait->life.over()) return;
  if (platform::Clock::now() >= wait->end) {
    if (wait->timeoutAction) wait->timeoutAction();
  } else if (!wait->condition()) {
    platform::Timers::set(
        wait->life, [wait] { check(wait); }, wait->interval);
  } else if (wait->action) {
    wait->action();
  }
}
}  // namespace

void waitDo(
    const base::Life& life, int checkInterval, std::function<bool()> waitfor, std::function<void()> fncdo,
    double timeout, std::function<void()> timeoutdo) {
  double end = timeout >= kNoTimeout ? 1e300 : platform::Clock::now() + timeout;
  check(std::make_shared<Wait>(
      Wait{life, checkInterval, std::move(waitfor), std::move(fncdo), end, std::move(timeoutdo)}));
}

std::string composeName(const std::string& first, const std::string& last) {
  auto chinese = [](const std::string& text) {
    std::u32string letters = platform::codePoints(text);
    return std::all_of(letters.begin(), letters.end(), [](char32_t c) { return c >= 0x4E00 && c <= 0x9FA5; });
  };
  if (chinese(first) && chinese(last)) return last + first;
  return first + " " + last;
}

}  // namespace core::Util
