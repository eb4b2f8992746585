#pragma once
// What the player can do beside swapping: magics for mana, items from his stock. Each cools down on the battle's clock.
#include <array>

#include "rules/board/GemMapData.h"

namespace battle {

class Battle;

class TickSuperManTimeManager {
 public:
  static constexpr int TOTAL_SUPER_MAN_TIME = 20000, kWord = 750;  // ms; the word drops first
  static constexpr core::Event<> EVENT_ADD_SUPER_MAN_TIME_PARTICLE{"event_add_super_man_time_particle"},
      EVENT_REMOVE_SUPER_MAN_TIME_PARTICLE{"event_remove_super_man_time_particle"},
      kSuperTimeBanner{"event_super_man_time_word"};

  explicit TickSuperManTimeManager(arena::Arena& arena) : arena_(arena) {}
  bool isSuperTimeOn() const { return left_ > 0 && word_ <= 0; }
  bool startSuperManTime();  // false: it is on already
  void resetSuperManTime() { left_ = left_ > 0 ? TOTAL_SUPER_MAN_TIME : 0; }
  void tick(int milliseconds);
  bool isSuperManTimeStop = false;  // the guide holds super time

 private:
  arena::Arena& arena_;
  int left_ = 0, word_ = 0;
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
    CellDice,  // this one and the next exist only in versus battles
    CellTrumpet,
    Count
  };
  enum class Answer {
    Done,
    Locked,  // in this level
    CoolingDown,
    ManaLacking,
    ItemLacking,
    NoNormalCell,     // nothing on the board to change
    NoMovesLeft,      // nor a hammer: nobody could use the cells
    NoSoldiers,       // of the player, on the ground
    SummonForbidden,  // in this level
    SuperTimeAlready,
    Busy,  // the board isn't at rest, the hammer was in hand, or the battle is decided
    UsedUp,
  };
  static constexpr int kFlight = 500, kBlow = 550;  // ms of the battle

  explicit Powers(Battle& battle);

  // For the hammer this only begins the strike: the next cell that the player picks is struck. With the hammer in hand
  // it is only put away.
  Answer use(Power power);
  // Whether guide and usage log hear of a use that was answered so. Of what changes cells they do also when nothing was
  // changed.
  static bool isTold(Power power, Answer answer);
  bool isOpen(Power power) const;   // magics come with the first levels
  int cost(Power power) const;      // mana
  int itemOf(Power power) const;    // -1: a magic
  int coolDown(Power power) const;  // ms in all
  int coolDownLeft(Power power) const { return left_[power]; }
  bool isUsedUp(Power power) const;  // for this versus battle
  // The gems that will be changed when the flight to them has arrived.
  const board::Gems& targets() const { return targets_; }

  bool isKnockingHammer() const { return hammer_; }
  void putHammerAway();      // unless it is coming down
  void cancelKnockHammer();  // in any case; a blow that has begun falls at once, and counts
  bool knock(arena::Cell cell);

  void tick(int milliseconds);

  TickSuperManTimeManager superTime;
  int freeItemUses = 0;  // uses of items that cost nothing, granted by the guide

 private:
  struct Row;
  static const Row& row(Power power);
  // The player's level of this line, from 0; -1 when it isn't researched, or doesn't count in this battle.
  int level(int tech) const;
  Answer refusal(Power power) const;
  bool canStirBoard() const;  // by a move, or with a hammer
  Answer act(Power power);
  bool change(int count, bool byMagic);
  int getCellChangeMagicCount() const;
  void changeGemToSpecialByMagicOrItemAction(const board::Gems& gems, bool byMagic);
  board::GemMapData::Change draw();
  void spend(Power power);
  void throwDice();

  Battle& battle_;
  std::array<int, Count> left_{}, uses_{};
  board::Gems targets_;
  bool hammer_ = false;
  base::Ref<board::ModelGem> struck_;  // while the blow is in the air
};

}  // namespace battle
