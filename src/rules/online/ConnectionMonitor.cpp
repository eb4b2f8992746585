#include "rules/online/ConnectionMonitor.h"

#include <utility>

#include "engine/texts/Text.h"
#include "platform/time/Clock.h"
#include "rules/online/Client.h"
#include "rules/profile/Ui.h"

namespace online {

using platform::Clock;

bool ConnectionMonitor::isNoReply(int code) { return code == Client::REQUEST_RESULT_NETWORK_ERROR; }

// Players needn't do anything about a lost connection. So they get one message, and only if it lasts for some seconds.
int ConnectionMonitor::handleReply(int code, const base::Value& reply, double sent) {
  constexpr double kNoticeDelay = 4000;  // in ms, between the first and the latest upload without a reply
  if (reply["reason"].text() == "TOO_FAST") code = Client::REQUEST_RESULT_NETWORK_ERROR;
  if (!isNoReply(code)) {
    failingSince_.reset();
    lastReplyAt_ = Clock::now();
  } else if (!failingSince_ && sent >= lastReplyAt_) {
    failingSince_ = Clock::now();
  }
  bool isOfflineNow = failingSince_ && Clock::now() - *failingSince_ >= kNoticeDelay;
  if (!std::exchange(isOffline_, isOfflineNow) && isOfflineNow) profile::ui().toast(texts::Text::TEXT_ONLINE_LINE_AWAY);
  return code;
}

// While uploads get replies, the timeout is short. If one hangs then, the connection has often just been lost, and the
// upload can simply be repeated. After a failure, uploads have more time, since the connection may be slow.
double ConnectionMonitor::timeout() const { return failingSince_ ? kUploadTimeout : kUploadTimeout / 2; }

}  // namespace online
