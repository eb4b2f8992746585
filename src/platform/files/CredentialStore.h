#pragma once
// Keeps the password for the next login: in the user's keyring if it is open, and otherwise in a file that only this
// user can read. The file isn't encrypted, since its key would have to be in a file beside it.
#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace platform {

// Keeps the password encrypted. `read` and `write` may take long, so they run on a worker thread. They must not ask the
// user anything.
class Keyring {
 public:
  virtual ~Keyring() = default;
  virtual std::optional<std::string> read() = 0;        // "" without a password; nothing if the keyring isn't open
  virtual bool write(const std::string& password) = 0;  // "" removes the password. Returns false if it has failed
  virtual void cancel() = 0;  // called on the main thread; ends a running call, and all later ones
};

class CredentialStore {
 public:
  // Only the game itself calls this. Tests and scripts must not use the keyring of the person who runs them.
  static void useKeyring(std::unique_ptr<Keyring> keyring);

  static bool isLoaded();     // returns false while `read` may lack the password, since the keyring hasn't answered yet
  static std::string read();  // returns "" if there is no password
  static void write(std::string_view password);  // "" removes it
};

}  // namespace platform
