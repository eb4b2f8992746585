#include <gtest/gtest.h>
#include <mpg123.h>

#include <cmath>

#include "pack/Mistake.h"
#include "pack/sound/Mp3.h"
#include "pack/sound/Song.h"
#include "pack/sound/Sounds.h"

using namespace pack;
using namespace pack::sound;

namespace {

const char* const Toys = R"(
toy  gain .8
  bright  attack 3  decay 90  sustain .4  release 50  low 12x>2x:60  vibrato 30,6,20
  sine    decay 60  gain .5  pitch 2x~3x:40  fm 1.41,.9>0:30  at 10
brush
  noise   attack 4  decay 50  band 2600  q 2
)";
const char* const Ding = R"(
ding  loud -20  room .2                # a comment
  toy    Bb4  len 100
  brush  C4  at 30  gain .5  len 20
  hollow attack 5  decay 80  pitch 0.9x>1x:20  high 300
)";
const char* const Round = R"(
tempo 240
swing 60
loop 1
track lead   toy    pan -.2  room .1
track drum   brush  gain .5
chord f  A3+C4
part A
  lead | F4 [G A'] D5! - | %     |
  drum | X . [o x]       | x     |
part B like A
  lead | f . | C#5? |
play A B
)";

// Six samples of each side, in millionths.
std::vector<std::vector<int>> probes(const Sides& sides) {
  std::vector<std::vector<int>> all;
  for (const Samples& side : sides) {
    auto& some = all.emplace_back();
    for (std::size_t i = 500; i < side.size(); i += side.size() / 6) some.push_back(int(std::lround(side[i] * 1e6)));
  }
  return all;
}

std::vector<std::int16_t> decode(const base::Bytes& mp3) {
  mpg123_init();
  mpg123_handle* handle = mpg123_new(nullptr, nullptr);
  mpg123_param(handle, MPG123_ADD_FLAGS, MPG123_QUIET, 0);
  mpg123_open_feed(handle);
  std::vector<std::int16_t> samples(1 << 22);
  std::size_t bytes = 0, done = 0;
  int result = mpg123_decode(handle, mp3.data(), mp3.size(), samples.data(), samples.size() * 2, &bytes);
  while (result == MPG123_NEW_FORMAT || (result == MPG123_OK && bytes)) {
    done += bytes;
    result = mpg123_decode(handle, nullptr, 0, samples.data() + done / 2, samples.size() * 2 - done, &bytes);
  }
  samples.resize((done + bytes) / 2);
  mpg123_delete(handle);
  return samples;
}

}  // namespace

// The numbers come from another synthesiser that was written from the same guide.
TEST(Sound, EffectSoundsAsTheGuideSays) {
  const Sides ding = renderEffect(readBlocks(Ding)[0], readBand(Toys));
  EXPECT_EQ(probes(ding), (std::vector<std::vector<int>>{{217673, 39129, -4557, -4611, 1255, 256}}));
}

TEST(Sound, EndlessSongSoundsAsTheGuideSays) {
  const Sides round = renderSong(Round, readBand(Toys));
  EXPECT_EQ(round[0].size(), 176400u);  // four bars, to the sample
  EXPECT_EQ(
      probes(round),
      (std::vector<std::vector<int>>{
          {-163950, 93405, 111576, -227864, 982, -33764}, {-127061, 89415, 39650, -178418, -5250, -8710}}));
}

TEST(Sound, Mp3LosesNoTimeAtEitherEnd) {
  const Sides round = renderSong(Round, readBand(Toys));
  const std::vector<std::int16_t> heard = decode(encodeMp3(round));
  ASSERT_EQ(heard.size(), round[0].size() * 2);
  double error = 0, energy = 0;
  for (std::size_t i = 0; i < heard.size(); ++i) {
    const double wanted = round[i % 2][i / 2];
    error += std::pow(heard[i] / 32767. - wanted, 2);
    energy += wanted * wanted;
  }
  EXPECT_LT(error, energy / 100);
}

TEST(Sound, MistakesNameTheirLine) {
  const Band band = readBand(Toys);
  const std::string head = "track a toy\n";
  const std::tuple<std::string, int, std::string> songs[] = {
      {"track a kazoo\npart A\n a | C4 |\nplay A", 1, "unknown voice \"kazoo\""},
      {head + "part A\n b | C4 |", 3, "there is no track b"},
      {head + "part A\n a | C |", 3, "the first note of a line needs an octave"},
      {head + "part A\n a | - C4 |\nplay A", 3, "\"-\" has no note before it"},
      {head + "part A\n a | % |", 3, "\"%\" has no bar before it"},
      {head + "part A\n a | [C4 D |", 3, "a \"[\" without its \"]\""},
      {head + "track b toy\npart A\n a | C4 |\n b | C4 | . |", 3, "part A: b and a differ in length"},
      {head + "play B", 2, "there is no part B"},
      {head + "speed 3", 2, "unknown word \"speed\""},
  };
  for (auto& [text, line, message] : songs) {
    try {
      renderSong(text, band);
      ADD_FAILURE() << message;
    } catch (const Mistake& mistake) {
      EXPECT_EQ(mistake.what(), message);
      EXPECT_EQ(mistake.line, line) << message;
    }
  }
}
