#pragma once
// The player's magics, which cost mana, and items. Each has a cooldown, which runs in battle time.
#include <array>

#include "rules/board/GemMapData.h"

namespace battle {

class Battle;

class TickSuperManTimeManager {
 public:
  // How long super time lasts, and the banner that is shown before it, in ms.
  static constexpr int TOTAL_SUPER_MAN_TIME = 20000, kBannerMs = 750;
  static constexpr core::Event<> EVENT_ADD_SUPER_MAN_TIME_PARTICLE{"event_add_super_man_time_particle"},
      EVENT_REMOVE_SUPER_MAN_TIME_PARTICLE{"event_remove_super_man_time_particle"},
      kSuperTimeBanner{"event_super_man_time_word"};

  explicit TickSuperManTimeManager(arena::Arena& arena) : arena_(arena) {}
  bool isSuperTimeOn() const { return timeLeft_ > 0 && bannerTimeLeft_ <= 0; }
  bool startSuperManTime();  // false: it was already running
  void resetSuperManTime() { timeLeft_ = timeLeft_ > 0 ? TOTAL_SUPER_MAN_TIME : 0; }
  void tick(int milliseconds);
  bool isSuperManTimeStop = false;  // a lesson has paused super time

 private:
  arena::Arena& arena_;
  int timeLeft_ = 0, bannerTimeLeft_ = 0;
};

class Powers {
 public:
  enum Power {
    Freezer,
    Catalyzer,
    Antibiotic,
    CellGenerator,
    KnockHammer,
    SuperTime,
    MagicBottle,
    CellDice,  // only in versus play, like `CellTrumpet`
    CellTrumpet,
    Count
  };
  enum class Answer {
    Done,
    Locked,  // not available yet in this level
    CoolingDown,
    ManaLacking,
    ItemLacking,
    NoNormalCell,     // the board has no plain gem that could become special
    NoMovesLeft,      // neither moves nor hammers are left, so it would be of no use
    SummonForbidden,  // this level allows no soldiers
    SuperTimeAlready,
    Busy,    // gems are moving, the player was holding the hammer, or the battle is over
    UsedUp,  // the limit for versus play is reached
  };
  // In ms of battle time: how long the effect flies to the gems that it changes, and how long the hammer takes to
  // strike.
  static constexpr int kFlightMs = 500, kHammerStrikeMs = 550;

  explicit Powers(Battle& battle);

  // Uses a magic or an item. For the hammer, the player must then choose a cell, which the game passes to `knock`.
  // While the player is holding the hammer, any call only puts it away.
  Answer use(Power power);
  // Whether a use with this result is reported to the guide and to the usage log. These are the successful ones and,
  // for powers that make gems special, those that lacked mana or found no gem. The hammer is never reported.
  static bool isReported(Power power, Answer answer);
  bool isOpen(Power power) const;   // available in this level
  int cost(Power power) const;      // in mana
  int itemOf(Power power) const;    // ID of the item that it uses up; -1: it is a magic
  int coolDown(Power power) const;  // full length in ms
  int coolDownLeft(Power power) const { return timeLeft_[power]; }
  // Whether it was used in this battle. A refunded use doesn't count.
  bool isUsed(Power power) const { return uses_[power] > 0; }
  bool isUsedUp(Power power) const;  // the limit for versus play is reached
  // Whether the power changes cells, which have to be at rest for that.
  bool waitsForBoard(Power power) const;
  // Ends the cooldown of this magic and returns its cost; does nothing if it isn't cooling down. For lessons before a
  // battle: cooldowns are paused there, so the player can use each magic only once.
  void refund(Power magic);
  // The gems that are about to become special, while the effect is flying to them.
  const board::Gems& targets() const { return targets_; }

  bool isHoldingHammer() const { return isHoldingHammer_; }
  void putHammerAway();          // does nothing if the hammer is already striking
  void cancelKnockHammer();      // puts the hammer away; if it is already striking, it hits the gem immediately
  bool knock(arena::Cell cell);  // false: this cell can't be struck now

  void tick(int milliseconds);

  TickSuperManTimeManager superTime;
  int freeItemUses = 0;  // how many items the player can still use for free, granted by a lesson

 private:
  struct Row;
  static const Row& row(Power power);
  // The level that the player has reached in this research, counted from 0. It is -1 if there is none, or if research
  // has no effect in this battle.
  int level(int tech) const;
  Answer refusal(Power power) const;
  bool canStillClearGems() const;  // the player has a move or a hammer left
  Answer act(Power power);
  bool makeGemsSpecial(int count, bool byMagic);
  int getCellChangeMagicCount() const;
  void changeGemToSpecialByMagicOrItemAction(const board::Gems& gems, bool byMagic);
  board::GemMapData::Change drawSpecialKind();
  void spend(Power power);
  void throwDice();

  Battle& battle_;
  std::array<int, Count> timeLeft_{}, uses_{};
  board::Gems targets_;
  bool isHoldingHammer_ = false;
  base::Ref<board::ModelGem> hammerTarget_;  // the gem that the hammer is about to hit
};

}  // namespace battle
