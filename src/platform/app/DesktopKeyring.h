#pragma once
// The keyring of the desktop, such as GNOME Keyring or KWallet.
#include "platform/files/CredentialStore.h"

typedef struct _GCancellable GCancellable;

namespace platform {

class DesktopKeyring : public Keyring {
 public:
  DesktopKeyring();
  ~DesktopKeyring() override;
  std::optional<std::string> read() override;
  bool write(const std::string& password) override;
  void cancel() override;

 private:
  GCancellable* canceled_;
};

}  // namespace platform
