#pragma once
// Counts the combos of a turn, each at least for a moment, and lets the last one fade: quickly once the battle is
// decided, when the patient is looked at.
#include <deque>

#include "base/Value.h"
#include "engine/forms/View.h"
#include "engine/resources/Drawing.h"
#include "rules/board/GemMapData.h"

namespace battleui {

class UICombos : public forms::View {
 public:
  UICombos(const board::GemMapData& board, const resources::Drawing& drawing) : board_(board), drawing_(drawing) {}
  void onCreate() override;

 private:
  void handle(int count);
  void next();

  const board::GemMapData& board_;
  resources::Drawing drawing_;
  base::Ref<platform::Container> inner_;
  base::Ref<platform::TextField> count_;
  std::deque<int> waiting_;
  bool popping_ = false, shown_ = false;
};

}  // namespace battleui
