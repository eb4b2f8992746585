/*
 * Follows music from its text to the finished sound and checks it at several stages. A band of
 * instruments and a song or effect are read into a score of tones, which is played into samples
 * and then finished as channels. The tests look at the tones, at the length, loudness and pitch of
 * the samples, and at an MP3 file after decoding it again. The last test checks the messages and
 * line numbers for faulty texts.
 */
#include <fmt/format.h>
#include <gtest/gtest.h>
#include <mpg123.h>

#include <algorithm>
#include <cmath>
#include <numbers>

#include "pack/ContentError.h"
#include "pack/sound/Master.h"
#include "pack/sound/Mp3.h"
#include "pack/sound/Song.h"
#include "pack/sound/Sounds.h"

using namespace pack;
using namespace pack::sound;

namespace {

const char* const kBandText = R"(
flute  0:73
lute   8:24  strum 11                  # a comment
wood   128:0 key 76
bells  0:8
)";
// At tempo 60, a beat lasts 1 s and a bar 4 s. Part A has three bars, two before the empty line
// and one after it. Part B replaces the first two bars of the lead, silences the drum and keeps
// the third bar. Swing 60 divides `[G A']` into 0.6 s and 0.4 s, and the apostrophe halves the A
// to 0.2 s. Notes without an octave take it from the note before.
const char* const kSongText = R"(
tempo 60
swing 60
loop 1
track lead  flute  pan -.2  room .1
track uke   lute
track drum  wood
chord f  A3+C4
part A
  force | 100 50          | %     |
  lead  | F4 [G A'] D5! - | %     |
  drum  | X . [o x] .     |       |

  # a comment after an empty line
  lead  | C5~E            |
  uke   | f               |
part B like A
  drum  |
  lead  | C5              | . . . C?  |
play A B
)";

// Returns the samples of both channels in turn: left, right, left and so on. The buffer limits the
// sound to about four million samples.
std::vector<std::int16_t> decode(const base::Bytes& mp3) {
  mpg123_init();
  mpg123_handle* handle = mpg123_new(nullptr, nullptr);
  mpg123_param(handle, MPG123_ADD_FLAGS, MPG123_QUIET, 0);
  mpg123_open_feed(handle);
  std::vector<std::int16_t> samples(1 << 22);
  std::size_t bytes = 0, done = 0;
  int result = mpg123_decode(handle, mp3.data(), mp3.size(), samples.data(), samples.size() * 2, &bytes);
  // The first call may only report the format. Further calls without input fetch the rest, until
  // the decoder asks for more data.
  while (result == MPG123_NEW_FORMAT || (result == MPG123_OK && bytes)) {
    done += bytes;
    result = mpg123_decode(handle, nullptr, 0, samples.data() + done / 2, samples.size() * 2 - done, &bytes);
  }
  // The call that ended the loop may have delivered bytes as well. A sample takes two bytes.
  samples.resize((done + bytes) / 2);
  mpg123_delete(handle);
  return samples;
}

// Computes how much of the sound's energy has this frequency: 1 for a pure tone.
double energyShare(const Samples& samples, double hertz) {
  // Comparing with both a cosine and a sine makes the result independent of the tone's phase.
  double cosine = 0, sine = 0, energy = 0;
  for (std::size_t i = 0; i < samples.size(); ++i) {
    const double angle = 2 * std::numbers::pi * hertz * double(i) / kRate;
    cosine += samples[i] * std::cos(angle);
    sine += samples[i] * std::sin(angle);
    energy += samples[i] * samples[i];
  }
  // A pure tone of amplitude A over n samples gives (A * n / 2)² for the squares and A² * n / 2
  // for the energy, and so 1 in total. Silence would divide zero by zero.
  return (cosine * cosine + sine * sine) * 2 / energy / double(samples.size());
}

}  // namespace

TEST(Sound, SongIsPlayedAsItIsWritten) {
  const Score song = readSong(kSongText, readBand(kBandText));
  // Six bars of four beats, in milliseconds.
  EXPECT_EQ(song.length, 24000);
  std::string notes;
  for (const Tone& tone : song.tones) {
    // Rounds the times and the loudness, because each note differs a little from the score.
    notes += fmt::format("{}:", song.musicians[tone.musician].name);
    for (double key : tone.keys) notes += fmt::format("{} ", key);
    // Beginnings are rounded down to 0.1 s, so a string struck 11 ms late still counts as 0.0.
    // Loudness is rounded to steps of 0.2.
    notes += fmt::format(
        "{:.1f}-{:.1f} {:.1f}, ", std::floor(tone.begin / 100) / 10, tone.end / 1000, std::round(tone.force * 5) / 5);
  }
  EXPECT_EQ(
      notes,
      "drum:60 0.0-1.0 1.2, drum:60 2.0-2.6 0.4, drum:60 2.6-3.0 0.4, "
      "lead:65 0.0-1.0 1.0, lead:67 1.0-1.6 1.0, lead:69 1.6-1.8 1.0, lead:74 2.0-4.0 0.6, "
      "lead:65 4.0-5.0 1.0, lead:67 5.0-5.6 1.0, lead:69 5.6-5.8 1.0, lead:74 6.0-8.0 0.6, "
      "lead:72 76 8.0-12.0 1.0, uke:57 8.0-12.0 1.0, uke:60 8.0-12.0 1.0, "
      "lead:72 12.0-16.0 1.0, lead:72 19.0-20.0 0.4, "
      "lead:72 76 20.0-24.0 1.0, uke:57 20.0-24.0 1.0, uke:60 20.0-24.0 1.0, ");
}

TEST(Sound, EffectSlidesToItsNoteAndEndsInTime) {
  const Score ding = readEffect(readBlocks("ding loud -20 ends 900\n bells A4~A5 for 100")[0], readBand(kBandText));
  const Channels channels = finishEffect(ding, play(ding), 0);
  ASSERT_EQ(channels.size(), 1u);
  EXPECT_NEAR(double(channels[0].size()), .9 * kRate, kRate * .05);
  EXPECT_NEAR(loudness(channels, kEffectWindow), -20, .1);
  // Listens from 0.1 s to 0.3 s, when the slide of 100 ms is over and the tone has reached A5,
  // which is 880 Hz.
  EXPECT_GT(energyShare(Samples(channels[0].begin() + kRate / 10, channels[0].begin() + kRate * 3 / 10), 880), .5);
}

TEST(Sound, EndlessSongHasNoSeamAndIsAlwaysTheSame) {
  const Score song =
      readSong("tempo 240\nloop 1\ntrack a flute room .5\npart A\n a | C4 E G C5 |\nplay A A", readBand(kBandText));
  const Channels channels = finishSong(song, play(song));
  // At tempo 240, a bar of four beats lasts 1 s.
  ASSERT_EQ(channels[0].size(), 2u * kRate);  // exactly two bars
  const Samples& left = channels[0];
  double jump = 0, loudest = 0;
  for (std::size_t i = 1; i < left.size(); ++i) {
    jump = std::max<double>(jump, std::abs(left[i] - left[i - 1]));
    loudest = std::max<double>(loudest, std::abs(left[i]));
  }
  // When the song starts again, its first sample follows the last. This step has to be smaller
  // than the largest one within the song, or it could be heard as a click.
  EXPECT_LT(std::abs(left.front() - left.back()), jump);
  EXPECT_GT(*std::max_element(left.begin(), left.begin() + 200), loudest / 20);  // the last note fades out here
  // Notes differ a little from the score, but they have to do so in the same way each time.
  EXPECT_EQ(finishSong(song, play(song)), channels);

  const std::vector<std::int16_t> decoded = decode(encodeMp3(channels));  // keeps the exact length
  ASSERT_EQ(decoded.size(), left.size() * 2);
  double error = 0, energy = 0;
  for (std::size_t i = 0; i < decoded.size(); ++i) {
    // Decoded samples alternate between the channels: number 5 is sample 2 of the right one.
    const double expected = channels[i % 2][i / 2];
    error += std::pow(decoded[i] / 32767. - expected, 2);
    energy += expected * expected;
  }
  // Allows an error of 1% of the energy. A shift in time would also count as an error here.
  EXPECT_LT(error, energy / 100);
}

TEST(Sound, ErrorsNameTheirLine) {
  const Band band = readBand(kBandText);
  const std::string head = "track a flute\n";
  // Lines are counted from 1 and include `head`. If rows differ in length, the error names the
  // line of the short one.
  const std::tuple<std::string, int, std::string> songs[] = {
      {"track a kazoo\npart A\n a | C4 |\nplay A", 1, "unknown instrument \"kazoo\""},
      {head + "part A\n b | C4 |", 3, "there is no track b"},
      {head + "part A\n a | C |", 3, "the first note of a row needs an octave"},
      {head + "part A\n a | - C4 |\nplay A", 3, "\"-\" has no note before it"},
      {head + "part A\n a | % |", 3, "\"%\" has no bar before it"},
      {head + "part A\n a | [C4 D |", 3, "a \"[\" without a \"]\""},
      {head + "track b flute\npart A\n a | C4 |\n b | C4 | . |", 4, "part A: a has 1 bars, others have 2"},
      {head + "play B", 2, "there is no part B"},
      {head + "speed 3", 2, "unknown word \"speed\""},
  };
  auto expect = [](auto&& read, int line, const std::string& message) {
    try {
      read();
      // Reached only if the text was accepted.
      ADD_FAILURE() << message;
    } catch (const ContentError& error) {
      EXPECT_EQ(error.what(), message);
      EXPECT_EQ(error.line, line) << message;
    }
  };
  for (auto& [text, line, message] : songs) expect([&] { readSong(text, band); }, line, message);
  for (const char* effect : {"\nding ends 3500\n bells A4", "\nding\n bells A4 at 2800"})
    expect([&] { readEffect(readBlocks(effect)[0], band); }, 2, "ding lasts longer than 2.9 s");
}
