#pragma once
// One battle: it owns the board, the lane, the hazards, and the judge who decides about victory and defeat. To see how
// the parts work together, read `Battle::tick` and `Battle::endTurn` first.
//
//   Battle::prepare(life, stage, level, Mode::Campaign, [](base::Ref<Battle> battle) { … });  // null: no such level
//   battle->resume(PauseReason::Start);  // a new battle is paused
//   battle->tick(milliseconds);          // once per frame
//
// Views read the battle's state when they draw, and listen to its events. Apart from pausing the battle, they change it
// only through the functions for the player's actions, such as `board->changeGemPos`, `board->suns.take`,
// `board->eyeTips.doEyeTips`, `powers.use` and `judge->doRebornHandle`.
#include "rules/battle/JudgeStarManager.h"
#include "rules/battle/Powers.h"
#include "rules/battle/WinLossManager.h"
#include "rules/challenge/ChallengeManager.h"
#include "rules/challenge/TimeFragmentManager.h"
#include "rules/hazards/GemSceneAIManager.h"
#include "rules/lane/LanxManager.h"
#include "rules/profile/Codes.h"

namespace battle {

using arena::Mode, arena::Side, arena::Cell;

// Reasons to pause a battle, or a part of it. It runs again once no reason is left.
enum class PauseReason {
  Start,   // before the battle begins or continues: a banner is shown, or the player places heroes
  Guide,   // a lesson is running; it can resume some parts, such as the board for a move
  Menu,    // the pause menu, a help page or a message about a lost connection is open
  Offer,   // the player is asked whether to buy something
  Hammer,  // the player is choosing a cell for the hammer
  Result,  // the battle has been decided
};
enum Part : unsigned {
  Board = 1,
  Lane = 2,
  Rest = 4,  // hazards, wishes, suns, time limit, cooldowns, super time
  Whole = Board | Lane | Rest
};

// An object that the views show flying across the screen. The flight takes `time` ms of battle time. For soldiers and
// for hits on a base, the views know where it ends.
struct Flight {
  enum What { Soldier, BaseHit, UnitHit } what;
  Side side;  // the soldier's side, or the side that is hit
  arena::Spot from;
  int time;
  base::Point to = {};  // only for `UnitHit`: where the flight ends
};

// In online versus play, these functions send what happens in the battle to the room that both devices share. If a
// function is empty, the battle carries out the action itself.
struct VersusHooks {
  // Whether this device decides where units are, how much damage they take and when they die.
  bool decides = true;
  // Called with the kinds of the soldiers that this player sends to the lane: for matches, rewards and items.
  std::function<void(std::vector<int>)> sendTroops;
  std::function<void(const arena::CastRequest&)> cast;
  std::function<void(Side)> onBaseFell;
};

class Battle : public arena::Arena {
 public:
  struct Options : arena::Arena::Options {
    base::Ref<Career> career;  // null: the result isn't saved
    VersusHooks hooks;
    // Items and bonuses for a challenge run; empty in other modes.
    std::optional<challenge::ChallengeManager> run;
  };
  // Events for the views. The parts of the battle declare events of their own.
  static constexpr core::Event<bool> SYNC_GEM_BATTLE_PAUSED{"syncgembattlepaused"};  // whether all parts are paused
  static constexpr core::Event<Result> SYNC_OPEN_FORM_BATTLE_RESULT{"sync_open_form_battle_resault"};
  static constexpr core::Event<> SYNC_GOALS_CHANGED{"sync_goals_changed"};  // `judge->goals()` may have changed
  static constexpr core::Event<const Flight&> SYNC_FLIGHT{"sync_flight"};
  static constexpr core::Event<int, base::Point> SYNC_UNIT_HIT{"sync_unit_hit"};  // damage, and where to show it
  // Two swapped special gems hit all enemies.
  static constexpr core::Event<> SYNC_ALL_HIT{"event_bomb_hell_special_match"};

  // Creates a battle for the player. Loads the level, and takes the player's values from the profile. `done` receives
  // null if the level can't be loaded. `items` are those that the player has chosen for a challenge run.
  static void prepare(
      const base::Life& life, int stage, int level, Mode::Kind mode, std::function<void(base::Ref<Battle>)> done,
      VersusHooks hooks = {}, const std::vector<int>& items = {});

  static Battle* current() { return static_cast<Battle*>(Arena::current()); }  // the battle on the screen, or null

  explicit Battle(Options options);
  void onCreate() override;

  void tick(int milliseconds);

  void pause(PauseReason reason, unsigned parts = Whole);
  void resume(PauseReason reason, unsigned parts = Whole);
  bool runs(Part part) const;
  bool isGamePaused() const { return !runs(Board) && !runs(Lane) && !runs(Rest); }
  // Whether this part should look frozen. While the opening banner or the result is shown, the battle is paused, but
  // its figures keep moving.
  bool isShownFrozen(Part part) const;
  // Whether the player can swap gems now: the board runs and is at rest, and no magic or item is flying to gems. A swap
  // could remove those before they change.
  bool takesMoves() const;

  // Whether the player can hardly win any more: the last turn has ended, and no soldiers are on the lane.
  bool isHopeless() const;

  int playerBaseHp() const;  // maximum hit points, including the bonus from research
  void refillBase();
  bool isEnemyBaseGoal() const;  // whether the goal is to destroy the enemy's base; that always wins the battle
  bool isLostByLeaving() const;  // true in the campaign, once the first turn is over
  int starsWon() const { return stars ? stars->completeCount() : 0; }

  std::optional<hazards::GemSceneAIManager> hazards;
  std::optional<JudgeStarManager> stars;  // empty in modes without stars
  std::optional<WinLossManager> judge;
  Powers powers;
  StatisticsManager statistics;
  const base::Ref<Career> career;
  const VersusHooks hooks;
  const std::optional<challenge::ChallengeManager> run;
  std::optional<challenge::TimeFragmentManager> fragments;

  // --- Called by the parts of the battle ---
  void onCellsHit(std::span<const Cell> cells) override;
  bool isCellLocked(Cell cell) const override;
  bool callsHelp(const board::ModelGem& gem) const override;
  void onGemCleared(int color, int subType) override;
  void onSpecialGemMade(int color, int subType) override;
  void onGemAdded(board::ModelGem& gem) override;
  void onMatchesFound() override;
  void onMatchCleared(arena::MatchKind matchKind, base::Point at) override;
  void onCombosChanged(int count) override;
  void onTurnEnded() override { endTurn(); }
  int itemCount(int item) const override { return career->itemCount(item); }
  void useItem(int item) override { career->useItem(item); }
  bool isCombosSuperUsing() const override { return has(profile::ItemConst::CHALLENGE_ITEM_ID_COMBOS_SUPER); }
  bool isSuperManTime() const override { return powers.superTime.isSuperTimeOn(); }
  bool useMagic(int mana) override { return lane->mana.useMagic(mana); }
  void addSun(bool small) override;
  void summon(const arena::Summons& summons) override;
  void hurtBase(Side side, int damage, arena::Spot from) override;
  void onBackBoardBroken(int kind) override;
  void sendTroops(std::vector<int> kinds) override;
  void cast(const arena::CastRequest& request) override;
  void hurtMarked(int mark, int damage, base::Point from) override;
  bool decides() const override { return hooks.decides; }
  bool isWon() const override { return judge && judge->result() == Result::Won; }
  double soldierStrengthening() const override { return run ? run->strengthening : 0; }
  void onEnemyMet(int kind) override { career->onEnemyMet(kind); }
  void onUnitDied(int type, int mark, Side side, base::Point at) override;
  void onBaseHurt(Side side, double hp) override;
  void onBaseFell(Side side) override;

 private:
  bool isOutsideCampaign() const;
  bool has(int item) const { return run && run->has(item); }
  void beginRun();
  void endTurn();
  void hurt(lane::ModelLanx& unit, int damage);

  base::Ref<board::GemMapData> ownBoard_;
  base::Ref<lane::LanxManager> ownLane_;
  std::array<unsigned, 3> pauseReasons_{};  // for each part, one bit for each `PauseReason` that pauses it
};

}  // namespace battle
