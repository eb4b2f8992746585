/*
 * Ties the board, the lane, the hazards, the stars and the judge into one battle. News from the
 * board and the lane arrives in the functions that start with `on`, which keep the statistics and
 * tell the parts that need to know. Orders such as `summon`, `cast` and `sendTroops` go the other
 * way, to the lane or to a hook that takes them over. Effects with a delay wait on `laneTime` or
 * `boardTime`. `onCreate` has to run first, because the other functions use the parts that it
 * creates.
 */
#include "rules/battle/Battle.h"

namespace battle {

using lane::Arrival;

Battle::Battle(Options o)
    : Arena(o),
      powers(*this),
      career(o.career ? o.career : base::make<Career>()),
      hooks(std::move(o.hooks)),
      run(std::move(o.run)) {}

void Battle::onCreate() {
  pause(PauseReason::Start);
  ownLane_ = base::make<lane::LanxManager>(*this);
  lane = ownLane_.get();
  // The enemy's base gets at least 1 hit point, even if the level gives it none.
  lane->createModelBase(std::max(1, mode.baseHp ? mode.baseHp : scene().enemyBaseHP), Side::Left);
  lane->createModelBase(playerBaseHp(), Side::Right);
  ownBoard_ = base::make<board::GemMapData>(*this);
  board = ownBoard_.get();
  // The hazards need the finished board and lane, and `beginRun` in turn adds to the hazards, so
  // this order must stay.
  hazards.emplace(*this, *board, *lane);
  if (mode.stars) stars.emplace(*this, *board);
  judge.emplace(*this);
  if (run) beginRun();
}

// Applies the items that the player has chosen for this challenge run. Some have no effect in levels without special
// rules.
void Battle::beginRun() {
  using Item = profile::ItemConst;
  constexpr int kAlways = 10000;
  if (has(Item::CHALLENGE_ITEM_ID_TIME_FRAG)) fragments.emplace(*this);
  if (has(Item::CHALLENGE_ITEM_ID_BOMB_GUY)) {
    tables::HazardData wish;
    wish.start = 10000;     // ms
    wish.interval = 25000;  // ms
    wish.ratio = kAlways;
    wish.time = 20000;  // ms
    wish.rangeBegin = wish.rangeEnd = 3;
    wish.successSoldier = profile::Soldier::BigEater;
    hazards->addPrincess(wish);
  }
  if (!hazards->special) return;
  hazards->special->challengeItemScoreGainRatio = run->challengeItemScoreGainRatio();
  hazards->special->isChallengeItemGhostDancerUsing = has(Item::CHALLENGE_ITEM_ID_GHOST_DANCER);
}

// --- Each frame, and the end of a turn ---

void Battle::tick(int milliseconds) {
  // Keeps the battle alive until the frame ends, even if a listener drops the last other reference
  // to it.
  base::Ref<Battle> self(this);
  if (runs(Whole) && board->clickEnable() && board->steps.canMove()) statistics.thinkingTime += milliseconds;
  if (runs(Lane)) lane->tick(milliseconds);
  // A board that is over goes on ticking even while it is paused.
  if (runs(Board) || board->isOver()) board->tick(milliseconds);
  // Checked only now, so if the lane or the board has just paused the rest, it already stands
  // still in this frame.
  if (!runs(Rest)) return;
  board->suns.tick(milliseconds);
  hazards->tick(milliseconds);
  powers.tick(milliseconds);
  judge->tick(milliseconds);
}

// Blasts may have cleared more gems since the last `onMatchesFound`, so stars and hazards check the board once more.
// The rest of the order matters as well: stars are counted before the judge decides about a win, and the judge decides
// before the soldiers are sent. New hazards come last, so the turn that has just ended doesn't count for them.
void Battle::endTurn() {
  // A turn that ends while some part is paused, as in a lesson that lets only the board run, isn't
  // counted.
  if (runs(Whole)) ++statistics.turns;
  if (stars) stars->onMatchesFound();
  for (const auto& hazard : hazards->all) hazard->onMatchesFound();
  if (stars) stars->onTurnEnded();
  for (const auto& hazard : hazards->all) hazard->onTurnEnded();
  judge->onTurnEnded();
  board->gemToLanx.roundHandler();
  if (judge->result() == Result::None) hazards->onTurnEnded();
  send(board::GemMapData::SYNC_ONE_TURN_PAST_EVENT);
}

// --- Pausing ---

void Battle::pause(PauseReason reason, unsigned parts) {
  // Each reason has its own bit: `Hammer` is number 4, so pausing `Lane | Rest` for it adds 16 to
  // the entries 1 and 2 and leaves the board's entry 0 alone. The event is only sent when the last
  // running part stops.
  bool wasPaused = isGamePaused();
  for (unsigned part = 0; part < pauseReasons_.size(); ++part)
    if (parts & 1u << part) pauseReasons_[part] |= 1u << unsigned(reason);
  if (!wasPaused && isGamePaused()) send(SYNC_GEM_BATTLE_PAUSED, true);
}

// Takes back this one reason, so a part that has another one stays paused. A reason is a bit and
// not a count: however often it was given, one call removes it.
void Battle::resume(PauseReason reason, unsigned parts) {
  bool wasPaused = isGamePaused();
  for (unsigned part = 0; part < pauseReasons_.size(); ++part)
    if (parts & 1u << part) pauseReasons_[part] &= ~(1u << unsigned(reason));
  if (wasPaused && !isGamePaused()) send(SYNC_GEM_BATTLE_PAUSED, false);
}

bool Battle::runs(Part part) const {
  for (unsigned i = 0; i < pauseReasons_.size(); ++i)
    if (part & 1u << i && pauseReasons_[i]) return false;
  return true;
}

// Bits 0 and 5 are ignored, which makes a mask of 33. A part with only these looks alive; with the
// menu open as well, its bits are 37, so 4 is left and it looks frozen.
bool Battle::isShownFrozen(Part part) const {
  constexpr unsigned kAnimatedReasons = 1u << unsigned(PauseReason::Start) | 1u << unsigned(PauseReason::Result);
  for (unsigned i = 0; i < pauseReasons_.size(); ++i)
    if (part & 1u << i && pauseReasons_[i] & ~kAnimatedReasons) return true;
  return false;
}

bool Battle::takesMoves() const { return runs(Board) && board->clickEnable() && powers.targets().empty(); }

bool Battle::isHopeless() const { return !board->steps.canMove() && board->clickEnable() && !lane->hasSoldiers(); }

// --- Bases ---

int Battle::playerBaseHp() const {
  return mode.baseHp ? mode.baseHp : base::addSaturating(options.playerHp, techs->playerMaxHpStrengthen());
}

bool Battle::isEnemyBaseGoal() const {
  return mode.isVersus() || (!isOutsideCampaign() && scene().winRequirementData.type == WinLossManager::BreakBase);
}

bool Battle::isLostByLeaving() const { return !mode.isVersus() && !isOutsideCampaign() && board->totalTurnCount() > 0; }

bool Battle::isOutsideCampaign() const {
  return hazards::GemSceneAIManager::judgeStageBattleInfiniteChallengeByStageIndex(options.stage);
}

void Battle::refillBase() {
  auto* base = lane->baseOf(Side::Right);
  base->setHp(playerBaseHp());
  base->dispatchBaseHpEvent();
}

// Each hit on the enemy's base can anger the joker who sits on it. The hit that destroys the base doesn't count, nor do
// hits after the battle has been decided.
void Battle::onBaseHurt(Side side, double hp) {
  bool hitCounts = hp > 0 && judge->result() == Result::None;
  if (side == Side::Left && hitCounts && hazards->special) hazards->special->onEnemyBaseHurt();
}

// With a hook, the fall is only reported, and the judge isn't told here. Otherwise the left base
// is the enemy's, so its fall is a win.
void Battle::onBaseFell(Side side) {
  if (hooks.onBaseFell) return hooks.onBaseFell(side);
  if (judge) judge->decide(side == Side::Left ? Result::Won : Result::Lost);
}

// --- Called by the board ---

void Battle::onCellsHit(std::span<const Cell> cells) {
  for (const auto& hazard : hazards->all) hazard->onCellsHit(cells);
}

bool Battle::isCellLocked(Cell cell) const {
  return std::ranges::any_of(hazards->all, [cell](const auto& hazard) { return hazard->isCellLocked(cell); });
}

bool Battle::callsHelp(const board::ModelGem& gem) const {
  return std::ranges::any_of(hazards->all, [&gem](const auto& hazard) { return hazard->callsHelp(gem); });
}

void Battle::onGemCleared(int color, int subType) {
  ++statistics.cancelled[board::ModelGem::getGemKey(color, subType)];
  for (const auto& hazard : hazards->all) hazard->onGemCleared(color);
  send(SYNC_GOALS_CHANGED);
}

void Battle::addSun(bool small) { lane->mana.addOneSunToMp(small ? lane::MpManager::Small : lane::MpManager::FromSky); }

void Battle::onSpecialGemMade(int color, int subType) {
  ++statistics.created[board::ModelGem::getGemKey(color, subType)];
}

void Battle::onBackBoardBroken(int kind) {
  ++statistics.brokenBackBoards[kind];
  send(SYNC_GOALS_CHANGED);
}

void Battle::onGemAdded(board::ModelGem& gem) {
  if (fragments) fragments->onGemAdded(gem);
}

void Battle::onMatchesFound() {
  using Fragments = challenge::TimeFragmentManager;
  // The time is added once the fragment has landed. Unlike stars and hazards, fragments aren't
  // checked again in `endTurn`.
  if (fragments && fragments->onMatchesFound())
    laneTime.after(
        Fragments::kFlightMs, [this] { judge->increaseTimeRemain(Fragments::TIME_FRAGMENT_CANCEL_GET_TIME); });
  if (stars) stars->onMatchesFound();
  for (const auto& hazard : hazards->all) hazard->onMatchesFound();
}

void Battle::onMatchCleared(arena::MatchKind matchKind, base::Point at) {
  if (hazards->special) hazards->special->onMatchCleared(matchKind, at);
  for (const auto& hazard : hazards->all) hazard->onMatchCleared(matchKind);
}

void Battle::onCombosChanged(int count) {
  statistics.highestCombos = std::max(statistics.highestCombos, count);
  for (const auto& hazard : hazards->all) hazard->onCombosChanged(count);
}

// --- Soldiers, magic and damage on the lane ---

// The first soldier enters immediately, and each of the others a second after the one before.
void Battle::sendTroops(std::vector<int> kinds) {
  if (hooks.sendTroops) return hooks.sendTroops(std::move(kinds));
  for (std::size_t i = 0; i < kinds.size(); ++i)
    laneTime.after(int(i) * 1000, [this, kind = kinds[i]] { lane->summonSelfSoldier(kind); });
}

// Without a starting point, the soldier arrives immediately. Otherwise the views show a flight of
// 500 ms, and `arrive` runs at its end. A soldier for the room is sent after 300 ms, while the
// flight still has 200 ms to go. Enemies go to the lane in any case.
void Battle::summon(const arena::Summons& summons) {
  constexpr int kTime = 500, kTimeToRoom = 300;
  bool isOwn = summons.side == Side::Right, isSentToRoom = isOwn && hooks.sendTroops;
  auto arrive = [=, this] {
    if (isSentToRoom)
      hooks.sendTroops({summons.kind});
    else if (isOwn)
      lane->summonSelfSoldier(summons.kind, {.appearType = Arrival::Bursts, .specialFlag = summons.flag});
    else
      lane->summonEnemySoldier(summons.kind, {.specialFlag = summons.flag, .isSummon = true});
  };
  if (!summons.from) return arrive();
  send(SYNC_FLIGHT, {Flight::Soldier, summons.side, *summons.from, kTime});
  laneTime.after(isSentToRoom ? kTimeToRoom : kTime, arrive);
}

void Battle::hurtBase(Side side, int damage, arena::Spot from) {
  constexpr int kTime = 600, kBite = 280;  // the sneeze bug bites in the middle of its animation
  send(SYNC_FLIGHT, {Flight::BaseHit, side, from, kTime});
  laneTime.after(kTime + kBite, [this, side, damage] { lane->baseOf(side)->takeDamageDirectly(damage); });
}

// Magic cast by a unit stays on the lane even when a hook takes the other casts.
void Battle::cast(const arena::CastRequest& request) {
  if (hooks.cast && !request.byUnit) return hooks.cast(request);
  lane->syncMagicUsed(request);
}

void Battle::hurt(lane::ModelLanx& unit, int damage) {
  send(SYNC_UNIT_HIT, damage, unit.position());
  lane->doDamageToUnit(unit, damage);
}

// A mark of 0 or more picks a single unit, the front one with that flag; a negative one hurts all
// enemies at once.
void Battle::hurtMarked(int mark, int damage, base::Point from) {
  constexpr int kTime = 500;
  if (mark >= 0) {
    base::Ref<lane::ModelLanx> unit = lane->getFrontSpecialFlagUnit(mark);
    if (!unit) return;
    // Aims at where the unit will be after the flight: from x = 300 with a velocity of -40 a
    // second, that is 280.
    base::Point there = unit->position() + unit->velocity * (kTime / 1000.);
    send(SYNC_FLIGHT, {Flight::UnitHit, Side::Left, from, kTime, there});
    // The reference keeps the object alive during the flight, but the unit may have died on the
    // lane or become impossible to hurt, so both are checked on arrival.
    boardTime.after(kTime, [this, unit, damage] {
      if (unit->canBeHurt() && !unit->isDead()) hurt(*unit, damage);
    });
    return;
  }
  send(SYNC_ALL_HIT);
  if (hazards->special) hazards->special->onAllEnemiesHurt();
  for (const auto& unit : lane->getForceAllUnits(Side::Left)) hurt(*unit, damage);
}

void Battle::onUnitDied(int type, int mark, Side, base::Point at) {
  if (hazards->special) hazards->special->onUnitDied(type, mark, at);
}

}  // namespace battle
