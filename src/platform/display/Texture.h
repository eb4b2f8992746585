#pragma once
// Pictures on the graphics device. A texture is a region of a root, which owns the pixels; all numbers are in pixels
// of the stage, whatever the picture's density.
#include <functional>
#include <map>
#include <optional>
#include <string>

#include "base/Geometry.h"
#include "base/Object.h"
#include "platform/data/Picture.h"
#include "platform/data/Xml.h"

namespace platform {

class TextureRoot : public base::Object {
 public:
  virtual double width() const = 0;
  virtual double height() const = 0;
  virtual double density() const = 0;
  virtual void upload(const Picture& picture) = 0;  // new pixels for all regions; the root stays the same
  virtual void fill(std::uint32_t colour, double alpha) = 0;
  virtual void dispose() = 0;  // regions of it draw nothing from now on
  virtual bool disposed() const = 0;

  // Called for each living root when a lost context is made again. Without a hook the root restores itself from the
  // copy that it keeps; `releaseCopy` gives that copy up.
  virtual void setRestore(std::function<void(TextureRoot&)> hook) = 0;
  virtual void releaseCopy() = 0;

  static std::size_t memory();  // bytes of all living roots on the device
};

class Texture : public base::Object {
 public:
  static base::Ref<Texture> fromPicture(const Picture& picture);
  static base::Ref<Texture> fromBytes(const base::Bytes& bytes);  // any picture, known by content; none if unreadable
  static base::Ref<Texture> empty(double width, double height, std::uint32_t colour = 0, double alpha = 0);
  // `frame`: place (negative offset of the region) and size of the untrimmed picture.
  static base::Ref<Texture> region(const base::Ref<Texture>& of, const base::Rect& region,
                                   std::optional<base::Rect> frame = std::nullopt);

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

// Named regions of one texture, from an atlas XML.
class TextureAtlas : public base::Object {
 public:
  TextureAtlas(base::Ref<Texture> texture, const Xml& xml);
  base::Ref<Texture> texture(std::string_view name) const;  // exact name; none when absent
  const base::Ref<Texture>& whole() const { return texture_; }
  void clear() override;

 private:
  base::Ref<Texture> texture_;
  std::map<std::string, base::Ref<Texture>, std::less<>> regions_;
};

}  // namespace platform
