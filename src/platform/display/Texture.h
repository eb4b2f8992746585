#pragma once
// Pictures on the graphics device. A texture is a region of a root, which owns the pixels; all numbers are in pixels
// of the stage, whatever the picture's density.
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
  using Pixels = std::shared_ptr<const Picture>;  // whoever decoded them may still hold them
  explicit TextureRoot(Pixels picture) { upload(std::move(picture)); }
  explicit TextureRoot(Picture picture) { upload(std::move(picture)); }
  ~TextureRoot() override;

  double width() const { return width_ / density_; }
  double height() const { return height_ / density_; }
  double density() const { return density_; }

  void upload(Pixels picture);  // new pixels for all regions; the root stays the same
  void upload(Picture picture) { upload(std::make_shared<const Picture>(std::move(picture))); }
  void uploadRows(int first, int count);  // of the picture that it has already, which its owner has changed there
  void fill(std::uint32_t color, double alpha);
  void dispose();  // regions of it draw nothing from now on
  bool disposed() const { return disposed_; }

  // Called for each living root when a lost context is made again. Without a hook the root restores itself from the
  // copy that it keeps; `releaseCopy` gives that copy up.
  void setRestore(std::function<void(TextureRoot&)> hook) { restore_ = std::move(hook); }
  void releaseCopy();

  void* deviceHandle() const { return device_; }  // the renderer's own
  static std::size_t memory();                    // bytes of all living roots on the device
  static const base::Ref<TextureRoot>& white();   // for what has only a colour
  static void forgetWhite();

 private:
  friend class Renderer;
  int width_ = 0, height_ = 0;  // in picture pixels
  double density_ = 1;
  Pixels copy_;
  bool disposed_ = false;
  std::function<void(TextureRoot&)> restore_;
  void* device_ = nullptr;
  TextureRoot *previous_ = nullptr, *next_ = nullptr;  // all living roots
};

class Texture : public base::Object {
 public:
  static base::Ref<Texture> fromPicture(TextureRoot::Pixels picture);
  static base::Ref<Texture> fromPicture(Picture picture) {
    return fromPicture(std::make_shared<const Picture>(std::move(picture)));
  }
  static base::Ref<Texture> fromBytes(const base::Bytes& bytes);  // any picture, known by content; none if unreadable
  static base::Ref<Texture> empty(double width, double height, std::uint32_t color = 0, double alpha = 0);
  // `frame`: place (negative offset of the region) and size of the untrimmed picture.
  static base::Ref<Texture> region(
      const base::Ref<Texture>& of, const base::Rect& region, std::optional<base::Rect> frame = std::nullopt);

  double width() const { return frame_ ? frame_->width : region_.width; }
  double height() const { return frame_ ? frame_->height : region_.height; }
  double scale() const { return 1; }
  const std::optional<base::Rect>& frame() const { return frame_; }
  const base::Rect& regionInRoot() const { return region_; }
  TextureRoot* root() const { return root_.get(); }

  // Leaves the root of a region alone; a texture made from a picture frees its pixels for every region. The memory of
  // the device goes with the last region in any case.
  void dispose();

 private:
  base::Ref<TextureRoot> root_;
  base::Rect region_;
  std::optional<base::Rect> frame_;
  bool ownsRoot_ = false;
};

// Named regions of one texture. Each is made when it is first asked for.
class TextureAtlas : public base::Object {
 public:
  using File = std::shared_ptr<const AtlasFile>;
  TextureAtlas(base::Ref<Texture> texture, File file);
  TextureAtlas(base::Ref<Texture> texture, const Xml& xml) : TextureAtlas(std::move(texture), AtlasFile::read(xml)) {}
  base::Ref<Texture> texture(std::string_view name) const;  // exact name; none when absent
  const base::Ref<Texture>& whole() const { return texture_; }
  void clear() override;

 protected:
  const File& file() const { return file_; }
  const base::Ref<Texture>& region(std::size_t index) const;

 private:
  base::Ref<Texture> texture_;
  File file_;
  mutable std::vector<base::Ref<Texture>> regions_;
};

}  // namespace platform
