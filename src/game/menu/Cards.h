#pragma once
// What the pages of cards have in common: how the cards come, and the finger that shows where to begin.
#include <functional>
#include <vector>

#include "engine/forms/View.h"

namespace menu {

using Card = base::Ref<platform::DisplayObject>;

// From the right, two by two. `arrived` once all stand.
void slideIn(const base::Life& life, const std::vector<Card>& cards, std::function<void()> arrived);

class Finger : public forms::View {  // its tip on its own origin
 public:
  void onCreate() override;
};

}  // namespace menu
