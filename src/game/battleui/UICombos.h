#pragma once
// Counts the combos of a turn, each at least for a moment, and lets the last one fade.
#include <deque>

#include "base/Value.h"
#include "engine/forms/View.h"
#include "engine/resources/Drawing.h"

namespace battleui {

class UICombos : public forms::View {
 public:
  explicit UICombos(const resources::Drawing& drawing) : drawing_(drawing) {}
  void onCreate() override;

 private:
  void hear(int count);
  void next();

  resources::Drawing drawing_;
  base::Ref<platform::Container> inner_;
  base::Ref<platform::TextField> count_;
  std::deque<int> waiting_;
  bool popping_ = false, shown_ = false;
};

}  // namespace battleui
