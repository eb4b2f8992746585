#pragma once
// Decodes and starts sound effects on a thread of its own. A message consists of a task and its arguments.
#include <map>

#include "platform/sound/Sound.h"
#include "platform/sound/Worker.h"

namespace media {

class SoundPlayerWorker : public platform::Worker::Logic {
 public:
  static constexpr const char *TASK_PLAY_SOUND_EFFECT = "PlaySE",  // argument: name
      *TASK_LOAD_SOUND_BYTEARRAY = "LoadSoundBytes",               // arguments: name, bytes
          *TASK_SET_VOLUME_SOUND_EFFECT = "SetVolumeSE", *TASK_CLEAR_SOUND_EFFECT_POOL = "ClearSEPool";

  void command(const platform::Worker::Message& message) override;

 private:
  std::map<std::string, base::Bytes> bytes_;
  std::map<std::string, std::shared_ptr<const platform::Sound>> decoded_;
  double volume_ = 1;
};

}  // namespace media
