#pragma once
// One battle: the board, the lane, what the level does to the player, and who judges. `tick` and `endTurn` are the two
// pages on which one reads the whole game.
//
//   Battle::prepare(life, stage, level, Mode::Campaign, [](base::Ref<Battle> battle) { … });   // none: no such level
//   battle->resume(Hold::Start);      // it is made standing
//   battle->tick(milliseconds);       // once a frame
//
// Views read it whenever they draw, and listen to its events; they change nothing but through what the player may do:
// `board->changeGemPos`, `board->suns.take`, `board->eyeTips.doEyeTips`, `powers.use`, `judge.doRebornHandle`.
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

// Why a battle, or a part of it, stands. It goes on when nobody holds it any more.
enum class PauseReason {
  Start,   // from its making to the end of the banner
  Guide,   // a script; it lets go of the board alone when the player has to move
  Menu,    // pause menu, help
  Offer,   // something is sold
  Hammer,  // the player picks a cell to strike
  Result,
};
enum Part : unsigned {
  Board = 1,
  Lane = 2,
  Rest = 4,  // hazards, wishes, suns, judge, cool-downs, super time
  Whole = Board | Lane | Rest
};

// What a flight carries. It is on its way for `time` ms of the battle. Soldiers and hits on a base end where the
// drawing has that side's place for them.
struct Flight {
  enum What { Soldier, BaseHit, UnitHit } what;
  Side side;  // the side whose soldier flies, or the side that is hit
  arena::Spot from;
  int time;
  base::Point to = {};  // where a hit on a unit lands
};

// What a battle between two devices hands to the other side. A function that is left out means that this device does it
// itself.
struct VersusHooks {
  // This device decides where units stand, what hurts them and when they die.
  bool decides = true;
  // Takes the kinds of soldiers that set out, also those that wishes have brought.
  std::function<void(std::vector<int>)> troops;
  std::function<void(const arena::CastRequest&)> cast;
  std::function<void(Side)> onBaseFell;
};

class Battle : public arena::Arena {
 public:
  struct Options : arena::Arena::Options {
    base::Ref<Career> career;  // none: nothing is kept
    VersusHooks hooks;
    // The run of the challenge that this battle is; none in other battles.
    std::optional<challenge::ChallengeManager> run;
  };
  // Events for the views. Those of the battle's parts are declared with the parts.
  static constexpr core::Event<bool> SYNC_GEM_BATTLE_PAUSED{"syncgembattlepaused"};  // whether the whole battle stands
  static constexpr core::Event<Result> SYNC_OPEN_FORM_BATTLE_RESULT{"sync_open_form_battle_resault"};
  static constexpr core::Event<> SYNC_GOALS_CHANGED{"sync_goals_changed"};  // judge.goals()
  static constexpr core::Event<const Flight&> SYNC_FLIGHT{"sync_flight"};
  static constexpr core::Event<int, base::Point> SYNC_UNIT_HIT{"sync_unit_hit"};  // the damage; its number rises there
  static constexpr core::Event<> SYNC_ALL_HIT{"event_bomb_hell_special_match"};   // a white flash

  // Reads the level and all that can appear in it, with what the profile says. Answers once, with none when the level
  // can't be read.
  static void prepare(
      const base::Life& life, int stage, int level, Mode::Kind mode, std::function<void(base::Ref<Battle>)> done,
      VersusHooks hooks = {}, const std::vector<int>& items = {});  // packed for a run of the challenge

  explicit Battle(Options options);
  void onCreate() override;
  void clear() override;

  void tick(int milliseconds);

  void pause(PauseReason who, unsigned parts = Whole);
  void resume(PauseReason who, unsigned parts = Whole);
  bool runs(Part part) const;
  bool isGamePaused() const { return !runs(Board) && !runs(Lane) && !runs(Rest); }
  // Whether the part is seen to stand still. Under the banner and the result it stands, but its figures still move.
  bool isStill(Part part) const;

  // The player has no moves left, and nobody on the lane who could still win.
  bool isHopeless() const;

  int playerBaseHp() const;  // at most; research counts
  void refillBase();
  bool isEnemyBaseGoal() const;  // it is the goal to break the germs' gate
  bool isLostByLeaving() const;  // in the campaign, once a turn is over
  int starsWon() const { return stars ? stars->completeCount() : 0; }

  std::optional<hazards::GemSceneAIManager> hazards;
  std::optional<JudgeStarManager> stars;  // not in all modes
  std::optional<WinLossManager> judge;
  Powers powers;
  StatisticsManager statistics;
  const base::Ref<Career> career;
  const VersusHooks hooks;
  const std::optional<challenge::ChallengeManager> run;
  std::optional<challenge::TimeFragmentManager> fragments;

  // --- What the parts tell, and ask for ---
  void onCellsHit(std::span<const Cell> cells) override;
  bool isCellLocked(Cell cell) const override;
  void onGemCleared(int color, int subType) override;
  void onSpecialGemMade(int color, int subType) override;
  void onGemAdded(board::ModelGem& gem) override;
  void onMatchesFound() override;
  void onMatchCleared(arena::MatchKind matchKind, int color, base::Point at) override;
  void onCombosChanged(int count) override;
  void onTurnEnded() override { endTurn(); }
  void onBoardShuffled() override;
  int itemCount(int item) const override { return career->itemCount(item); }
  void useItem(int item) override { career->useItem(item); }
  bool isCombosSuperUsing() const override { return has(profile::ItemConst::CHALLENGE_ITEM_ID_COMBOS_SUPER); }
  bool isSuperManTime() const override { return powers.superTime.isSuperTimeOn(); }
  bool useMagic(int mana) override { return lane->mana.useMagic(mana); }
  void addSun(bool small) override;
  void summon(const arena::Summons& who) override;
  void hurtBase(Side side, int damage, arena::Spot from) override;
  void onBackBoardBroken(int kind) override;
  void sendTroops(std::vector<int> kinds) override;
  void cast(const arena::CastRequest& request) override;
  void hurtMarked(int mark, int damage, base::Point from) override;
  bool decides() const override { return hooks.decides; }
  double soldierStrengthening() const override { return run ? run->strengthening : 0; }
  void onEnemyMet(int kind) override { career->unitMet(kind); }
  void onUnitDied(int type, int mark, Side side, base::Point at) override;
  void onBaseHurt(Side side, double hp) override;
  void onBaseFell(Side side) override;

 private:
  bool isEndless() const;  // not of the campaign
  bool has(int item) const { return run && run->has(item); }
  void beginRun();
  void endTurn();
  void hurt(lane::ModelLanx& unit, int damage);

  base::Ref<board::GemMapData> ownBoard_;
  base::Ref<lane::LanxManager> ownLane_;
  std::array<unsigned, 3> holds_{};  // for each part, one bit for each `PauseReason` that stops it
};

}  // namespace battle
