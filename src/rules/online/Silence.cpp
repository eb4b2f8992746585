#include "rules/online/Silence.h"

#include <utility>

#include "engine/texts/Text.h"
#include "platform/time/Clock.h"
#include "rules/online/Client.h"
#include "rules/profile/Ui.h"

namespace online {

using platform::Clock;

bool Silence::is(int code) { return code == Client::REQUEST_RESULT_NETWORK_ERROR; }

// The player hears of a lost line only once, when it has lasted for a while: he need do nothing about it.
int Silence::hear(int code, const base::Value& reply, double sent) {
  constexpr double kLasting = 4000;  // ms from one upload without an answer to a later one
  if (reply["reason"].text() == "TOO_FAST") code = Client::REQUEST_RESULT_NETWORK_ERROR;
  if (!is(code)) {
    since_.reset();
    answered_ = Clock::now();
  } else if (!since_ && sent >= answered_) {
    since_ = Clock::now();
  }
  bool isAway = since_ && Clock::now() - *since_ >= kLasting;
  if (!std::exchange(isLineAway_, isAway) && isAway) profile::ui().toast(texts::Text::TEXT_ONLINE_LINE_AWAY);
  return code;
}

// Records may be sent again at any time: the service keeps the newest. So the first upload that hangs is soon given up,
// as it has often gone out on a line that was just lost. The next one has more time, since the line may be slow.
double Silence::patience() const { return since_ ? kSavePatience : kSavePatience / 2; }

}  // namespace online
