#pragma once
// All sound of the game: tracks of music, and effects by name, at most two starts of one name in 200 ms. What is heard
// often has several voices under its first name, and a time of its own between them.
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

  void playLogInBGM();             // the menu's, which goes on where it stopped; also follows a battle's result
  void playGameBGM(int tune = 0);  // the level's
  void playBattleResultBGM(bool isWin);
  void stopBGM();
  void pauseBGM();  // a track asked for while paused begins when the music goes on
  void resumeBGM();

  void dimBGM(bool dimmed);  // while the game pauses; the next tune is as loud as ever

  bool playBGSCached(const std::string& kind, bool ignoreLimit = false);  // false: it came too soon
  void playCombosBgs(int combos);
  void clearBgsPools();
  void initSoundEffects(std::function<void()> done = {});  // their files, one after another

  void setBgmVolume(double volume);          // 0: runs on silently
  void setSoundEffectVolume(double volume);  // 0: nothing starts

 private:
  void playBGM(const std::string& file, int plays, double from = 0);
  void start();
  void leave();
  void glide();
  double trackVolume() const;
  void loadEffect(std::size_t next, std::function<void()> done);

  platform::Worker worker_{[] { return makeLogic(); }};
  static std::unique_ptr<platform::Worker::Logic> makeLogic();
  std::map<std::string, int> starts_;  // of effects, in the present window
  struct Heard {
    double last = -std::numeric_limits<double>::infinity();
    int voice = 0;
  };
  std::map<std::string, Heard> heard_;

  std::string file_;  // of the track that plays, or is about to
  std::shared_ptr<const platform::Sound> track_;
  base::Ref<platform::Channel> channel_;
  base::Scope loading_, all_;
  int playsLeft_ = 1;
  double place_ = 0, menuPlace_ = 0;  // ms, where the track begins next, and the menu's
  double musicVolume_ = 1, effectVolume_ = 1;
  bool paused_ = false, dimmed_ = false;
};

}  // namespace media
