#pragma once
// Reads an MP3 in memory from any place. Once it is open it asks for no more memory, so that the mixer can use it.
#include <memory>
#include <span>

#include "base/Bytes.h"

namespace platform {

class Mp3 {
 public:
  explicit Mp3(base::Bytes file);
  ~Mp3();

  int rate() const { return rate_; }  // samples a second; 0: the file is no MP3
  std::size_t size() const { return size_; }
  // Samples from that one on, left and right by turns, as many as are decoded together. None where the file ends, or is
  // damaged. They stand until the next call.
  std::span<const std::int16_t> from(std::size_t place);

 private:
  struct Decoder;
  std::unique_ptr<Decoder> decoder_;
  int rate_ = 0;
  std::size_t size_ = 0, place_ = 0;    // of the part
  std::span<const std::int16_t> part_;  // decoded last
};

}  // namespace platform
