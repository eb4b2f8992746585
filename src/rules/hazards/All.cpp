/*
 * Pairs the kinds of each hazard class with a function that creates it.
 */
#include "rules/hazards/All.h"

#include "rules/hazards/BackBoardManager.h"
#include "rules/hazards/CancelRequireManager.h"
#include "rules/hazards/InfluenzaAndMirageManager.h"

namespace hazards {
namespace {

template <class Type>
Entry entry() {
  // Captures nothing, so it converts to the plain function pointer in `Entry`.
  auto make = [](arena::Arena& arena, board::GemMapData& board) -> std::unique_ptr<Hazard> {
    return std::make_unique<Type>(arena, board);
  };
  return {Type::kinds(), make};
}

}  // namespace

std::span<const Entry> entries() {
  // Static, because the returned span refers to this array.
  static const Entry all[] = {
      entry<CancelRequireManager>(), entry<BackBoardManager>(), entry<InfluenzaAndMirageManager>()};
  return all;
}

}  // namespace hazards
