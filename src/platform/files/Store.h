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

  // The reference is valid until the next change. To change a value, pass a new one to `set`.
  virtual const base::Value& get(std::string_view key) const = 0;
  // Changes a value and returns the previous one. The store is then saved in the background. If `value` is none, the
  // key is removed. Without a `BatchWrite`, a removal alone doesn't cause a save.
  virtual base::Value set(std::string_view key, const base::Value& value) = 0;
  virtual const base::Value& all() const = 0;
  virtual std::size_t storedSize() const = 0;  // 0: new or empty; otherwise the approximate size of its file in bytes
  virtual void removeAll() = 0;                // removes all keys, also from the disk

  // Combines changes of any stores into one save. While an object of this type exists, changes are only made in memory.
  // Once the last such object is destroyed, they are saved in the background. If the program is killed meanwhile,
  // either all of these changes are on disk or none. The main loop has such an object in each iteration.
  struct BatchWrite {
    BatchWrite();
    ~BatchWrite();
    BatchWrite(const BatchWrite&) = delete;
  };

  // Returns a save file or folder that this user has no permission to open, for example because it was copied with
  // `sudo`. Returns nothing if there is none. Check this before you open a store: one whose file can't be read starts
  // empty.
  static std::optional<std::filesystem::path> findForbiddenSave();

  // Returns false if the last save has failed, for example on a full disk. The latest changes are then only in memory.
  static bool canSave();
  // Saves are numbered. `newestWrite` returns the number of the save that includes all changes so far. It may not have
  // started yet.
  static int newestWrite();
  static bool isWriteOver(int write = newestWrite());  // whether this save is over, successfully or not
  // Saves everything that isn't on disk yet, including removed keys and failed saves, and waits for it. This is for the
  // end of the game, for going to the background, and for changes that must be on disk before the program goes on.
  static void writePending();
  static void closeAll();  // Saves and closes all stores, at the end of the program. The next `open` reads from disk.
};

}  // namespace platform
