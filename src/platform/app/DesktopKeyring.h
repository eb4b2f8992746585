#pragma once
// The keyring of the desktop, such as GNOME Keyring or KWallet.
#include <memory>

#include "platform/files/CredentialStore.h"

namespace platform {

std::unique_ptr<Keyring> desktopKeyring();

}  // namespace platform
