#pragma once
// How the pages' cards come.
#include <functional>
#include <vector>

#include "engine/forms/View.h"

namespace menu {

using Card = base::Ref<platform::Container>;

// From the right, two by two. `arrived` once all stand.
void slideIn(const base::Life& life, const std::vector<Card>& cards, std::function<void()> arrived);

}  // namespace menu
