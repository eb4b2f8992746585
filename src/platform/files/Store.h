#pragma once
// Named, persistent key → value stores. All handles of one name see the same live data.
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>

#include "base/Value.h"

namespace platform {

class Store : public base::Object {
 public:
  static base::Ref<Store> open(std::string_view name);

  // The stored value itself, not a copy: copy it before changing it for other purposes.
  virtual const base::Value& get(std::string_view key) const = 0;
  // Writes the whole store and answers the previous value. None removes the key, unwritten until the next write.
  virtual base::Value set(std::string_view key, const base::Value& value) = 0;
  virtual const base::Value& all() const = 0;
  virtual std::size_t storedSize() const = 0;  // bytes on disk; 0 = new
  virtual void empty() = 0;                    // removes every key, also on disk

  // While one of these lives, changes wait and are written once at its end, beside the main thread: a kill leaves all
  // of them or none. The main loop holds one in each turn.
  struct BatchWrite {
    BatchWrite();
    ~BatchWrite();
    BatchWrite(const BatchWrite&) = delete;
  };

  // The first of the saves that this user may not open, as after a `sudo cp`, or none. Its store would begin anew: ask
  // before any is opened.
  static std::optional<std::filesystem::path> locked();

  static bool isKept();  // false while the disk has no room: a kill would cost what has changed since
  // Writes are counted. The newest one has all changes so far; it may not have begun yet.
  static int newestWrite();
  static bool isWritten(int write = newestWrite());  // or the disk has no room for it
  static void writePending();  // on deactivate and at the end: unwritten removals and failed writes
  static void forgetAll();     // at the end of the program; the next `open` reads from disk
};

// One secret text, enciphered, in a file that only this user can read; "" when there is none, "" removes it.
class CredentialStore {
 public:
  static std::string read();
  static void write(std::string_view text);
};

}  // namespace platform
