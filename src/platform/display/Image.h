#pragma once
// The visible surfaces on the screen: textures, panels that stretch, and areas of one color.
#include <optional>

#include "platform/display/DisplayObject.h"
#include "platform/display/Texture.h"

namespace platform {

class Image : public DisplayObject {
 public:
  explicit Image(base::Ref<Texture> texture = {});

  const base::Ref<Texture>& texture() const { return texture_; }
  void setTexture(base::Ref<Texture> texture);  // keeps the current size, unless that is 0
  void fitToTexture();                          // takes the size of the texture, except with nine-slice scaling
  void setTint(std::uint32_t color);            // multiplies the colors; 0xFFFFFF: no change
  std::uint32_t tint() const { return tint_; }
  void setSmoothing(bool smooth);
  // Turns on nine-slice scaling: the corners of the image keep their size, its edges stretch in one direction, and the
  // rectangle `center` in both. From then on, `setWidth` and `setHeight` stretch the image instead of scaling it.
  void stretch(const base::Rect& center, double width, double height);

  void setWidth(double value) override;
  void setHeight(double value) override;
  void dispose() override;
  base::Rect ownBounds() const override;

 protected:
  void draw(Painter& painter) override;

 private:
  void drawStretched(Painter& painter);

  base::Ref<Texture> texture_;
  double naturalWidth_ = 0, naturalHeight_ = 0;
  std::optional<base::Rect> center_;  // only with nine-slice scaling: the part that stretches in both directions
  std::uint32_t tint_ = 0xFFFFFF;
  bool smoothing_ = true;
};

// An image with nine-slice scaling, such as a panel of any size.
class NineSlice : public Image {
 public:
  NineSlice(base::Ref<Texture> texture, const base::Rect& center, double width, double height)
      : Image(std::move(texture)) {
    stretch(center, width, height);
  }
};

// A rectangle of one color. Like other objects it takes touches, unless `setTouchable(false)` was called.
class Quad : public DisplayObject {
 public:
  Quad(double width, double height, std::uint32_t color, double alpha = 1);
  void setColor(std::uint32_t color);
  base::Rect ownBounds() const override;

 protected:
  void draw(Painter& painter) override;

 private:
  double width_, height_;
  std::uint32_t color_;
  double opacity_;
};

// Draws copies of many images as one display object. Later changes to the added images have no effect.
class Batch : public DisplayObject {
 public:
  void add(const Image& image);
  void add(const Batch& batch);
  void reset();
  void dispose() override;
  base::Rect ownBounds() const override;

 protected:
  void draw(Painter& painter) override;

 private:
  struct Piece {
    base::Ref<Texture> texture;
    base::Matrix matrix;
    double alpha;
    std::uint32_t tint;
  };
  std::vector<Piece> pieces_;
  base::Rect bounds_;
};

}  // namespace platform
