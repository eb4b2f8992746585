#pragma once
// Whether the line to the service is lost, as its answers to uploads tell, and how long the next upload is waited for.
#include <optional>

#include "base/Value.h"

namespace online {

class Silence {
 public:
  static bool is(int code);  // no answer came

  // How an upload has ended that went out at `sent`, in ms. Gives the code that counts: who is told to wait has had no
  // answer, and tries again.
  int hear(int code, const base::Value& reply, double sent);
  bool isLineAway() const { return isLineAway_; }
  double patience() const;  // ms

 private:
  std::optional<double> since_;  // ms; when the first of the last uploads that had no answer was given up
  double answered_ = 0;          // ms; the last answer. What went out before and had none says nothing of the line now
  bool isLineAway_ = false;
};

}  // namespace online
