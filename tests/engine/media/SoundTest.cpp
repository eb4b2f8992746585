/*
 * Checks what a listener would hear. Files with clicks at 0 and 1000 ms are played while the mixer
 * records, and the times of the clicks in the recording are compared with a calculated timetable.
 * Time passes in advance(), 10 ms at a stretch, with file, mixer and timer events delivered after
 * each stretch. The expected times count from the call that starts the recording.
 */
#include "Recording.h"
#include "Sandbox.h"
#include "base/Random.h"
#include "engine/config/Config.h"
#include "engine/media/SoundManager.h"
#include "platform/files/Request.h"
#include "platform/time/Timers.h"

using media::SoundManager;
using platform::Mixer;

namespace {

struct Sounds : Sandbox {
  void SetUp() override {
    Sandbox::SetUp();
    config::Config::RES_ROOT = "./";
    std::ifstream in(VELBROOK_ROOT "/tests/engine/media/clicks.mp3", std::ios::binary);  // clicks at 0 and 1000 ms
    std::string clicks((std::istreambuf_iterator<char>(in)), {});
    for (const char* file :
         {"bgs/bgs_gem_drag", "bgs/bgs_hurt_2", "bgs/bgs_combos_8", "bgm/bgm_battle", "bgm/bgm_battle_lose",
          "bgm/bgm_title"})
      put("music/" + std::string(file) + ".mp3", clicks);
    Mixer::open();
  }
  void TearDown() override {
    SoundManager::destroy();
    Mixer::close();
    Sandbox::TearDown();
  }

  void advance(int milliseconds) {
    for (; milliseconds > 0; milliseconds -= 10) {
      platform::Clock::step(10);
      deliverEvents();
    }
  }
  // Background loads are finished first, so that Request::deliver can answer them in the same
  // round.
  void deliverEvents() {
    platform::Request::finishBackgroundWork();
    Mixer::deliver();
    platform::Timers::runDue();
    platform::Request::deliver();
  }
  void loadEffects() {
    bool loaded = false;
    sounds().initSoundEffects([&] { loaded = true; });
    for (int i = 0; i < 80; ++i) deliverEvents();
    ASSERT_TRUE(loaded);  // though most files are missing
  }
  std::vector<int> onsets() {
    Mixer::record("");
    return Recording(recordingFile()).onsets();
  }
  std::string recordingFile() const { return (folder / "heard.wav").string(); }
  static SoundManager& sounds() { return SoundManager::getInstance(); }
};

}  // namespace

TEST_F(Sounds, PlayAtMostTwoOfOneKindIn200Ms) {
  loadEffects();
  Mixer::record(recordingFile());
  for (int i = 0; i < 3; ++i) {
    // The third request, at 120 ms, is dropped because those at 0 and 60 are less than 200 ms old.
    // At 200 ms the first one no longer counts.
    sounds().playBGSCached("bgs_gem_drag");
    advance(60);
  }
  advance(20);
  sounds().clearBgsPools();  // the sound has to be decoded again
  sounds().playBGSCached("bgs_gem_drag");
  advance(100);
  // A combo of 12 uses the sound for 8, the one combo file that exists here.
  sounds().playCombosBgs(12);
  advance(100);
  for (int i = 0; i < 3; ++i) {
    // With `true` the limit doesn't apply, so 400, 460 and 520 are heard.
    sounds().playBGSCached("bgs_combos_8", true);
    advance(60);
  }
  sounds().setSoundEffectVolume(0);
  sounds().playBGSCached("bgs_gem_drag");
  advance(60);
  // Each sound that isn't dropped starts exactly when it is requested.
  EXPECT_EQ(onsets(), (std::vector{0, 60, 200, 300, 400, 460, 520}));
}

TEST_F(Sounds, VariantsKeepTheirIntervalAndNeverRepeat) {
  constexpr int kInterval = 600, kTimes = 50;
  base::Random::views().seed(1);  // this generator chooses one of the four hurt sounds
  loadEffects();                  // only one of them exists
  Mixer::record(recordingFile());
  // 300 requests at 100 ms leave room for 50 starts, on multiples of 600. A start is heard if the
  // one existing sound is chosen, on average 50 / 4 times.
  for (int i = 0; i < kTimes * kInterval / 100; ++i) {
    sounds().playBGSCached("bgs_hurt_1");
    advance(100);
  }
  int last = -2 * kInterval, count = 0;
  for (int onset : onsets()) {
    if (onset % kInterval == 1000 % kInterval) continue;  // the second click of the file
    EXPECT_EQ(onset % kInterval, 0);
    // Two starts just 600 ms apart would mean that the same sound was chosen twice in a row.
    EXPECT_GT(onset, last + kInterval);
    last = onset;
    ++count;
  }
  EXPECT_GT(count, kTimes / 8);
}

TEST_F(Sounds, LoudPeaksAreCompressedSmoothly) {
  auto tone = std::make_shared<platform::Sound>();
  // The samples are constant, so the output may only rise as voices are added. Twelve of them sum
  // up to 96000, far above the 16-bit limit of 32767.
  tone->samples.assign(platform::Sound::kRate, 8000);
  Mixer::record(recordingFile());
  std::int16_t last = 0;
  for (int voices = 1; voices <= 12; ++voices) {
    platform::Voices::start(tone, 0, 1, 1);
    advance(20);
  }
  Mixer::record("");
  for (std::int16_t sample : Recording(recordingFile()).samples) {
    EXPECT_GE(sample, last);
    last = std::max(last, sample);
  }
  EXPECT_GT(last, 32000);
}

TEST_F(Sounds, MusicContinuesAfterAPause) {
  sounds().playGameBGM();
  deliverEvents();
  Mixer::record(recordingFile());
  advance(500);
  sounds().pauseBGM();
  sounds().pauseBGM();  // has no further effect
  advance(1000);
  sounds().resumeBGM();
  advance(550);
  // The music resumes at 1500 from position 500, so the click at position 1000 comes 500 ms later.
  EXPECT_EQ(onsets(), (std::vector{0, 2000}));
}

TEST_F(Sounds, MenuMusicContinuesWhereItStopped) {
  auto play = [&](auto tune, int milliseconds) {
    tune();
    deliverEvents();
    advance(milliseconds);
  };
  Mixer::record(recordingFile());
  play([] { sounds().playLogInBGM(); }, 500);
  play([] { sounds().playBattleResultBGM(false); }, 2000);  // this tune lasts 1100 ms
  play([] { sounds().playLogInBGM(); }, 300);
  // The result tune starts at 500 and ends at 1600. One step of 10 ms later the menu music goes on
  // from position 500, so its second click comes at 2110 and, as it repeats after 1100 ms, its
  // first at 2210. The request at 2500 doesn't restart it.
  const std::vector expected{0, 500, 1500, 2110, 2210}, heard = onsets();
  ASSERT_EQ(heard.size(), expected.size());
  constexpr int kMixerBlockMs = 20;  // ms that the mixer computes at a time
  for (std::size_t i = 0; i < heard.size(); ++i) EXPECT_NEAR(heard[i], expected[i], kMixerBlockMs);
}

TEST_F(Sounds, PauseDimsOnlyTheCurrentMusic) {
  auto loudest = [this](auto play) {
    Mixer::record(recordingFile());
    play();
    deliverEvents();
    advance(500);
    Mixer::record("");
    return std::ranges::max(Recording(recordingFile()).samples);
  };
  const int fullLoudness = loudest([] { sounds().playGameBGM(); });
  sounds().dimBGM(true);
  // The music stands at about 500 ms, so 1100 more make certain that a click is in the recording.
  EXPECT_LT(loudest([this] { advance(1100); }), fullLoudness);
  EXPECT_GE(loudest([] { sounds().playLogInBGM(); }), fullLoudness);
}

TEST_F(Sounds, MusicRequestedDuringAPauseStartsAfterIt) {
  sounds().playGameBGM();
  deliverEvents();
  advance(500);
  sounds().pauseBGM();
  Mixer::record(recordingFile());
  sounds().playLogInBGM();
  advance(300);
  sounds().setBgmVolume(0);
  sounds().resumeBGM();
  advance(500);  // plays silently
  sounds().setBgmVolume(1);
  advance(700);
  sounds().stopBGM();
  advance(1500);
  // The music starts at 300, when the pause ends, and its first click is silent. The click at
  // position 1000 is heard at 1300, and the repeated first one at 1400.
  EXPECT_EQ(onsets(), (std::vector{1300, 1400}));
}
