#include "platform/files/CredentialStore.h"

#include <algorithm>
#include <functional>
#include <future>
#include <mutex>
#include <utility>

#include "platform/files/Files.h"

namespace platform {
namespace {

constexpr auto kStorage = Files::Place::Storage;
constexpr const char* kFile = "secret";
// Earlier versions kept the password in the first of these files, XORed with the random bytes in the second.
constexpr const char *kSealed = "secret.sealed", *kPad = "secret.pad";

std::optional<std::string> readFile() {
  if (auto text = Files::read(kStorage, kFile)) return std::string(base::asText(*text));
  auto text = Files::read(kStorage, kSealed), pad = Files::read(kStorage, kPad);
  if (!text || !pad || pad->size() < text->size()) return std::nullopt;
  std::ranges::transform(*text, *pad, text->begin(), std::bit_xor());
  return std::string(base::asText(*text));
}

// A new password is first written to the file. If the keyring was open when the game started, the password moves there,
// and then the file is deleted. So a killed program loses no password. An empty file means that the password was
// removed, but that the keyring may still have it.
//
// Later starts don't move a password that has stayed in the file. On a desktop that logs in by itself, the keyring is
// closed until some program needs it. The password would move on one day, and be missing on the next.
class Secret {
 public:
  ~Secret() { useKeyring(nullptr); }

  void useKeyring(std::unique_ptr<Keyring> keyring) {
    if (keyring_) keyring_->cancel();
    if (work_.valid()) work_.wait();
    keyring_ = std::move(keyring);
    inKeyring_ = toMove_ = std::nullopt;
    if (!keyring_) return;
    auto text = readFile();
    if (text && (text->empty() || !Files::exists(kStorage, kFile))) toMove_ = text;
    beginWork();
  }

  bool isLoaded() {
    std::lock_guard lock(mutex_);
    return !isWorking_ || current();
  }

  std::string read() {
    std::lock_guard lock(mutex_);
    return current().value_or("");
  }

  void write(std::string_view password) {
    std::lock_guard lock(mutex_);
    if (current() == password) return;  // this would delay a frame until the file is on the disk
    bool isWritten = Files::write(kStorage, kFile, base::asBytes(password));
    if (!isWritten && !password.empty()) return;
    for (const char* file : {kSealed, kPad}) Files::remove(kStorage, file);
    if (!isWritten) Files::remove(kStorage, kFile);  // this also works on a full disk
    toMove_ = password;
    if (inKeyring_ && !isWorking_) beginWork();
  }

 private:
  std::optional<std::string> current() const {
    auto text = readFile();
    return text ? text : inKeyring_;
  }

  void beginWork() {
    isWorking_ = true;
    work_ = std::async(std::launch::async, [this] { work(); });
  }

  // Runs on the worker thread. The keyring may take long, so `mutex_` is free meanwhile.
  void work() {
    std::unique_lock lock(mutex_);
    auto ask = [&](auto question) {
      lock.unlock();
      auto answer = question();
      lock.lock();
      return answer;
    };
    if (!inKeyring_) inKeyring_ = ask([this] { return keyring_->read(); });
    while (inKeyring_ && toMove_) {
      const std::string password = *std::exchange(toMove_, std::nullopt);
      if (!ask([&] { return keyring_->write(password); })) continue;
      inKeyring_ = password;
      if (toMove_) continue;  // the file has a newer one
      for (const char* file : {kSealed, kPad, kFile}) Files::remove(kStorage, file);
    }
    isWorking_ = false;
  }

  std::unique_ptr<Keyring> keyring_;
  std::future<void> work_;
  std::mutex mutex_;  // guards the files, and everything below
  bool isWorking_ = false;
  std::optional<std::string> inKeyring_;  // nothing if the keyring isn't open, or hasn't answered yet
  std::optional<std::string> toMove_;     // the password that the worker thread has to store in the keyring next
};

Secret& secret() {
  static Secret instance;
  return instance;
}

}  // namespace

void CredentialStore::useKeyring(std::unique_ptr<Keyring> keyring) { secret().useKeyring(std::move(keyring)); }
bool CredentialStore::isLoaded() { return secret().isLoaded(); }
std::string CredentialStore::read() { return secret().read(); }
void CredentialStore::write(std::string_view password) { secret().write(password); }

}  // namespace platform
