#include "rules/online/Silence.h"

#include <utility>

#include "engine/texts/Text.h"
#include "platform/time/Clock.h"
#include "rules/online/Client.h"
#include "rules/profile/Ui.h"

namespace online {

using platform::Clock;

bool Silence::is(int code) { return code == Client::REQUEST_RESULT_NETWORK_ERROR; }

// Players needn't do anything about a lost connection. So they get one message, and only if it lasts for some seconds.
int Silence::hear(int code, const base::Value& reply, double sent) {
  constexpr double kLasting = 4000;  // in ms, between the first and the latest upload without a reply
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

// While uploads get replies, the timeout is short. If one hangs then, the connection has often just been lost, and the
// upload can simply be repeated. After a failure, uploads have more time, since the connection may be slow.
double Silence::patience() const { return since_ ? kSavePatience : kSavePatience / 2; }

}  // namespace online
