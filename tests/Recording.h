#pragma once
// Reads the sound file into which the mixer has recorded its output, and finds the sounds in it.
#include <gtest/gtest.h>

#include <cmath>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <vector>

#include "platform/sound/Sound.h"

struct Recording {
  explicit Recording(const std::filesystem::path& file) {
    std::ifstream in(file, std::ios::binary);
    std::string bytes((std::istreambuf_iterator<char>(in)), {});
    constexpr std::size_t kHeader = 44;
    if (bytes.size() < kHeader || bytes.substr(0, 4) != "RIFF") return;
    std::uint32_t size;
    std::memcpy(&size, &bytes[40], 4);
    EXPECT_EQ(size, bytes.size() - kHeader);
    samples.resize(size / 2);
    std::memcpy(samples.data(), &bytes[kHeader], size);
  }

  // Times in ms at which a sound begins after at least 20 ms of silence.
  std::vector<int> onsets() const {
    constexpr std::size_t kSilence = platform::Sound::kRate / 50 * 2;
    std::vector<int> result;
    std::size_t quiet = kSilence;
    for (std::size_t i = 0; i < samples.size(); ++i) {
      bool loud = std::abs(samples[i]) > 2000;
      if (loud && quiet >= kSilence) result.push_back(int(std::lround(double(i / 2) * 1000 / platform::Sound::kRate)));
      quiet = loud ? 0 : quiet + 1;
    }
    return result;
  }

  std::vector<std::int16_t> samples;  // left, right, left…
};
