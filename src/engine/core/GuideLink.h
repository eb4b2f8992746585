#pragma once
#include "engine/core/Event.h"

namespace core {

inline constexpr Event kLinkInGuide{"textlinkclickguide"};  // the guide hears the name of what was used

}  // namespace core
