/*
 * Runs the password store through starts and ends of the program, with a keyring that is open,
 * closed or never answers, and checks which password is found and where it ends up. `start`
 * attaches a keyring whose contents live in the fixture, so they outlast it as a real keyring
 * would. `useKeyring(nullptr)` ends such a run, and the next run sees only the file and
 * `inKeyring`.
 */
#include "platform/files/CredentialStore.h"

#include <atomic>

#include "FullDisk.h"
#include "Sandbox.h"

using namespace platform;

namespace {

struct CredentialStoreTest : Sandbox {
  enum State { Open, Closed, Hanging };

  struct TestKeyring : Keyring {
    TestKeyring(CredentialStoreTest& test, State state) : test(test), state(state) {}
    std::optional<std::string> read() override {
      // Blocks until `cancel` has set the flag. `cancel` must store the value before it notifies,
      // since a wait that still sees false goes on waiting.
      if (state == Hanging) isCanceled.wait(false);
      return state == Open ? std::optional(test.inKeyring) : std::nullopt;
    }
    bool write(const std::string& password) override {
      // If the program is killed now, the next start must find the password.
      EXPECT_EQ(CredentialStore::read(), password);
      test.inKeyring = password;
      return state == Open;
    }
    void cancel() override {
      isCanceled = true;
      isCanceled.notify_all();
    }
    CredentialStoreTest& test;
    const State state;
    std::atomic<bool> isCanceled = false;
  };

  void start(State state) { CredentialStore::useKeyring(std::make_unique<TestKeyring>(*this, state)); }
  // The keyring holds a reference to this fixture, so it is detached first, even if a test has
  // stopped early.
  void TearDown() override {
    CredentialStore::useKeyring(nullptr);
    Sandbox::TearDown();
  }
  bool hasFile() const { return std::filesystem::exists(folder / "storage/secret"); }
  void write(const std::string& name, const std::string& text) {
    EXPECT_TRUE(Files::write(Files::Place::Storage, name, base::asBytes(text)));
  }
  void waitForKeyring() {
    while (!CredentialStore::isLoaded()) usleep(1000);
  }

  std::string inKeyring;
};

}  // namespace

TEST_F(CredentialStoreTest, KeepsThePasswordInAnOpenKeyringOrInAFile) {
  struct Case {
    const char* what;
    State state;
    std::string found;                 // the password that the start of the program finds
    std::optional<std::string> typed;  // a new password; "" removes the old one
    std::string inKeyring;             // afterwards
    bool hasFile;
  };
  // The cases build on each other, so their order matters. For example, "second" goes to the file
  // while the keyring is closed, and in the next case it wins over the older "first" in the
  // keyring.
  for (const Case& c : {
           Case{"a new player", Open, "", "first", "first", false},
           Case{"the next start", Open, "first", {}, "first", false},
           Case{"the keyring is closed", Closed, "", "second", "first", true},
           Case{"it is open again, but may be closed the next day", Open, "second", {}, "first", true},
           Case{"the next login while it is open", Open, "second", "third", "third", false},
           Case{"it doesn't answer", Hanging, "", "fourth", "third", true},
           Case{"the player logs out while it is closed", Closed, "fourth", "", "third", true},
           Case{"the keyring still has an old password", Open, "", {}, "", false},
       }) {
    SCOPED_TRACE(c.what);
    start(c.state);
    // A hanging keyring is never loaded before it is canceled, so waiting here would not end.
    if (c.state != Hanging) waitForKeyring();
    EXPECT_EQ(CredentialStore::read(), c.found);
    if (c.typed) CredentialStore::write(*c.typed);
    if (c.typed) EXPECT_EQ(CredentialStore::read(), *c.typed);
    CredentialStore::useKeyring(nullptr);  // waits for the keyring, as at the end of the program
    EXPECT_EQ(inKeyring, c.inKeyring);
    EXPECT_EQ(hasFile(), c.hasFile);
    if (hasFile())
      EXPECT_EQ(std::filesystem::status(folder / "storage/secret").permissions(), std::filesystem::perms(0600));
  }
}

TEST_F(CredentialStoreTest, ReadsPasswordsOfEarlierVersions) {
  // Closed comes first because `inKeyring` must still be empty at the end of that round. The files
  // are written again for each state.
  for (State state : {Closed, Open}) {
    write("secret.sealed", "\x16\x0d\x11\x01");
    write("secret.pad", "abcefghi");
    EXPECT_EQ(CredentialStore::read(), "word");
    // A failed write must leave the old password readable.
    withFullDisk(0, [] { CredentialStore::write("new"); });
    EXPECT_EQ(CredentialStore::read(), "word");
    start(state);
    waitForKeyring();
    EXPECT_EQ(CredentialStore::read(), "word");
    CredentialStore::useKeyring(nullptr);
    EXPECT_EQ(inKeyring, state == Open ? "word" : "");
  }
  EXPECT_EQ(CredentialStore::read(), "") << "the keyring has the only copy";
}
