#pragma once
// Detects from the results of uploads whether the connection to the service is lost, and chooses the timeout of the
// next upload.
#include <optional>

#include "base/Value.h"

namespace online {

class ConnectionMonitor {
 public:
  static bool isNoReply(int code);  // whether this result code means that no reply came

  // Call this with the result of each upload, and with the time at which it was sent, in ms. Returns the result code to
  // use. Usually that is `code`. But if the service has refused the upload because of too many requests, it is the code
  // for "no reply", so that the upload is repeated.
  int handleReply(int code, const base::Value& reply, double sent);
  bool isOffline() const { return isOffline_; }
  double timeout() const;  // timeout of the next upload, in ms

 private:
  std::optional<double> failingSince_;  // since when uploads get no reply, in ms; none if the last one got a reply
  // When the last reply came, in ms. If an upload from before that time fails, this doesn't mean that the connection is
  // lost now.
  double lastReplyAt_ = 0;
  bool isOffline_ = false;
};

}  // namespace online
