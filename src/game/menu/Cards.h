#pragma once
// How the pages' cards come, and how a locked one answers.
#include <functional>
#include <vector>

#include "engine/forms/View.h"

namespace menu {

using Card = base::Ref<platform::Container>;

// From the right, two by two. `arrived` once all stand.
void slideIn(const base::Life& life, const std::vector<Card>& cards, std::function<void()> arrived);

// A tap on a padlock is heard, and it shakes its head.
constexpr const char* kLockedSound = "bgs_locked";
void shakeLock(platform::DisplayObject& lock);

// Buttons that are off are pale.
void switchButtons(platform::DisplayObject& buttons, bool able);

}  // namespace menu
