#pragma once
// Whether the line to the service is lost, as its answers to uploads tell, and how long the next upload is waited for.
#include <optional>

namespace online {

class Silence {
 public:
  static bool is(int code);  // no answer came

  void hear(int code);  // how an upload has ended
  bool isLineAway() const { return isLineAway_; }
  double patience() const;  // ms

 private:
  std::optional<double> since_;  // ms; when the first of the last uploads that had no answer was given up
  bool isLineAway_ = false;
};

}  // namespace online
