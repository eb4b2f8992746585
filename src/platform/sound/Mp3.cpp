/*
 * Feeds an MP3 from memory to mpg123 through the two callbacks in `Decoder`, and hands out its
 * samples one decoded frame at a time. The constructor fixes the output format and measures the
 * length. `rate_` stays 0 unless all of that succeeds, and `from` then returns nothing. Reading on
 * from the end of the last part needs no seek.
 */
#include "platform/sound/Mp3.h"

#include <mpg123.h>

#include <algorithm>
#include <cstring>

namespace platform {

struct Mp3::Decoder {
  explicit Decoder(base::Bytes bytes) : file(std::move(bytes)) {}
  ~Decoder() { mpg123_delete(handle); }

  static ssize_t read(void* decoder, void* to, std::size_t count) {
    auto& self = *static_cast<Decoder*>(decoder);
    std::size_t got = std::min(count, self.file.size() - self.position);
    std::memcpy(to, self.file.data() + self.position, got);
    self.position += got;
    return ssize_t(got);
  }
  static off_t seek(void* decoder, off_t offset, int from) {
    auto& self = *static_cast<Decoder*>(decoder);
    off_t start = from == SEEK_CUR ? off_t(self.position) : from == SEEK_END ? off_t(self.file.size()) : 0;
    // `position` never passes the end of the file, so the subtraction in `read` can't wrap around.
    if (start + offset < 0 || start + offset > off_t(self.file.size())) return -1;
    self.position = std::size_t(start + offset);
    return off_t(self.position);
  }

  const base::Bytes file;
  std::size_t position = 0;
  mpg123_handle* handle = nullptr;
};

Mp3::Mp3(base::Bytes file) : decoder_(std::make_unique<Decoder>(std::move(file))) {
  static const int ready = mpg123_init();
  if (ready != MPG123_OK || decoder_->file.empty()) return;
  mpg123_handle* handle = decoder_->handle = mpg123_new(nullptr, nullptr);
  if (!handle) return;
  mpg123_param(handle, MPG123_ADD_FLAGS, MPG123_QUIET | MPG123_FORCE_STEREO, 0);
  mpg123_format_none(handle);
  // No other format is allowed, so `from` can treat the decoded bytes as 16-bit stereo.
  for (long rate : {22050L, 44100L, 48000L}) mpg123_format(handle, rate, MPG123_STEREO, MPG123_ENC_SIGNED_16);
  mpg123_replace_reader_handle(handle, Decoder::read, Decoder::seek, nullptr);
  long rate = 0;
  int channels = 0, encoding = 0;
  if (mpg123_open_handle(handle, decoder_.get()) != MPG123_OK ||
      mpg123_getformat(handle, &rate, &channels, &encoding) != MPG123_OK || mpg123_scan(handle) != MPG123_OK)
    return;
  // mpg123 counts pairs: 44100 of them give a size of 88200. An error is negative and becomes 0.
  size_ = std::size_t(std::max<off_t>(0, mpg123_length(handle))) * 2;
  if (size_) rate_ = int(rate);
}

Mp3::~Mp3() = default;

std::span<const std::int16_t> Mp3::from(std::size_t index) {
  if (!rate_ || index >= size_) return {};
  if (index < partStart_ || index > partStart_ + part_.size()) {
    part_ = {};
    partStart_ = index;
    if (mpg123_seek(decoder_->handle, off_t(index / 2), SEEK_SET) < 0) return {};
  }
  if (index == partStart_ + part_.size()) {
    partStart_ = index;
    unsigned char* bytes = nullptr;
    std::size_t count = 0;
    int result = MPG123_NEW_FORMAT;
    // A step can succeed without yielding samples, for instance when it only announces the format.
    while (result == MPG123_NEW_FORMAT || (result == MPG123_OK && !count))
      result = mpg123_decode_frame(decoder_->handle, nullptr, &bytes, &count);
    part_ = {reinterpret_cast<const std::int16_t*>(bytes), result == MPG123_OK ? count / 2 : 0};
  }
  // If the part holds 2304 samples from index 2304 on, index 3000 returns the last 1608.
  return part_.subspan(index - partStart_);
}

}  // namespace platform
