#pragma once
// Effects on the whole screen. Colored flashes, the freezing clock and large banners appear above everything else. The
// image of a magic, and a soldier on the way to the lane, appear below all forms. Each effect removes itself. If an
// image can't be loaded, `done` is still called.
#include "engine/input/DisplayUtil.h"
#include "game/effects/Effects.h"

namespace effects {

class BattleSpecialUtil {
 public:
  static void playColorMaskOnScene(
      const base::Life& life, std::uint32_t color = 0x66CCFF, double seconds = 1, Done done = {});
  static void doClockView(const base::Life& life, Done done);  // `done` is called when the clock's animation has ended
  static void doSpecialGemMagicView(const base::Life& life, std::uint32_t effect, base::Point at, Done done = {});
  // The image of a new soldier grows where its match was cleared, and then flies to the player's base. With a trail,
  // this takes `kSoldierFlight` seconds.
  static constexpr double kGrowth = 0.5, kTrail = 0.4, kToBase = 0.6, kSoldierFlight = kGrowth + kTrail + kToBase;
  static void soldierAppearEffect(
      const base::Life& life, int unit, base::Point from, base::Point to, bool hasTrail = false, bool hasRays = false);

  enum Banner { Reborn, Shuffle, SuperTime, LevelUp, Go, Win, Lose, Draw };
  static void wordDropOntoScreenEffect(const base::Life& life, Banner banner, Done done);

  static void addFlashMask(platform::Container& parent, const platform::DisplayObject& picture);
  static void shakeScreen(const input::DisplayUtil::Shake& shake = {});
};

}  // namespace effects
