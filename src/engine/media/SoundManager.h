#pragma once
// Plays the music and the sound effects of the game. An effect is skipped if it has just been played. Some frequent
// effects have several variants, and `playBGSCached` picks another one each time.
#include <functional>
#include <limits>
#include <map>
#include <memory>
#include <string>

#include "base/Scope.h"
#include "platform/sound/Sound.h"
#include "platform/sound/Worker.h"

namespace media {

class SoundManager {
 public:
  static SoundManager& getInstance();
  static void destroy();

  void playLogInBGM();             // the menu's music; continues where it stopped
  void playGameBGM(int tune = 0);  // `tune`: number of the level's music
  void playBattleResultBGM(bool isWin);
  void stopBGM();
  void pauseBGM();  // music that is chosen during the pause starts when `resumeBGM` is called
  void resumeBGM();
  double positionOfBGM() const;  // in ms; 0 if no music is playing

  void dimBGM(bool dimmed);  // lowers the volume while a battle is paused; starting other music resets it

  bool playBGSCached(const std::string& kind, bool ignoreLimit = false);  // false if skipped
  void playCombosBgs(int combos);
  void clearBgsPools();
  void initSoundEffects(std::function<void()> done = {});  // loads their files

  void setBgmVolume(double volume);          // at 0, music continues silently
  void setSoundEffectVolume(double volume);  // at 0, effects aren't started

 private:
  void playBGM(const std::string& file, int plays, double from = 0);
  void start();
  void fadeOut();
  void fadeToVolume();
  double trackVolume() const;

  platform::Worker worker_{[] { return makeLogic(); }};
  static std::unique_ptr<platform::Worker::Logic> makeLogic();
  std::map<std::string, int> recentStarts_;  // starts of each effect in the current period of 200 ms
  struct LastStart {
    double time = -std::numeric_limits<double>::infinity();
    int variant = 0;
  };
  std::map<std::string, LastStart> lastStarts_;

  std::string file_;  // the music that plays or is being loaded
  std::shared_ptr<const platform::Sound> track_;
  base::Ref<platform::Channel> channel_;
  base::Scope loading_, scope_;
  int plays_ = 1;
  double position_ = 0, menuPosition_ = 0;  // where the current music and the menu's music will continue, in ms
  double musicVolume_ = 1, effectVolume_ = 1;
  bool paused_ = false, dimmed_ = false;
};

}  // namespace media
