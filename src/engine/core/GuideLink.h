#pragma once
#include "engine/core/Event.h"

namespace core {

// Sent when the player has done something that a lesson may wait for. The message is its name (`GuideEvent`).
inline constexpr Event<std::string_view> kLinkInGuide{"textlinkclickguide"};

}  // namespace core
