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

  int rate() const { return rate_; }  // sample rate in Hz; 0 if the file can't be decoded
  std::size_t size() const { return size_; }
  // Returns the samples from this index on, as many as are decoded in one step. Left and right alternate. The result is
  // empty at the end of the file and where it is damaged, and stays valid until the next call.
  std::span<const std::int16_t> from(std::size_t index);

 private:
  struct Decoder;
  std::unique_ptr<Decoder> decoder_;
  int rate_ = 0;
  std::size_t size_ = 0;                // number of all samples, counting left and right
  std::span<const std::int16_t> part_;  // the samples that were decoded last
  std::size_t partStart_ = 0;           // index of the first one of these
};

}  // namespace platform
