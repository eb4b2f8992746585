#include "rules/board/GemInitDataManager.h"

namespace board {
namespace {

constexpr int kFree = -1;  // marks a cell that can get any color
// How many arrangements are tried; all of them together take some milliseconds. If half of the gems have the same type,
// usually none of the arrangements is playable, and `shuffle` changes colors instead.
constexpr int kMaxAttempts = 4000;
constexpr int kMaxRecolorings = 100;  // how many times matches are recolored before the next arrangement

bool isPlayable(const Types& types, const Patterns::Locks& locks) {
  return !Patterns::hasMatch(types) && Patterns::hasMove(types, locks);
}

Types chooseColors(const Types& fixed, const Patterns::Locks& locks, base::Random& random) {
  Types types = fixed;
  if (!std::ranges::count(fixed, kFree)) return types;
  for (int attempt = 0; attempt < kMaxAttempts; ++attempt) {
    for (std::size_t i = 0; i < types.size(); ++i)
      types[i] = fixed[i] == kFree ? random.below(ModelGem::kColors) : fixed[i];
    for (int recoloring = 0; recoloring < kMaxRecolorings && Patterns::hasMatch(types); ++recoloring)
      for (Cell cell : Patterns::matchCells(types))
        if (std::size_t i = Patterns::index(cell); fixed[i] == kFree) types[i] = random.below(ModelGem::kColors);
    if (isPlayable(types, locks)) break;
  }
  return types;
}

}  // namespace

Types GemInitDataManager::getStageInitGemDataMap(const std::vector<tables::OpeningCell>& fixed, base::Random& random) {
  Types types;
  types.fill(kFree);
  for (const tables::OpeningCell& cell : fixed)
    if (GemCoord::isCellValid({cell.row, cell.col})) types[Patterns::index({cell.row, cell.col})] = cell.type;
  return chooseColors(types, {}, random);
}

void GemInitDataManager::shuffle(std::span<Gem> gems, const Patterns::Locks& lockedCells, base::Random& random) {
  Types types;
  Patterns::Locks locks;
  for (int attempt = 0; attempt < kMaxAttempts; ++attempt) {
    for (std::size_t left = gems.size(); left > 1; --left)
      std::swap(gems[left - 1], gems[std::size_t(random.below(int(left)))]);
    for (std::size_t i = 0; i < types.size(); ++i) {
      types[i] = gems[i]->type();
      locks[i] = lockedCells[i] || gems[i]->isGemMirage();
    }
    if (isPlayable(types, locks)) return;
  }
  for (std::size_t i = 0; i < types.size(); ++i)
    if (gems[i]->isGemGeneralNormal()) types[i] = kFree;
  types = chooseColors(types, locks, random);
  for (std::size_t i = 0; i < types.size(); ++i)
    if (gems[i]->isGemGeneralNormal()) gems[i]->resetGemType(types[i], ModelGem::Plain);
}

}  // namespace board
