#include "pack/sound/Mp3.h"

#include <lame/lame.h>

#include <cmath>
#include <memory>
#include <mutex>
#include <stdexcept>

namespace pack::sound {

base::Bytes encodeMp3(const Channels& channels) {
  std::unique_ptr<lame_global_flags, int (*)(lame_t)> lame(lame_init(), lame_close);
  lame_set_in_samplerate(lame.get(), kRate);
  lame_set_num_channels(lame.get(), int(channels.size()));
  lame_set_VBR(lame.get(), vbr_default);
  lame_set_VBR_quality(lame.get(), 2);
  lame_set_quality(lame.get(), 2);
  {
    static std::mutex tables;  // guards tables that the library fills on first use
    std::lock_guard lock(tables);
    if (lame_init_params(lame.get()) < 0) throw std::runtime_error("the MP3 encoder doesn't accept its settings");
  }
  std::vector<std::int16_t> samples[2];
  for (std::size_t channel = 0; channel < channels.size(); ++channel)
    for (double x : channels[channel]) samples[channel].push_back(std::int16_t(std::floor(x * 32767 + .5)));

  const int count = int(samples[0].size());
  base::Bytes mp3(std::size_t(count) * 5 / 4 + 2 * 7200);
  const int body = lame_encode_buffer(
      lame.get(), samples[0].data(), samples[channels.size() - 1].data(), count, mp3.data(), int(mp3.size()));
  const int end = body < 0 ? body : lame_encode_flush(lame.get(), mp3.data() + body, int(mp3.size()) - body);
  if (end < 0) throw std::runtime_error("the MP3 encoder has failed");
  mp3.resize(std::size_t(body + end));
  // The header with the length of the added silence goes into the first frame, which was left empty for it.
  lame_get_lametag_frame(lame.get(), mp3.data(), mp3.size());
  return mp3;
}

}  // namespace pack::sound
