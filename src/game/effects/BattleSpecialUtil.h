#pragma once
// What covers the whole screen for a moment: flashes, the freezing clock and big words above every layer; a magic's
// flash, and a soldier on its way to the lane, below all forms. Each effect ends by itself. Without a stage nothing
// shows, and `done` is called all the same.
#include "engine/input/DisplayUtil.h"
#include "game/effects/Effects.h"

namespace effects {

class BattleSpecialUtil {
 public:
  static void playColorMaskOnScene(
      const base::Life& life, std::uint32_t color = 0x66CCFF, double seconds = 1, Done done = {});
  static void doClockView(const base::Life& life, Done done);  // `done` is called when the clock has run down
  static void doSpecialGemMagicView(const base::Life& life, std::uint32_t effect, base::Point at, Done done = {});
  // The picture of a unit grows where its cells went, and flies on, to the player's base.
  static void soldierAppearEffect(
      const base::Life& life, int unit, base::Point from, base::Point to, bool shadow = false, bool light = false);

  enum Banner { Reborn, Shuffle, SuperTime, LevelUp, Go, Win, Lose, Draw };
  static void wordDropOntoScreenEffect(const base::Life& life, Banner word, Done done);

  static void addFlashMask(platform::Container& parent, const platform::DisplayObject& picture);
  static void shakeScreen(const input::DisplayUtil::Shake& shake = {});
};

}  // namespace effects
