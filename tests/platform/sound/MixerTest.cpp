/*
 * Checks the mixer's output sample by sample. The `Mixing` tests move the clock by hand: they
 * start sounds, let `play` carry the clock and the mixer forward, and compare what `recorded`
 * reads back from the mixer's recording. `recorded` comes last in a test, since it redirects the
 * recording before it opens the file. The `SoundDevice` tests run in real time instead, with SDL's
 * disk driver as the device, and poll for results. They open the mixer themselves, after the
 * environment variables that choose the driver are set.
 */
#include <fcntl.h>
#include <sys/stat.h>

#include <csignal>

#include "Recording.h"
#include "Sandbox.h"

using namespace platform;

namespace {

constexpr double kSample = 1000. / Sound::kRate;  // ms

struct Mixing : Sandbox {
  void SetUp() override {
    Sandbox::SetUp();
    start_ = Clock::now();
    Mixer::open();
    Mixer::record(file());
  }
  void TearDown() override {
    Mixer::close();
    Sandbox::TearDown();
  }
  std::string file() const { return (folder / "heard.wav").string(); }
  // Advances the clock until the mixer has played this many more samples per channel. Half a sample is added, so that
  // rounding can't lose one.
  void play(int samples) {
    passed_ += samples;
    // The target is a total counted from `start_`, not a sum of steps, so rounding errors don't
    // add up: after two calls of play(1) the clock stands at 2.5 samples.
    Clock::step((passed_ + 0.5) * kSample - (Clock::now() - start_));
    Mixer::deliver();
  }
  std::vector<int> recorded() {  // samples of the left channel, without the mixer's amplification
    constexpr double kAmplification = 1.41;
    Mixer::record("");
    Recording all(file());
    std::vector<int> left;
    // Left and right samples alternate. Rounding undoes the cut to whole numbers: 150 * 1.41 is
    // recorded as 211 or 212, and both give 150 again.
    for (std::size_t i = 0; i < all.samples.size(); i += 2)
      left.push_back(int(std::lround(all.samples[i] / kAmplification)));
    return left;
  }
  // A sound with the samples 100, 200 and so on, in both channels.
  static std::shared_ptr<const Sound> stairs(int count) {
    auto sound = std::make_shared<Sound>();
    for (int i = 1; i <= count; ++i) sound->samples.insert(sound->samples.end(), 2, std::int16_t(i * 100));
    return sound;
  }

  base::Scope scope;

 private:
  double start_ = 0;
  int passed_ = 0;
};

// Plays into a file or a pipe instead of the real sound device, in real time.
struct SoundDevice : Sandbox {
  void SetUp() override {
    Sandbox::SetUp();
    Clock::runByItself();
    setenv("SDL_AUDIODRIVER", "disk", 1);
    setenv("SDL_DISKAUDIOFILE", played().c_str(), 1);
  }
  void TearDown() override {
    Mixer::close();
    unsetenv("SDL_AUDIODRIVER");
    Sandbox::TearDown();
  }
  std::string played() const { return (folder / "played").string(); }
  template <class Condition>
  static bool await(Condition&& happens) {
    constexpr int kMaxWaits = 1000;  // times 10 ms
    // Gives up after about 10 s. The condition is asked once more at the end, so it has to stay
    // true once it is.
    for (int i = 0; i < kMaxWaits && !happens(); ++i) std::this_thread::sleep_for(std::chrono::milliseconds(10));
    return happens();
  }
};

}  // namespace

TEST_F(Mixing, RepeatsFromTheGivenStartAndReportsTheEndOnce) {
  int ends = 0;
  auto sound = stairs(4);
  // A start at 2.5 plays from sample 2, counted from 0: 300 at volume 0.5 is recorded as 150, then
  // 400 as 200. The second run begins there again, not at 0.
  auto channel = Channel::start(scope, sound, 2.5 * kSample, 2, 0.5, [&] { ++ends; });
  play(1);
  EXPECT_NEAR(channel->position(), 3 * kSample, 1e-6);
  play(1);
  EXPECT_NEAR(channel->position(), 2 * kSample, 1e-6);  // the repetition
  // Leaves only the last sample of the second run, so the end comes within the next three samples.
  // The second `play(3)` would reveal a repeated report.
  channel->seek(3.5 * kSample);
  EXPECT_EQ(ends, 0);
  play(3);
  play(3);
  EXPECT_EQ(ends, 1);
  EXPECT_EQ(recorded(), (std::vector{150, 200, 200, 0, 0, 0, 0, 0}));
}

TEST_F(Mixing, FadesTakeTheirTimeAndEndTheSound) {
  constexpr int kFadeSamples = 1000, kPart = 100;
  auto steady = std::make_shared<Sound>();
  steady->samples.assign(20 * kFadeSamples, 10000);
  auto channel = Channel::start(scope, steady, 0, 1, 0);
  auto pass = [&] {
    for (int i = 0; i < kFadeSamples * 3 / 2; i += kPart) play(kPart);
  };
  channel->setVolume(0.8, kFadeSamples * kSample);
  pass();
  channel->fadeOut(kFadeSamples * kSample);
  // Dropping the channel mustn't cut a fade-out that has begun, though otherwise it stops the
  // sound.
  channel = nullptr;
  pass();
  std::vector<int> all = recorded();
  for (std::size_t i = 0; i < all.size(); ++i) {
    // Each pass lasts 1500 samples: 1000 of fading, then 500 at the final level. The full level is
    // 10000 * 0.8 = 8000, so a sample changes by 8: sample 250 is about 2000, sample 1750 about
    // 6000.
    int position = std::min(int(i) % (kFadeSamples * 3 / 2), kFadeSamples);
    EXPECT_NEAR(all[i], i < all.size() / 2 ? position * 8 : (kFadeSamples - position) * 8, 20) << i;
  }
  Mixer::deliver();
  EXPECT_EQ(steady.use_count(), 1);
}

TEST_F(Mixing, PausingAllSoundsDoesntClick) {
  constexpr int kLoud = 10000, kPart = 735, kStep = kLoud / 100;
  auto steady = std::make_shared<Sound>();
  steady->samples.assign(20 * kPart, kLoud);
  auto channel = Channel::start(scope, steady);
  play(kPart);
  for (bool paused : {true, false}) {
    Mixer::pause(paused);
    play(kPart);
    play(kPart);
  }
  // Five parts of time have passed, so a smaller position shows that the sound stood still during
  // the pause instead of running on silently.
  EXPECT_LT(channel->position(), 5 * kPart * kSample);
  std::vector<int> all = recorded();
  EXPECT_EQ(*std::ranges::min_element(all), 0);
  for (std::size_t i = 1; i < all.size(); ++i) EXPECT_NEAR(all[i], all[i - 1], kStep) << i;
}

TEST_F(Mixing, ReportsNoEndAfterAStopOrTheEndOfItsScope) {
  int ends = 0;
  auto ended = [&] { ++ends; };
  auto stopped = Channel::start(scope, stairs(2), 0, 1, 1, ended);
  auto forgotten = Channel::start(scope, stairs(9), 0, 1, 1, ended);
  base::Scope over;
  // This handle stays alive, so only the end of `over` can withhold the report.
  auto silenced = Channel::start(over, stairs(2), 0, 1, 1, ended);
  play(1);
  stopped->stop();
  forgotten = nullptr;  // a sound stops when its channel is deleted
  over.end();
  play(2);
  EXPECT_EQ(ends, 0);
  // Three first steps of 100 make 300. The 200 is the second step of a single sound, and the 0
  // shows that `forgotten`, whose third step would be 300, is silent.
  EXPECT_EQ(recorded(), (std::vector{300, 200, 0}));
}

TEST_F(Mixing, LimitsVoicesAndTheRangeOfSamples) {
  auto loud = std::make_shared<Sound>();
  loud->samples = {30000, -30000};
  std::vector<base::Ref<Channel>> channels;
  while (auto channel = Channel::start(scope, loud)) channels.push_back(channel);
  EXPECT_EQ(channels.size(), 32u);
  EXPECT_FALSE(Channel::start(scope, nullptr));
  // The sound is one sample long, so this ends all 32 voices and frees them, though `channels`
  // still holds their handles.
  play(1);
  EXPECT_TRUE(Channel::start(scope, loud));
  Mixer::record("");
  // The sum, 32 * 30000, is far outside 16 bits and has to be clamped, not wrapped. The file is
  // read raw, as `recorded` would scale the values and drop the right channel.
  EXPECT_EQ(Recording(file()).samples, (std::vector<std::int16_t>{32767, -32768}));
}

TEST_F(Mixing, PlaysMusicEquallyFromAnyPosition) {
  Files::setFolders(VELBROOK_ROOT "/package", folder);
  auto tune = Sound::fromMp3(Files::read(Files::Place::Installation, "music/bgm/bgm_battle_win.mp3").value());
  ASSERT_TRUE(tune && tune->tune);
  constexpr int kPart = 3000, kFar = 200000;
  const int length = int(tune->tune->size() / 2);
  auto channel = Channel::start(scope, tune, 0, 2);
  play(length);
  play(kPart);  // the repetition
  channel->setVolume(0);
  play(kPart);
  channel->setVolume(1);
  play(kPart);
  channel->seek((kFar + 0.5) * kSample);
  play(kPart);
  channel = nullptr;
  auto other = Channel::start(scope, tune, (kFar + 0.5) * kSample);
  play(kPart);
  std::vector<int> all = recorded();
  ASSERT_EQ(int(all.size()), length + 5 * kPart);
  auto part = [&](int from) { return std::vector(all.begin() + from, all.begin() + from + kPart); };
  // Guards the comparisons below, because two silent stretches would be equal too.
  EXPECT_GT(std::ranges::max(part(kFar)), 1000);
  EXPECT_EQ(part(length), part(0));
  EXPECT_EQ(part(length + kPart), std::vector(kPart, 0));
  // The music ran on while its volume was 0: what is heard next is the third part, not the second.
  EXPECT_EQ(part(length + 2 * kPart), part(2 * kPart));
  EXPECT_EQ(part(length + 3 * kPart), part(kFar));
  EXPECT_EQ(part(length + 4 * kPart), part(kFar));
}

TEST_F(Mixing, RejectsInvalidSoundFiles) {
  for (std::string_view bytes : {"", "no sound at all", "\xFF\xFB\x90\x64", "ID3\x04\x00\x00\x7F\x7F\x7F\x7F"})
    EXPECT_FALSE(Sound::fromMp3(base::asBytes(bytes)));
}

// If the system's sound service restarts, the open device stops. Here the device is a pipe, which its reader closes.
TEST_F(SoundDevice, IsReopenedAfterItHasStopped) {
  signal(SIGPIPE, SIG_IGN);
  mkfifo(played().c_str(), 0600);
  // Opening a pipe for writing waits for a reader, so the reader comes before `Mixer::open`.
  // O_NONBLOCK keeps this call from waiting for a writer in turn.
  const int reader = open(played().c_str(), O_RDONLY | O_NONBLOCK);
  Mixer::open();
  auto silence = std::make_shared<Sound>();
  silence->samples.resize(Sound::kRate * 2);
  const std::uint32_t voice = Voices::start(silence, 0, 1, 1);
  EXPECT_TRUE(await([&] { return Voices::position(voice) > 0; }));
  // The name goes before the reader does, so whatever appears there afterwards was made by the
  // reopened device.
  std::filesystem::remove(played());
  close(reader);
  EXPECT_TRUE(await([&] { return std::filesystem::exists(played()); }));
  Mixer::close();
  signal(SIGPIPE, SIG_DFL);
}

TEST_F(SoundDevice, FadesOutBeforeItIsClosed) {
  constexpr int kLoud = 10000, kMaxStep = kLoud / 100;
  auto steady = std::make_shared<Sound>();
  steady->samples.assign(Sound::kRate * 20, kLoud);
  Mixer::open();
  const std::uint32_t voice = Voices::start(steady, 0, 1, 1);
  EXPECT_TRUE(await([&] { return Voices::position(voice) > 50; }));
  Mixer::fadeOut();
  // Follows the fade-out at once and mustn't cut it short, which the steps between neighbouring
  // samples would show.
  Voices::stop(voice);
  Mixer::close();
  std::ifstream in(played(), std::ios::binary);
  const std::string bytes((std::istreambuf_iterator<char>(in)), {});
  std::vector<std::int16_t> samples(bytes.size() / 2);
  std::memcpy(samples.data(), bytes.data(), samples.size() * 2);
  const auto loud = std::ranges::find_if(samples, [](int sample) { return sample > kLoud; });
  ASSERT_NE(loud, samples.end());
  EXPECT_EQ(samples.back(), 0);
  for (auto next = loud + 1; next != samples.end(); ++next) EXPECT_NEAR(*next, *(next - 1), kMaxStep);
}
