#pragma once
// Shows the number of combos in the turn, from two on. Each number is visible for at least a moment, even if the next
// one has already been reached. The last one fades slowly. Once the battle is decided, it fades quickly, so that it
// doesn't cover the patient.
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
  void showNext();

  const board::GemMapData& board_;
  resources::Drawing drawing_;
  base::Ref<platform::Container> inner_;
  base::Ref<platform::TextField> count_;
  std::deque<int> pending_;
  bool isPopping_ = false, isShown_ = false;
};

}  // namespace battleui
