// Runs a real keyring on a D-Bus of its own.
#include "platform/app/DesktopKeyring.h"

#include <gio/gio.h>
#include <sys/wait.h>

#include <csignal>
#include <future>

#include "Sandbox.h"

namespace {

struct DesktopKeyringTest : Sandbox {
  void SetUp() override {
    Sandbox::SetUp();
    if (!g_find_program_in_path("gnome-keyring-daemon")) GTEST_SKIP() << "gnome-keyring isn't installed";
    bus = g_test_dbus_new(G_TEST_DBUS_NONE);
    g_test_dbus_up(bus);
  }
  void TearDown() override {
    stopDaemon();
    if (bus) g_test_dbus_down(bus);
    g_clear_object(&bus);
    Sandbox::TearDown();
  }
  void startDaemon(bool isOpen) {
    daemon = fork();
    if (daemon == 0) {
      for (const char* name : {"HOME", "XDG_DATA_HOME", "XDG_RUNTIME_DIR"}) setenv(name, folder.c_str(), 1);
      int input[2];
      if (pipe(input) != 0 || write(input[1], "password", 8) != 8) _exit(1);
      close(input[1]);
      dup2(input[0], STDIN_FILENO);
      execlp(
          "gnome-keyring-daemon", "gnome-keyring-daemon", "--foreground", "--components=secrets",
          isOpen ? "--unlock" : nullptr, nullptr);
      _exit(1);
    }
    EXPECT_EQ(std::system("gdbus wait --session --timeout 20 org.freedesktop.secrets"), 0);
  }
  void stopDaemon() {
    if (daemon <= 0) return;
    for (int signal : {SIGTERM, SIGCONT}) kill(daemon, signal);
    waitpid(std::exchange(daemon, 0), nullptr, 0);
  }

  GTestDBus* bus = nullptr;
  pid_t daemon = 0;
};

}  // namespace

TEST_F(DesktopKeyringTest, IsUsedOnlyWhileItIsOpen) {
  using Password = std::optional<std::string>;
  platform::DesktopKeyring keyring;
  EXPECT_EQ(keyring.read(), Password()) << "there is no keyring";
  EXPECT_FALSE(keyring.write("anna"));

  startDaemon(false);
  EXPECT_EQ(keyring.read(), Password()) << "the user would have to create one";
  EXPECT_FALSE(keyring.write("anna"));
  stopDaemon();

  startDaemon(true);
  EXPECT_EQ(keyring.read(), "");
  for (const char* password : {"anna", "bert"}) EXPECT_TRUE(keyring.write(password));
  stopDaemon();

  startDaemon(false);
  EXPECT_EQ(keyring.read(), Password()) << "the user would have to unlock it";
  EXPECT_FALSE(keyring.write(""));
  stopDaemon();

  startDaemon(true);
  EXPECT_EQ(keyring.read(), "bert");
  platform::Files::setFolders(folder, folder / "other");
  EXPECT_EQ(keyring.read(), "") << "another player's folder";
  platform::Files::setFolders(folder, folder / "storage");
  EXPECT_TRUE(keyring.write(""));
  EXPECT_EQ(keyring.read(), "");

  kill(daemon, SIGSTOP);  // it doesn't answer any more
  auto answer = std::async(std::launch::async, [&] { return keyring.read(); });
  EXPECT_EQ(answer.wait_for(std::chrono::milliseconds(300)), std::future_status::timeout);
  keyring.cancel();
  EXPECT_EQ(answer.get(), Password());
}
