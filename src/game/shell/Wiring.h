#pragma once

namespace shell {

// Hands to lower floors what they need of higher ones. The one place where that happens.
void wire();

}  // namespace shell
