/*
 * Makes names from other players fit for display, and loads their pictures through a cache that
 * all `HeadPicture` objects share. A picture's address goes from `load` to `request`, then to
 * `fetch` and `decode`, and each way ends in `store`, which answers everyone who waits for that
 * address. A null picture means failure, and the default picture then stays.
 */
#include "game/social/OtherPlayers.h"

#include <algorithm>
#include <map>

#include "engine/config/ConfigDynamic.h"
#include "game/common/LoadingWheel.h"
#include "game/social/Networks.h"
#include "platform/data/Text.h"
#include "platform/display/Glyphs.h"
#include "platform/display/TextField.h"
#include "platform/files/Background.h"
#include "platform/files/Request.h"

namespace social {

// --- names ---

static bool isReadable(char32_t letter) {
  const platform::Font* font = platform::Font::system();  // has all letters that the other fonts have
  auto has = [letter](const auto& face) { return face->glyph(letter) != 0; };
  // Without a system font there is nothing to check against, so every letter that isn't blank
  // passes.
  return !platform::isBlank(letter) && (!font || std::ranges::any_of(font->faces, has));
}

std::string shownName(const std::string& nickname, const std::string& account) {
  constexpr int kFirstWide = 0x1100, kMaxColumns = 24;  // characters from `kFirstWide` on, such as Chinese, count twice
  std::u32string name = platform::codePoints(nickname);
  // Only the two ends are trimmed; unreadable letters in the middle stay. If no letter is
  // readable, this already empties the name.
  name.erase(name.begin(), std::ranges::find_if(name, isReadable));
  name.erase(std::find_if(name.rbegin(), name.rend(), isReadable).base(), name.end());
  // Cuts at the last underscore only: "ann_b_x" gives "ann_b". An account without one is kept
  // whole.
  if (name.empty()) name = platform::codePoints(account.substr(0, account.rfind('_')));
  int columns = 0;
  for (std::size_t i = 0; i < name.size(); ++i) {
    columns += name[i] < kFirstWide ? 1 : 2;
    // Twenty-four Latin letters or twelve Chinese ones fit. With 25 Latin letters, the first 24
    // stay and the dots are added to them.
    if (columns > kMaxColumns) return platform::utf8(name.substr(0, i)) + "...";
  }
  return platform::utf8(name);
}

// --- pictures ---

class HeadPicture::PictureCache : public std::enable_shared_from_this<PictureCache> {
 public:
  using Callback = std::function<void(const base::Ref<media::BitmapData>& picture)>;  // null: it can't be loaded

  static std::shared_ptr<PictureCache> current() {
    // The weak pointer doesn't keep the cache alive. When the last `HeadPicture` goes, the cache
    // goes too, and the next one starts with an empty cache.
    static std::weak_ptr<PictureCache> one;
    auto cache = one.lock();
    if (!cache) one = cache = std::make_shared<PictureCache>();
    return cache;
  }
  void request(const std::string& address, const base::Life& life, Callback callback) {
    auto [found, isNew] = entries_.try_emplace(address);
    // Failures are remembered as well, so a bad address isn't tried again while this cache lives.
    if (found->second.isLoaded) return callback(found->second.picture);
    found->second.callbacks.emplace_back(life, std::move(callback));
    // Only the first request for an address starts a download. The callback must be in the list by
    // now, since `fetch` can call `store` at once.
    if (isNew) fetch(address);
  }

 private:
  struct Entry {
    bool isLoaded = false;
    base::Ref<media::BitmapData> picture;
    std::vector<std::pair<base::Life, Callback>> callbacks;
  };
  void fetch(const std::string& address);
  void decode(const std::string& address, const base::Bytes& file);
  void store(const std::string& address, const base::Ref<media::BitmapData>& picture) {
    Entry& entry = entries_[address];
    entry.isLoaded = true;
    entry.picture = picture;
    // The list is emptied before the callbacks run, so one that makes a new request can't disturb
    // the loop.
    for (auto& [life, callback] : std::exchange(entry.callbacks, {}))
      if (!life.over()) callback(picture);
  }
  std::map<std::string, Entry> entries_;
  base::Scope scope_;
};

// Pictures must come over https, or from this machine if the game service runs here, too.
static bool isAllowed(const std::string& address) {
  return address.starts_with("https://") ||
         (platform::isSecure(address) && config::ConfigDynamic::GAME_SERVICE_URL.starts_with("http://"));
}

void HeadPicture::PictureCache::fetch(const std::string& address) {
  constexpr double kIdleTimeout = 10000;
  constexpr std::size_t kMaxSize = 512 << 10;
  auto handleReply = [this, address](const platform::Response& response) {
    if (response.good) return decode(address, response.body);
    store(address, nullptr);
  };
  try {
    if (!isAllowed(address)) return store(address, nullptr);
    platform::Request::start(scope_, address, handleReply, {.idleTimeout = kIdleTimeout, .maxBodySize = kMaxSize});
  } catch (const std::exception&) {  // not a valid address
    store(address, nullptr);
  }
}

void HeadPicture::PictureCache::decode(const std::string& address, const base::Bytes& file) {
  constexpr int kMaxSize = 1024;
  // Shared by the two steps below: the first fills it in the background, and the second reads it
  // afterwards. If it stays empty, the failure is stored.
  auto picture = std::make_shared<std::optional<platform::Picture>>();
  platform::inBackground(
      scope_,
      [=] {
        if (!platform::isPackedPicture(file.data(), file.size())) *picture = platform::decodePicture(file, kMaxSize);
      },
      [=, this] { store(address, *picture ? media::BitmapData::fromPicture(std::move(**picture)) : nullptr); });
}

HeadPicture::HeadPicture(std::string address, double size)
    : address_(std::move(address)), size_(size), cache_(PictureCache::current()) {}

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
  // An empty address doesn't count as a request, so `load` works later, after `setAddress`.
  if (address_.empty() || std::exchange(isRequested_, true)) return;
  // The wheel must exist before the request, because a cached picture runs the callback at once.
  wheel_ = media::VexelUtil::put(*this, base::make<common::LoadingWheel>(), {size_ / 2, size_ / 2});
  cache_->request(address_, scope_, [this](const base::Ref<media::BitmapData>& picture) {
    wheel_->dispose();
    if (picture) show(picture);
  });
}

}  // namespace social
