#pragma once
// Watches the results of uploads to detect whether the game is offline, and chooses the timeout of the next upload.
#include <functional>
#include <optional>

#include "base/Value.h"

namespace online {

class ConnectionMonitor {
 public:
  // `lost` is called when the game has been offline for some seconds.
  explicit ConnectionMonitor(std::function<void()> lost) : lost_(std::move(lost)) {}
  static bool isNoReply(int code);  // whether this result code means that no reply came

  // Call this with the result of each upload; `sent` is when it was sent, in ms. Returns `code`, with one exception: if
  // the service has refused the upload because of too many requests, returns the code for "no reply", so that the
  // upload is repeated.
  int handleReply(int code, const base::Value& reply, double sent);
  bool isOffline() const { return isOffline_; }
  double timeout() const;  // timeout of the next upload, in ms

 private:
  const std::function<void()> lost_;
  std::optional<double> failingSince_;  // time of the first failure since the last reply, in ms; empty: none
  // When the last reply came, in ms. If an upload that was sent before that time fails, the connection may be fine.
  double lastReplyAt_ = 0;
  bool isOffline_ = false;
};

}  // namespace online
