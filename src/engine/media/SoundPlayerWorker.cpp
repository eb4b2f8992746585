/*
 * Keeps the file bytes of each effect and decodes them at the first play, after which the decoded
 * sound is reused.
 */
#include "engine/media/SoundPlayerWorker.h"

namespace media {

void SoundPlayerWorker::command(const platform::Worker::Message& message) {
  const std::string& task = std::get<std::string>(message.at(0));
  if (task == TASK_SET_VOLUME_SOUND_EFFECT) {
    volume_ = std::get<double>(message.at(1));
  } else if (task == TASK_CLEAR_SOUND_EFFECT_POOL) {
    // The bytes stay, so the next play decodes the effect again.
    decoded_.clear();
  } else if (task == TASK_LOAD_SOUND_BYTEARRAY) {
    bytes_[std::get<std::string>(message.at(1))] = std::get<base::Bytes>(message.at(2));
  } else if (task == TASK_PLAY_SOUND_EFFECT && volume_ > 0) {
    const std::string& name = std::get<std::string>(message.at(1));
    // An unknown name leaves a null entry, which is filled once its bytes have arrived.
    auto& sound = decoded_[name];
    if (auto file = bytes_.find(name); !sound && file != bytes_.end()) sound = platform::Sound::fromMp3(file->second);
    if (sound) platform::Voices::start(sound, 0, 1, volume_);
  }
}

}  // namespace media
