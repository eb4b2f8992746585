/*
 * Sums the cleared gems of one color over subtypes 0 through `LType`; absent keys add zero.
 */
#include "rules/battle/StatisticsManager.h"

#include "rules/board/ModelGem.h"

namespace battle {

int StatisticsManager::getCancelGemByType(int type) const {
  int sum = 0;
  for (int subType = 0; subType <= board::ModelGem::LType; ++subType)
    sum += count(cancelled, board::ModelGem::getGemKey(type, subType));
  return sum;
}

}  // namespace battle
