#include "engine/media/SoundManager.h"

#include <algorithm>

#include "base/Log.h"
#include "engine/core/GameEnds.h"
#include "engine/core/Util.h"
#include "engine/loading/FileLoader.h"
#include "engine/loading/ResourcePaths.h"
#include "engine/media/SoundPlayerWorker.h"
#include "platform/files/Files.h"
#include "platform/files/Request.h"

namespace media {
namespace {

constexpr int kEndless = 999, kMostStarts = 2;
constexpr double kWindow = 200;  // ms

constexpr const char* kEffects[] = {
    "bgs_btn_pressed",
    "bgs_purchase_success",
    "bgs_gem_land",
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
    "bgs_cut_in",
    "bgs_cut_out",
    "bgs_ui_box_slide",
    "bgs_turn_page",
    "bgs_gem_drag",
    "bgs_gem_eye_tips",
    "bgs_demon_die",
    "bgs_locked",
    "bgs_stamp"};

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

void SoundManager::playLogInBGM() { playBGM("bgm/bgm_title.mp3", kEndless); }
void SoundManager::playGameBGM() { playBGM("bgm/bgm_battle.mp3", kEndless); }
void SoundManager::playBattleResultBGM(bool isWin) {
  playBGM(isWin ? "bgm/bgm_battle_win.mp3" : "bgm/bgm_battle_lose.mp3", 1);
}

void SoundManager::playBGM(const std::string& file, int plays) {
  stopBGM();
  playsLeft_ = plays;
  auto sound = std::make_shared<std::shared_ptr<const platform::Sound>>();
  platform::inBackground(
      loading_,
      [sound, path = loading::getMusicFile(file)] {
        auto bytes = platform::Files::read(platform::Files::Place::Installation, path);
        if (bytes) *sound = platform::Sound::decode(*bytes);
        if (!*sound) base::log("no music in {}", path);
      },
      [this, sound] {
        track_ = *sound;
        pausedAt_ = 0;
        if (!paused_) start(0);
      });
}

void SoundManager::start(double from) {
  if (!track_) return;
  channel_ = platform::Channel::start(
      all_, track_, 0, playsLeft_, musicVolume_, [this] { channel_ = nullptr, track_ = nullptr; });
  if (channel_) channel_->seek(from);
}

void SoundManager::stopBGM() {
  loading_.restart();
  if (channel_) channel_->stop();
  channel_ = nullptr;
  track_ = nullptr;
}

void SoundManager::pauseBGM() {
  if (std::exchange(paused_, true) || !channel_) return;
  pausedAt_ = channel_->position();
  channel_->stop();
  channel_ = nullptr;
}

void SoundManager::resumeBGM() {
  if (!std::exchange(paused_, false)) return;
  start(pausedAt_);
}

void SoundManager::playBGSCached(const std::string& kind, bool ignoreLimit) {
  if (!ignoreLimit) {
    int& count = starts_[kind];
    if (count == 0) core::Util::callFunctionDelay(all_, kWindow, [this, kind] { starts_[kind] = 0; });
    if (++count > kMostStarts) return;
  }
  if (effectVolume_ > 0) worker_.send({std::string(SoundPlayerWorker::TASK_PLAY_SOUND_EFFECT), kind});
}

void SoundManager::playCombosBgs(int combos) {
  playBGSCached("bgs_combos_" + std::to_string(std::clamp(combos, 1, 8)));
}

void SoundManager::clearBgsPools() { worker_.send({std::string(SoundPlayerWorker::TASK_CLEAR_SOUND_EFFECT_POOL)}); }

void SoundManager::initSoundEffects(std::function<void()> done) { loadEffect(std::size(kEffects), std::move(done)); }

void SoundManager::loadEffect(std::size_t next, std::function<void()> done) {
  if (next == 0) {
    if (done) done();
    return;
  }
  std::string name = kEffects[next - 1];
  loading::load(
      all_, loading::getMusicFile("bgs/" + name + ".mp3"), loading::Kind::Bytes,
      [this, name, next, done = std::move(done)](const loading::Content& content) {
        if (content.good)
          worker_.send({std::string(SoundPlayerWorker::TASK_LOAD_SOUND_BYTEARRAY), name, content.bytes});
        loadEffect(next - 1, done);
      });
}

void SoundManager::setBgmVolume(double volume) {
  musicVolume_ = volume;
  if (channel_) channel_->setVolume(volume);
}

void SoundManager::setSoundEffectVolume(double volume) {
  effectVolume_ = volume;
  worker_.send({std::string(SoundPlayerWorker::TASK_SET_VOLUME_SOUND_EFFECT), volume});
}

}  // namespace media
