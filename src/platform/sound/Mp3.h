#pragma once
// Decodes an MP3 in memory, from any position. Only the constructor allocates memory, so the mixer can decode on the
// thread of the sound device.
#include <memory>
#include <span>

#include "base/Bytes.h"

namespace platform {

class Mp3 {
 public:
  explicit Mp3(base::Bytes file);
  ~Mp3();

  int rate() const { return rate_; }  // samples per second; 0 if the file isn't an MP3
  std::size_t size() const { return size_; }
  // Returns some samples from an index on, alternating between left and right. Empty at the end of the file, and where
  // it is damaged. They are valid until the next call.
  std::span<const std::int16_t> from(std::size_t place);

 private:
  struct Decoder;
  std::unique_ptr<Decoder> decoder_;
  int rate_ = 0;
  std::size_t size_ = 0, place_ = 0;    // number of all samples; index of the first one in `part_`
  std::span<const std::int16_t> part_;  // the samples that were decoded last
};

}  // namespace platform
