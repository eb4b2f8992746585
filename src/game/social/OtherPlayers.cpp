#include "game/social/OtherPlayers.h"

#include <algorithm>
#include <map>

#include "engine/config/ConfigDynamic.h"
#include "game/common/Wheel.h"
#include "game/social/Networks.h"
#include "platform/data/Text.h"
#include "platform/display/Glyphs.h"
#include "platform/display/TextField.h"
#include "platform/files/Request.h"

namespace social {

// --- names ---

static bool isReadable(char32_t letter) {
  const platform::Font* font = platform::Font::system();  // has all letters that the other fonts have
  auto has = [letter](const auto& face) { return face->glyph(letter) != 0; };
  return !platform::isBlank(letter) && (!font || std::ranges::any_of(font->faces, has));
}

std::string shownName(const std::string& nickname, const std::string& account) {
  constexpr int kWide = 0x1100, kLongest = 24;  // characters from `kWide` on, such as Chinese, count twice
  std::u32string name = platform::codePoints(nickname);
  name.erase(name.begin(), std::ranges::find_if(name, isReadable));
  name.erase(std::find_if(name.rbegin(), name.rend(), isReadable).base(), name.end());
  if (name.empty()) name = platform::codePoints(account.substr(0, account.rfind('_')));
  int places = 0;
  for (std::size_t i = 0; i < name.size(); ++i) {
    places += name[i] < kWide ? 1 : 2;
    if (places > kLongest) return platform::utf8(name.substr(0, i)) + "...";
  }
  return platform::utf8(name);
}

// --- pictures ---

class HeadPicture::Gallery : public std::enable_shared_from_this<Gallery> {
 public:
  using Seen = std::function<void(const base::Ref<media::BitmapData>& picture)>;  // null: it can't be loaded

  static std::shared_ptr<Gallery> present() {
    static std::weak_ptr<Gallery> one;
    auto gallery = one.lock();
    if (!gallery) one = gallery = std::make_shared<Gallery>();
    return gallery;
  }
  void ask(const std::string& address, const base::Life& life, Seen seen) {
    auto [found, isNew] = heads_.try_emplace(address);
    if (found->second.known) return seen(found->second.picture);
    found->second.waiting.emplace_back(life, std::move(seen));
    if (isNew) fetch(address);
  }

 private:
  struct Head {
    bool known = false;
    base::Ref<media::BitmapData> picture;
    std::vector<std::pair<base::Life, Seen>> waiting;
  };
  void fetch(const std::string& address);
  void decode(const std::string& address, const base::Bytes& file);
  void keep(const std::string& address, const base::Ref<media::BitmapData>& picture) {
    Head& head = heads_[address];
    head.known = true;
    head.picture = picture;
    for (auto& [life, seen] : std::exchange(head.waiting, {}))
      if (!life.over()) seen(picture);
  }
  std::map<std::string, Head> heads_;
  base::Scope scope_;
};

// Pictures must come over https, or from this machine if the game service runs here, too.
static bool isAllowed(const std::string& address) {
  return address.starts_with("https://") ||
         (platform::isPrivate(address) && config::ConfigDynamic::GAME_SERVICE_URL.starts_with("http://"));
}

void HeadPicture::Gallery::fetch(const std::string& address) {
  constexpr double kPatience = 10000;
  constexpr std::size_t kLargest = 512 << 10;
  auto answered = [this, address](const platform::Response& answer) {
    if (answer.good) return decode(address, answer.body);
    keep(address, nullptr);
  };
  try {
    if (!isAllowed(address)) return keep(address, nullptr);
    platform::Request::start(scope_, address, answered, {.idleTimeout = kPatience, .largest = kLargest});
  } catch (const std::exception&) {  // not a valid address
    keep(address, nullptr);
  }
}

void HeadPicture::Gallery::decode(const std::string& address, const base::Bytes& file) {
  constexpr int kLargest = 1024;
  auto picture = std::make_shared<std::optional<platform::Picture>>();
  platform::inBackground(
      scope_,
      [=] {
        if (!platform::isPackedPicture(file.data(), file.size())) *picture = platform::decodePicture(file, kLargest);
      },
      [=, this] { keep(address, *picture ? media::BitmapData::fromPicture(std::move(**picture)) : nullptr); });
}

HeadPicture::HeadPicture(std::string address, double size)
    : address_(std::move(address)), size_(size), gallery_(Gallery::present()) {}

void HeadPicture::onCreate() {
  View::onCreate();
  picture_ = base::make<media::Bitmap>();
  addChild(picture_);
  show(getSnsUserPic());
}

void HeadPicture::show(const base::Ref<media::BitmapData>& picture) {
  picture_->setBitmapData(picture);
  picture_->setWidth(size_);
  picture_->setHeight(size_);
}

void HeadPicture::load() {
  if (address_.empty() || std::exchange(asked_, true)) return;
  wheel_ = media::VexelUtil::put(*this, base::make<common::Wheel>(), {size_ / 2, size_ / 2});
  gallery_->ask(address_, scope_, [this](const base::Ref<media::BitmapData>& picture) {
    wheel_->dispose();
    if (picture) show(picture);
  });
}

}  // namespace social
