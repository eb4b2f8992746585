#pragma once
// Images on the GPU. A `TextureRoot` owns the pixels, and a `Texture` is a rectangle of a root. Sizes are in stage
// units. An image of double density has two pixels per unit.
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/Geometry.h"
#include "base/Object.h"
#include "platform/data/AtlasFile.h"
#include "platform/data/Picture.h"

namespace platform {

class TextureRoot : public base::Object {
 public:
  using Pixels = std::shared_ptr<const Picture>;  // shared, since the code that decoded them may still use them
  explicit TextureRoot(Pixels picture) { upload(std::move(picture)); }
  explicit TextureRoot(Picture picture) { upload(std::move(picture)); }
  ~TextureRoot() override;

  double width() const { return width_ / density_; }
  double height() const { return height_ / density_; }
  double density() const { return density_; }

  void upload(Pixels picture);  // replaces the pixels of all textures of this root
  void upload(Picture picture) { upload(std::make_shared<const Picture>(std::move(picture))); }
  void uploadRows(int first, int count);  // uploads rows again after their pixels were changed in memory
  void fill(std::uint32_t color, double alpha);
  void dispose();  // afterwards, textures of this root draw nothing
  bool disposed() const { return disposed_; }

  // Sets a function that uploads the pixels again after the graphics context was lost. Without it, they are uploaded
  // from the copy in memory, so call `releaseCopy` only if there is such a function.
  void setRestore(std::function<void(TextureRoot&)> hook) { restore_ = std::move(hook); }
  void releaseCopy();

  void* deviceHandle() const { return device_; }  // the `SDL_Texture`; null if nothing is uploaded
  static std::size_t memory();                    // GPU memory used by all textures, in bytes
  static const base::Ref<TextureRoot>& white();   // used to draw areas of one color
  static void forgetWhite();

 private:
  friend class Renderer;
  int width_ = 0, height_ = 0;  // in pixels of the image, not in stage units
  double density_ = 1;
  Pixels copy_;
  bool disposed_ = false;
  std::function<void(TextureRoot&)> restore_;
  void* device_ = nullptr;
  TextureRoot *previous_ = nullptr, *next_ = nullptr;  // neighbors in the list of all roots that aren't disposed
};

class Texture : public base::Object {
 public:
  static base::Ref<Texture> fromPicture(TextureRoot::Pixels picture);
  static base::Ref<Texture> fromPicture(Picture picture) {
    return fromPicture(std::make_shared<const Picture>(std::move(picture)));
  }
  static base::Ref<Texture> fromBytes(const base::Bytes& bytes);  // of any supported image format; null if unreadable
  static base::Ref<Texture> empty(double width, double height, std::uint32_t color = 0, double alpha = 0);
  // `frame` is for an image whose transparent borders were trimmed: its original size, and in `x` and `y` the negative
  // offset of `region` within it.
  static base::Ref<Texture> region(
      const base::Ref<Texture>& of, const base::Rect& region, std::optional<base::Rect> frame = std::nullopt);

  double width() const { return frame_ ? frame_->width : region_.width; }
  double height() const { return frame_ ? frame_->height : region_.height; }
  double scale() const { return 1; }
  const std::optional<base::Rect>& frame() const { return frame_; }
  const base::Rect& regionInRoot() const { return region_; }
  TextureRoot* root() const { return root_.get(); }

  // Frees the pixels if this texture was made from an image; its regions then draw nothing. For a region, it does
  // nothing. Without this call, the pixels are freed with the last texture that uses them.
  void dispose();

 private:
  base::Ref<TextureRoot> root_;
  base::Rect region_;
  std::optional<base::Rect> frame_;
  bool ownsRoot_ = false;
};

// A texture with many named images. The `Texture` for each image is created on first use.
class TextureAtlas : public base::Object {
 public:
  using File = std::shared_ptr<const AtlasFile>;
  TextureAtlas(base::Ref<Texture> texture, File file);
  TextureAtlas(base::Ref<Texture> texture, const Xml& xml) : TextureAtlas(std::move(texture), AtlasFile::read(xml)) {}
  base::Ref<Texture> texture(std::string_view name) const;  // null if there is no image of this name
  const base::Ref<Texture>& whole() const { return texture_; }

 protected:
  const File& file() const { return file_; }
  const base::Ref<Texture>& region(std::size_t index) const;

 private:
  base::Ref<Texture> texture_;
  File file_;
  mutable std::vector<base::Ref<Texture>> regions_;
};

}  // namespace platform
