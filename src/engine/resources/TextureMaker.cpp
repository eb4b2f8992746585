#include "engine/resources/TextureMaker.h"

#include "base/Log.h"
#include "platform/app/Device.h"
#include "platform/files/Background.h"

namespace resources {
namespace {

constexpr std::uint32_t kLowMemoryKb = 524288;

std::function<void()> beginRestore, endRestore;
int runningLoads = 0, loadedCount = 0;

void restore(platform::TextureRoot& root, const std::string& path) {
  if (runningLoads++ == 0 && beginRestore) beginRestore();
  loading::load(
      base::Scope::program(), path, loading::Kind::Picture, [kept = base::Ref(&root)](const loading::Content& content) {
        if (content.good && !kept->disposed()) {
          kept->upload(content.picture);
          kept->releaseCopy();
        }
        // Files that can't be read count as well: the game continues without these images.
        ++loadedCount;
        if (--runningLoads) return;
        base::log("{} textures were loaded again", std::exchange(loadedCount, 0));
        if (endRestore) endRestore();
      });
}

}  // namespace

bool hasLowMemory() {
  std::uint32_t total = platform::Device::totalMemory();  // 0: unknown
  return total && total <= kLowMemoryKb;
}

void setRestoreCallbacks(std::function<void()> begin, std::function<void()> end) {
  beginRestore = std::move(begin);
  endRestore = std::move(end);
}

base::Ref<platform::Texture> makeTexture(const std::string& path, const loading::Content& content) {
  if (!content.picture) {
    if (content.good) base::log("{} is not an image", path);
    return nullptr;
  }
  auto texture = platform::Texture::fromPicture(content.picture);
  if (hasLowMemory()) {
    texture->root()->releaseCopy();
    texture->root()->setRestore([path](platform::TextureRoot& root) { restore(root, path); });
  }
  return texture;
}

base::Ref<media::BitmapDataAtlas> makeAtlas(
    const std::string& path, const loading::Content& picture, const loading::Content& xml) {
  auto texture = makeTexture(path, picture);
  if (!texture || !xml.good) return nullptr;
  return base::make<media::BitmapDataAtlas>(texture, xml.atlas);
}

void makeSkeleton(
    const std::string& path, const loading::Content& picture, const loading::Content& xml, const loading::Content& json,
    std::function<void(base::Ref<platform::SkeletonData>)> done) {
  if (!json.good) return done(nullptr);
  auto data = std::make_shared<base::Ref<platform::SkeletonData>>();
  platform::inBackground(
      base::Scope::program(), [data, bytes = json.bytes] { *data = platform::SkeletonData::fromJson(bytes); },
      [data, path, atlas = makeAtlas(path, picture, xml), done = std::move(done)] {
        if (*data)
          (*data)->setTextures(atlas);
        else
          base::log("{} is not a skeleton", path);
        done(*data);
      });
}

}  // namespace resources
