// Runs a real keyring on a D-Bus of its own.
#include "platform/app/DesktopKeyring.h"

#include <sys/wait.h>

#include <csignal>
#include <future>

#include "Sandbox.h"

namespace {

// Each test gets a bus and keyring daemons whose home is the sandbox folder, so the user's own
// keyring isn't used. The bus has to run first, since the daemon registers its name there.
struct DesktopKeyringTest : Sandbox {
  void SetUp() override {
    Sandbox::SetUp();
    if (std::system("command -v gnome-keyring-daemon > /dev/null")) GTEST_SKIP() << "gnome-keyring isn't installed";
    const std::string address = "unix:path=" + (folder / "bus").string();
    std::ofstream(folder / "bus.conf") << "<busconfig><type>session</type><listen>" << address << R"(</listen>
        <policy context="default"><allow send_destination="*"/><allow eavesdrop="true"/><allow own="*"/></policy>
        </busconfig>)";
    std::ofstream(folder / "password") << "password";
    setenv("DBUS_SESSION_BUS_ADDRESS", address.c_str(), 1);
    // The socket appears once the bus can take connections. The loop also ends if the program has
    // exited, as waitpid then returns its id instead of 0.
    bus = start("dbus-daemon --nofork --config-file=bus.conf");
    while (!std::filesystem::exists(folder / "bus") && waitpid(bus, nullptr, WNOHANG) == 0) usleep(1000);
  }
  void TearDown() override {
    // The keyring goes before the bus that it's connected to. After a skipped test both ids are
    // still 0, which `stop` ignores.
    for (pid_t* program : {&keyringDaemon, &bus}) stop(*program);
    unsetenv("DBUS_SESSION_BUS_ADDRESS");
    Sandbox::TearDown();
  }
  void startKeyring(bool isOpen) {
    const std::string command = "gnome-keyring-daemon --foreground --components=secrets";
    keyringDaemon = start(command + (isOpen ? " --unlock < password" : ""));
    // Waits until the daemon owns its name on the bus, as a call before that could find nobody
    // there.
    EXPECT_EQ(std::system("gdbus wait --session --timeout 20 org.freedesktop.secrets"), 0);
  }
  pid_t start(const std::string& command) const {
    // With exec, the program replaces the shell and keeps its id, so signals to that id reach the
    // program itself.
    const std::string script = "cd '" + folder.string() +
                               "' && export HOME=$PWD XDG_DATA_HOME=$PWD XDG_RUNTIME_DIR=$PWD && exec " + command +
                               " > /dev/null 2>&1";
    pid_t program = fork();
    if (program == 0) {
      execl("/bin/sh", "sh", "-c", script.c_str(), nullptr);
      _exit(1);
    }
    return program;
  }
  static void stop(pid_t& program) {
    if (program <= 0) return;
    // A process halted by SIGSTOP, as at the end of the test, acts on SIGTERM only once SIGCONT
    // wakes it. Otherwise waitpid would block.
    for (int signal : {SIGTERM, SIGCONT}) kill(program, signal);
    waitpid(std::exchange(program, 0), nullptr, 0);
  }

  pid_t bus = 0, keyringDaemon = 0;
};

}  // namespace

TEST_F(DesktopKeyringTest, IsUsedOnlyWhileItIsOpen) {
  using Password = std::optional<std::string>;
  auto keyring = platform::desktopKeyring();
  EXPECT_EQ(keyring->read(), Password()) << "there is no keyring";
  EXPECT_FALSE(keyring->write("anna"));

  startKeyring(false);
  EXPECT_EQ(keyring->read(), Password()) << "the user would have to create one";
  EXPECT_FALSE(keyring->write("anna"));
  stop(keyringDaemon);

  startKeyring(true);
  // An open keyring without an entry gives an empty text, while one that can't be used gives no
  // value at all.
  EXPECT_EQ(keyring->read(), "");
  for (const char* password : {"anna", "bert"}) EXPECT_TRUE(keyring->write(password));
  stop(keyringDaemon);

  startKeyring(false);
  EXPECT_EQ(keyring->read(), Password()) << "the user would have to unlock it";
  EXPECT_FALSE(keyring->write(""));
  stop(keyringDaemon);

  startKeyring(true);
  EXPECT_EQ(keyring->read(), "bert");
  platform::Files::setFolders(folder, folder / "other");
  EXPECT_EQ(keyring->read(), "") << "another player's folder";
  platform::Files::setFolders(folder, folder / "storage");
  EXPECT_TRUE(keyring->write(""));
  EXPECT_EQ(keyring->read(), "");

  kill(keyringDaemon, SIGSTOP);  // it doesn't answer any more
  auto answer = std::async(std::launch::async, [&] { return keyring->read(); });
  EXPECT_EQ(answer.wait_for(std::chrono::milliseconds(300)), std::future_status::timeout);
  // The read is still waiting for the halted daemon. This ends it from another thread, and it
  // returns no value.
  keyring->cancel();
  EXPECT_EQ(answer.get(), Password());
}
