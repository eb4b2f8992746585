#pragma once
// Persistent key-value stores. Each has a name and a file of its own. Opening a name again returns the same store.
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

#include "base/Value.h"

namespace platform {

class Store : public base::Object {
 public:
  static base::Ref<Store> open(std::string_view name);

  // Returns the stored value itself. Copy it before you modify it for another purpose.
  virtual const base::Value& get(std::string_view key) const = 0;
  // Changes a value, has the store saved in the background, and returns the previous value. None removes the key; this
  // change alone doesn't cause a save, but is included in the next one.
  virtual base::Value set(std::string_view key, const base::Value& value) = 0;
  virtual const base::Value& all() const = 0;
  virtual std::size_t storedSize() const = 0;  // size of its file in bytes; 0: the store is new or empty
  virtual void empty() = 0;                    // removes all keys, also from the disk

  // Combines changes of any stores into one save. While an object of this type exists, changes are only made in memory.
  // Once the last one is destroyed, they are saved in the background. If the program is killed meanwhile, either all of
  // these changes are on disk or none. The main loop has such an object in each iteration.
  struct BatchWrite {
    BatchWrite();
    ~BatchWrite();
    BatchWrite(const BatchWrite&) = delete;
  };

  // Returns a save file or folder that this user has no permission to open, for example because it was copied with
  // `sudo`. Returns nothing if there is none. Check this before you open a store: one whose file can't be read starts
  // empty.
  static std::optional<std::filesystem::path> findForbiddenSave();

  // false after a failed save, such as on a full disk: the latest changes would be lost if the program ended now
  static bool canSave();
  // Saves are numbered. `newestWrite` returns the number of the save that includes all changes so far. It may not have
  // started yet.
  static int newestWrite();
  static bool isWritten(int write = newestWrite());  // whether this save is over, successfully or not
  // Saves everything that isn't on disk yet, including removed keys and failed saves, and waits for it. Called when the
  // game goes to the background, and when it ends.
  static void writePending();
  static void forgetAll();  // Saves and closes all stores, at the end of the program. The next `open` reads from disk.
};

// Keeps the password for the next login, not as plain text, and in files that only this user can read. `read` returns
// "" if there is none; writing "" removes it.
class CredentialStore {
 public:
  static std::string read();
  static void write(std::string_view text);
};

}  // namespace platform
