#include "rules/online/ConnectionMonitor.h"

#include <utility>

#include "platform/time/Clock.h"
#include "rules/online/Client.h"

namespace online {

using platform::Clock;

bool ConnectionMonitor::isNoReply(int code) { return code == Client::REQUEST_RESULT_NETWORK_ERROR; }

int ConnectionMonitor::handleReply(int code, const base::Value& reply, double sent) {
  constexpr double kNoticeDelay = 4000;  // in ms, from the first failed upload to the latest one
  if (reply["reason"].text() == "TOO_FAST") code = Client::REQUEST_RESULT_NETWORK_ERROR;
  if (!isNoReply(code)) {
    failingSince_.reset();
    lastReplyAt_ = Clock::now();
  } else if (!failingSince_ && sent >= lastReplyAt_) {
    failingSince_ = Clock::now();
  }
  bool isOfflineNow = failingSince_ && Clock::now() - *failingSince_ >= kNoticeDelay;
  if (!std::exchange(isOffline_, isOfflineNow) && isOfflineNow) lost_();
  return code;
}

// As long as uploads get replies, the timeout is short. An upload that hangs then has probably lost its connection, and
// is best repeated soon. After a failure, the timeout is longer, since the network may just be slow.
double ConnectionMonitor::timeout() const { return failingSince_ ? kUploadTimeout : kUploadTimeout / 2; }

}  // namespace online
