/*
 * Plays one piece of music at a time and decides which sound effects may start. Music goes from
 * `playBGM` through a background load to `start`, which opens the channel; `fadeOut` releases the
 * channel and remembers its position, so that `resumeBGM` or the menu's music can continue there.
 * Effects are limited here, but decoded and started by a `SoundPlayerWorker`, which gets messages
 * with the names, bytes and volume. `initSoundEffects` has to deliver the bytes of an effect
 * before it can be heard.
 */
#include "engine/media/SoundManager.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/Join.h"
#include "base/Log.h"
#include "base/Random.h"
#include "engine/core/GameEnds.h"
#include "engine/core/Util.h"
#include "engine/loading/FileLoader.h"
#include "engine/loading/ResourcePaths.h"
#include "engine/media/SoundPlayerWorker.h"
#include "platform/files/Background.h"
#include "platform/files/Files.h"
#include "platform/time/Clock.h"

namespace media {
namespace {

constexpr int kEndless = 999, kMaxStarts = 2;
constexpr double kWindowMs = 200;  // ms in which an effect starts at most `kMaxStarts` times
constexpr double kDimmedVolume = 0.4;
constexpr double kFadeMs = 300;  // ms for fading music, which would click if it stopped abruptly
constexpr const char* kMenuTune = "bgm/bgm_title.mp3";

constexpr const char* kEffects[] = {
    "bgs_btn_pressed",
    "bgs_purchase_success",
    "bgs_gem_land",
    "bgs_gem_land_2",
    "bgs_gem_land_3",
    "bgs_combos_1",
    "bgs_combos_2",
    "bgs_combos_3",
    "bgs_combos_4",
    "bgs_combos_5",
    "bgs_combos_6",
    "bgs_combos_7",
    "bgs_combos_8",
    "bgs_gem_special_comeout",
    "bgs_gem_stripe_explosion",
    "bgs_gemL_explosion",
    "bgs_gem_colorful_explosion",
    "bgs_cell_generator",
    "bgs_cell_hammer",
    "bgs_word_drop_screen",
    "bgs_clock_view",
    "bgs_ice_broke",
    "bgs_antibio",
    "bgs_bomb_explosion_1",
    "bgs_bomb_explosion_2",
    "bgs_hurt_1",
    "bgs_hurt_2",
    "bgs_hurt_3",
    "bgs_hurt_4",
    "bgs_gate_hit",
    "bgs_gate_hit_2",
    "bgs_gate_hit_3",
    "bgs_gate_hit_4",
    "bgs_gate_fall",
    "bgs_cheer",
    "bgs_flower_hit",
    "bgs_joker_alarm",
    "bgs_star_1",
    "bgs_star_2",
    "bgs_star_3",
    "bgs_star_alarm",
    "bgs_star_lost",
    "bgs_sun",
    "bgs_coin",
    "bgs_coin_2",
    "bgs_coin_3",
    "bgs_pause",
    "bgs_resume",
    "bgs_cut_in",
    "bgs_cut_out",
    "bgs_ui_box_slide",
    "bgs_turn_page",
    "bgs_gem_drag",
    "bgs_gem_eye_tips",
    "bgs_demon_die",
    "bgs_stamp"};

// Sound effects that are played often. They need a certain time between two starts. Some have several variants, and the
// same one is never played twice in a row.
struct FrequentEffect {
  const char* name;
  double minInterval;  // minimum time between two starts, in ms
  std::vector<std::string> variants = {};
  bool inOrder = false;  // plays the variants in order instead of at random
};
// `minInterval` for all other effects. If one started twice at the same time, it would only sound louder.
constexpr double kMinInterval = 60;

// Rows are found by the requested name, not by their variants: a request for "bgs_hurt_2" matches
// no row, so it uses `kMinInterval` and plays exactly that file.
const std::vector<FrequentEffect> kFrequentEffects = {
    {"bgs_hurt_1", 600, {"bgs_hurt_1", "bgs_hurt_2", "bgs_hurt_3", "bgs_hurt_4"}},
    {"bgs_gem_land", 70, {"bgs_gem_land", "bgs_gem_land_2", "bgs_gem_land_3"}},
    {"bgs_gate_hit", 900, {"bgs_gate_hit", "bgs_gate_hit_2", "bgs_gate_hit_3", "bgs_gate_hit_4"}},
    {"bgs_gem_special_comeout", 300},
    {"bgs_sun", 120},
    {"bgs_joker_alarm", 3000},
    {"bgs_flower_hit", 1200},
    {"bgs_star_1", 300},
    {"bgs_star_2", 300},
    {"bgs_star_3", 300},
    {"bgs_star_lost", 300},
    {"bgs_coin", 95, {"bgs_coin", "bgs_coin_2", "bgs_coin_3"}, true}};

std::unique_ptr<SoundManager>& instance() {
  static std::unique_ptr<SoundManager> manager;
  return manager;
}

}  // namespace

SoundManager& SoundManager::getInstance() {
  if (!instance()) instance() = std::make_unique<SoundManager>();
  core::atGameEnd(&SoundManager::destroy);
  return *instance();
}

void SoundManager::destroy() { instance() = nullptr; }

std::unique_ptr<platform::Worker::Logic> SoundManager::makeLogic() { return std::make_unique<SoundPlayerWorker>(); }

void SoundManager::playLogInBGM() {
  // If the menu's music already plays or is being loaded, it goes on without a restart.
  if (file_ != kMenuTune) playBGM(kMenuTune, kEndless, menuPosition_);
}
void SoundManager::playGameBGM(int tune) {
  playBGM(tune > 0 ? fmt::format("bgm/bgm_battle_{}.mp3", tune) : "bgm/bgm_battle.mp3", kEndless);
}
void SoundManager::playBattleResultBGM(bool isWin) {
  playBGM(isWin ? "bgm/bgm_battle_win.mp3" : "bgm/bgm_battle_lose.mp3", 1);
}

void SoundManager::playBGM(const std::string& file, int plays, double from) {
  // This must come first, because it saves the position of the old music by means of `file_` and
  // `position_`, which are overwritten below.
  stopBGM();
  dimmed_ = false;
  file_ = file;
  plays_ = plays;
  position_ = from;
  // A holder that both functions share: the first fills it in the background, and the second
  // passes the result on to the members. It stays null if the file can't be read or decoded.
  auto sound = std::make_shared<std::shared_ptr<const platform::Sound>>();
  platform::inBackground(
      loading_,
      [sound, path = loading::getMusicFile(file)] {
        auto bytes = platform::Files::read(platform::Files::Place::Installation, path);
        if (bytes) *sound = platform::Sound::fromMp3(std::move(*bytes));
        if (!*sound) base::log("cannot read the music {}", path);
      },
      [this, sound] {
        track_ = *sound;
        // During a pause the track is only kept, and `resumeBGM` starts it.
        if (!paused_) start();
      });
}

// Music that starts at its beginning has its full volume immediately; music that continues somewhere is faded in.
void SoundManager::start() {
  if (!track_) return;
  // When all plays are over, the menu's music follows, for example after the tune of a battle
  // result. `file_` is cleared first, since `playLogInBGM` does nothing while it names the menu's
  // music.
  channel_ = platform::Channel::start(scope_, track_, 0, plays_, position_ > 0 ? 0 : trackVolume(), [this] {
    file_.clear();
    channel_ = nullptr;
    playLogInBGM();
  });
  // Music that continues was started silently above, so the jump to its position can't be heard.
  // With `position_` 12000 it goes to 12 s and then rises to its volume within `kFadeMs`.
  if (!channel_ || position_ <= 0) return;
  channel_->seek(position_);
  fadeToVolume();
}

void SoundManager::fadeOut() {
  // Without a channel, `position_` keeps its value. So if music is stopped during a pause, the
  // position saved by `pauseBGM` still counts.
  if (!channel_) return;
  position_ = channel_->position();
  channel_->fadeOut(kFadeMs);
  channel_ = nullptr;
}

void SoundManager::stopBGM() {
  // Drops a load that is still under way. Otherwise its late result would replace the music chosen
  // after it.
  loading_.restart();
  fadeOut();
  // Has to follow `fadeOut`, which updates `position_`, and precede the clearing of `file_`.
  if (file_ == kMenuTune) menuPosition_ = position_;
  file_.clear();
  track_ = nullptr;
}

void SoundManager::pauseBGM() {
  // `file_` and `track_` are kept, so `resumeBGM` can continue without loading the file again.
  paused_ = true;
  fadeOut();
}

void SoundManager::resumeBGM() {
  // Without a preceding pause nothing happens; a second `start` would open another channel over
  // the current one.
  if (std::exchange(paused_, false)) start();
}

// `ignoreLimit` skips the limits and the choice of a variant, and such a start isn't recorded. The
// result is also true if the volume is 0 and nothing is sent.
bool SoundManager::playBGSCached(const std::string& kind, bool ignoreLimit) {
  std::string variant = kind;
  if (!ignoreLimit) {
    auto effect = std::find_if(
        kFrequentEffects.begin(), kFrequentEffects.end(), [&](const FrequentEffect& row) { return row.name == kind; });
    double minInterval = effect == kFrequentEffects.end() ? kMinInterval : effect->minInterval;
    LastStart& lastStart = lastStarts_[kind];
    double now = platform::Clock::now();
    // The first request for an effect passes, as its last start is at minus infinity. Skipped
    // requests don't change the time, so they don't extend the wait.
    if (now - lastStart.time < minInterval) return false;
    int& count = recentStarts_[kind];
    // The window opens with the first counted request and is reset by this timer. With an interval
    // of 60 ms, requests at 0 and 70 ms play, the one at 140 ms is the third and is skipped, and
    // one at 210 ms plays again.
    if (count == 0) core::Util::callFunctionDelay(scope_, kWindowMs, [this, kind] { recentStarts_[kind] = 0; });
    if (++count > kMaxStarts) return false;
    if (effect != kFrequentEffects.end() && !effect->variants.empty()) {
      const int variants = int(effect->variants.size());
      // Adds a step from 1 to `variants - 1`, which can't lead back to the same index. With 4
      // variants, the last index 2 and `skipped` 1, the next index is 0. In order, the step is 1.
      const int skipped = effect->inOrder ? 0 : base::Random::views().below(variants - 1);
      lastStart.variant = (lastStart.variant + 1 + skipped) % variants;  // never the same as last time
      variant = effect->variants[std::size_t(lastStart.variant)];
    }
    lastStart.time = now;
  }
  if (effectVolume_ > 0) worker_.send({std::string(SoundPlayerWorker::TASK_PLAY_SOUND_EFFECT), variant});
  return true;
}

void SoundManager::playCombosBgs(int combos) {
  // There are eight sounds, so 12 combos play the eighth.
  playBGSCached("bgs_combos_" + std::to_string(std::clamp(combos, 1, 8)));
}

void SoundManager::clearBgsPools() { worker_.send({std::string(SoundPlayerWorker::TASK_CLEAR_SOUND_EFFECT_POOL)}); }

void SoundManager::initSoundEffects(std::function<void()> done) {
  base::Join join(scope_, "sound effects", std::move(done));
  for (std::string name : kEffects)
    loading::load(
        scope_, loading::getMusicFile("bgs/" + name + ".mp3"), loading::Kind::Bytes,
        [this, name, ended = join.part(name)](const loading::Content& content) {
          // A file that fails is only reported to `join`; the worker doesn't get it and stays
          // silent for that name.
          if (content.good)
            worker_.send({std::string(SoundPlayerWorker::TASK_LOAD_SOUND_BYTEARRAY), name, content.bytes});
          ended(content.good);
        });
  join.go();
}

double SoundManager::positionOfBGM() const { return channel_ ? channel_->position() : 0; }

void SoundManager::setBgmVolume(double volume) {
  musicVolume_ = volume;
  fadeToVolume();
}

void SoundManager::dimBGM(bool dimmed) {
  dimmed_ = dimmed;
  fadeToVolume();
}

void SoundManager::fadeToVolume() {
  // Without a channel there is nothing to fade, and the next `start` reads the new volume from
  // `trackVolume`.
  if (channel_) channel_->setVolume(trackVolume(), kFadeMs);
}

double SoundManager::trackVolume() const { return dimmed_ ? musicVolume_ * kDimmedVolume : musicVolume_; }

void SoundManager::setSoundEffectVolume(double volume) {
  effectVolume_ = volume;
  // The worker has its own copy of the volume, which it uses for each start.
  worker_.send({std::string(SoundPlayerWorker::TASK_SET_VOLUME_SOUND_EFFECT), volume});
}

}  // namespace media
