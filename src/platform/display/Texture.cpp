#include "platform/display/Texture.h"

#include <algorithm>
#include <cmath>

#include "platform/display/Renderer.h"
#include "platform/files/Background.h"

namespace platform {

TextureRoot::~TextureRoot() {
  releaseCopy();
  Renderer::forget(*this);
}

// Freeing a large image can take longer than a frame allows, so it is done on a background thread.
void TextureRoot::releaseCopy() {
  constexpr std::size_t kLarge = 1 << 18;  // pixels
  Pixels copy = std::exchange(copy_, nullptr);
  if (copy && copy->pixels.size() >= kLarge && Renderer::isOpen())
    inBackground(base::Scope::program(), [copy = std::move(copy)]() mutable { copy = nullptr; }, [] {});
}

void TextureRoot::upload(Pixels picture) {
  if (disposed_) return;  // the image was loaded too late
  width_ = picture->width;
  height_ = picture->height;
  density_ = picture->density;
  releaseCopy();
  copy_ = std::move(picture);
  Renderer::uploadTexture(*this);
}

void TextureRoot::uploadRows(int first, int count) {
  if (!disposed_) Renderer::uploadTextureRows(*this, first, count);
}

void TextureRoot::fill(std::uint32_t color, double alpha) {
  Picture picture(width_, height_);
  auto opacity = std::uint32_t(std::clamp(alpha, 0., 1.) * 255 + 0.5);
  auto part = [&](int shift) { return ((color >> shift & 255) * opacity + 127) / 255 << shift; };
  std::fill(picture.pixels.begin(), picture.pixels.end(), opacity << 24 | part(16) | part(8) | part(0));
  picture.density = density_;
  upload(std::move(picture));
}

void TextureRoot::dispose() {
  disposed_ = true;
  releaseCopy();
  restore_ = nullptr;
  Renderer::forget(*this);
}

static base::Ref<TextureRoot> whiteRoot;
const base::Ref<TextureRoot>& TextureRoot::white() {
  if (!whiteRoot) whiteRoot = base::make<TextureRoot>(Picture(4, 4, 0xFFFFFFFF));
  return whiteRoot;
}
void TextureRoot::forgetWhite() { whiteRoot = nullptr; }

base::Ref<Texture> Texture::fromPicture(TextureRoot::Pixels picture) {
  auto texture = base::make<Texture>();
  texture->root_ = base::make<TextureRoot>(std::move(picture));
  texture->region_ = {0, 0, texture->root_->width(), texture->root_->height()};
  texture->ownsRoot_ = true;
  return texture;
}

base::Ref<Texture> Texture::fromBytes(const base::Bytes& bytes) {
  auto picture = decodePicture(bytes);
  return picture ? fromPicture(std::move(*picture)) : nullptr;
}

base::Ref<Texture> Texture::empty(double width, double height, std::uint32_t color, double alpha) {
  auto texture = fromPicture(Picture(std::max(1, int(std::ceil(width))), std::max(1, int(std::ceil(height)))));
  texture->root_->fill(color, alpha);
  return texture;
}

base::Ref<Texture> Texture::region(
    const base::Ref<Texture>& of, const base::Rect& region, std::optional<base::Rect> frame) {
  auto texture = base::make<Texture>();
  if (!of) return texture;
  texture->root_ = of->root_;
  texture->region_ = {of->region_.x + region.x, of->region_.y + region.y, region.width, region.height};
  texture->frame_ = frame;
  return texture;
}

void Texture::dispose() {
  if (ownsRoot_ && root_) root_->dispose();
}

TextureAtlas::TextureAtlas(base::Ref<Texture> texture, File file)
    : texture_(std::move(texture)), file_(std::move(file)), regions_(file_->regions.size()) {}

const base::Ref<Texture>& TextureAtlas::region(std::size_t index) const {
  base::Ref<Texture>& made = regions_[index];
  const AtlasFile::Region& region = file_->regions[index];
  if (!made) made = Texture::region(texture_, region.area, region.frame);
  return made;
}

base::Ref<Texture> TextureAtlas::texture(std::string_view name) const {
  auto index = file_ ? file_->find(name) : std::nullopt;
  return index ? region(*index) : nullptr;
}

}  // namespace platform
