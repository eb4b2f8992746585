#include "rules/hazards/BackBoardManager.h"

#include "base/Log.h"
#include "engine/core/MathUtil.h"

namespace hazards {

using board::GemCoord;
using board::GemEffect;
using core::MathUtil::getRandomIntByRange;

std::span<const Hazard::Kind> BackBoardManager::kinds() {
  static constexpr Kind kinds[] = {
      {.keyword = "board",
       .element = "BackBoardObj",
       .clock = Kind::Turns,
       .attributes = "type=kind count=most hp=hp round=for damage=hurt backHP=pay numMin=least numMax=most",
       .trigger = triggerWith<BackBoardManager, &BackBoardManager::makeBackBoards>,
       .choices = "0 1 2 3 4",
       .untimed = "0 3",
       .list = "DeBuffrList"}};
  return kinds;
}

ModelBackBoard* BackBoardManager::at(Cell cell) const {
  for (const Board& board : boards_)
    if (board->cell_ == cell) return board.get();
  return nullptr;
}

bool BackBoardManager::isLocked(Cell cell) const {
  auto* board = at(cell);
  return board && board->locks();
}

bool BackBoardManager::callsHelp(const board::ModelGem& gem) const {
  auto* board = at(gem.cell);
  return board && !board->canMove();
}

void BackBoardManager::makeBackBoards(const tables::HazardData& data) {
  bool falls = ModelBackBoard(data.type, {}, 0, 0, Outcome(data)).canMove();
  for (int count = getRandomIntByRange(data.numMin, data.numMax + 1, arena_.random); count > 0; --count) {
    std::vector<Cell> free;
    for (int row = 0; row < (falls ? 1 : GemCoord::rowMax); ++row)
      for (int col = 0; col < GemCoord::colMax; ++col)
        if (!at({row, col})) free.push_back({row, col});
    if (free.empty()) return;
    Cell cell = free[std::size_t(arena_.random.below(int(free.size())))];
    if (!makeBackBoardDirectly(cell, data.type, data.hp, data.round, Outcome(data))) return;
  }
}

bool BackBoardManager::makeBackBoardDirectly(Cell cell, int type, int hp, int rounds, Outcome outcome) {
  auto board = base::make<ModelBackBoard>(type, cell, hp, rounds, std::move(outcome));
  if (!ModelBackBoard::isType(type) || !GemCoord::isCellValid(cell) || at(cell) ||
      (board->canMove() && cell.row == GemCoord::rowMax - 1)) {
    base::log("battle: back board of type {} refused at row {}, column {}", type, cell.row, cell.col);
    return false;
  }
  boards_.push_back(board);
  arena_.send(SYNC_MODEL_BACKBOARD_VIEW_ADDED, *board);
  board_.show({.what = GemEffect::HazardAppears, .cell = cell});
  return true;
}

void BackBoardManager::strike(std::span<const Cell> range) {
  for (Cell cell : range) {
    Board board = at(cell);
    if (!board) continue;
    --board->hp_;
    board->events.send(ModelBackBoard::Event::Hit);
    if (board->hp_ <= 0) breakBoard(board);
  }
}

void BackBoardManager::breakBoard(Board board) {
  remove(board);
  arena_.onBackBoardBroken(board->type);
  const int before = onRoundRemoveCount_++;
  if (onMastered) onMastered(Success::BackBoard, before, board->position());
  board->outcome.reward(arena_, board->position());
}

void BackBoardManager::remove(const Board& board) {
  std::erase(boards_, board);
  board->events.send(ModelBackBoard::Event::Gone);
}

void BackBoardManager::onTurnEnded() {
  onRoundRemoveCount_ = 0;
  auto fromBottom = boards_;  // from the bottom up, so that falling boards don't meet in one cell
  std::stable_sort(fromBottom.begin(), fromBottom.end(), [](auto& a, auto& b) { return a->cell_.row > b->cell_.row; });
  std::vector<Board> expired;
  for (const Board& board : fromBottom)
    if (advance(*board)) expired.push_back(board);
  for (const Board& board : expired) remove(board);
  doNightcapDamage();
  removeGems(expired);
}

// Lets the board fall, if its type does. Otherwise counts it down, and returns true if the countdown is over.
bool BackBoardManager::advance(ModelBackBoard& board) {
  if (board.canMove()) {
    fall(board);
    return false;
  }
  --board.rounds_;
  board.events.send(ModelBackBoard::Event::Counts);
  return board.rounds_ <= 0;
}

// Moves the board down by one cell, even if another one is there.
void BackBoardManager::fall(ModelBackBoard& board) {
  ++board.cell_.row;
  board.events.send(ModelBackBoard::Event::Falls);
  if (board.cell_.row < GemCoord::rowMax - 1) return;
  std::erase(boards_, &board);  // in the bottom row it can't be broken any more
  arena_.boardTime.after(ModelBackBoard::kFall, [this, self = Board(&board)] {
    self->events.send(ModelBackBoard::Event::Gone);
    self->outcome.punish(arena_, self->position());
  });
}

// While there is a nightcap, all back boards do damage each turn.
void BackBoardManager::doNightcapDamage() {
  auto isNightcap = [](const Board& board) { return board->type == ModelBackBoard::BACKBOARD_NIGHTCAP; };
  if (std::none_of(boards_.begin(), boards_.end(), isNightcap)) return;
  for (const Board& board : boards_) {
    board->events.send(ModelBackBoard::Event::Shakes);
    board->outcome.sufferDamage(arena_, board->position());
  }
}

// Each expired board removes its gem and punishes the player. A nightcap punishes twice: when it expires, and when it
// removes its gem. But if other kinds expire in the same turn, a nightcap doesn't remove its gem.
void BackBoardManager::removeGems(const std::vector<Board>& expired) {
  bool othersExpired = false;
  for (const Board& board : expired)
    if (board->type == ModelBackBoard::BACKBOARD_NIGHTCAP)
      board->outcome.punish(arena_, board->position());
    else
      othersExpired = true;
  for (const Board& board : expired) {
    bool isNightcap = board->type == ModelBackBoard::BACKBOARD_NIGHTCAP;
    auto* gem = board_.gem(board->cell_);
    if ((isNightcap && othersExpired) || !gem || gem->isRemoving) continue;
    GemEffect::What effects[] = {GemEffect::GoldPlateExpires, GemEffect::WardrobeExpires, GemEffect::NightcapExpires};
    board_.show({.what = effects[isNightcap ? 2 : board->type - 1], .cell = board->cell_});
    board_.blasts.cancelAsNormal(*gem);
    board->outcome.punish(arena_, board->position());
  }
}

}  // namespace hazards
