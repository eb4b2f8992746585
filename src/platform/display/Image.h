#pragma once
#include <optional>

#include "platform/display/DisplayObject.h"
#include "platform/display/Texture.h"

namespace platform {

class Image : public DisplayObject {
 public:
  explicit Image(base::Ref<Texture> texture = {});

  const base::Ref<Texture>& texture() const { return texture_; }
  void setTexture(base::Ref<Texture> texture);  // keeps the size on the stage that it has
  void fitToTexture();                          // natural size at scale 1
  void setTint(std::uint32_t color);            // multiplies; 0xFFFFFF none
  std::uint32_t tint() const { return tint_; }
  void setSmoothing(bool smooth);
  // From now on corners stay as they are, edges stretch one way, the centre both; width and height set the size that
  // the picture is stretched to, not the scale.
  void stretch(const base::Rect& centre, double width, double height);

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
  std::optional<base::Rect> centre_;  // of a stretched picture, in its own pixels
  std::uint32_t tint_ = 0xFFFFFF;
  bool smoothing_ = true;
};

// A board of any size from a small picture.
class NineSlice : public Image {
 public:
  NineSlice(base::Ref<Texture> texture, const base::Rect& centre, double width, double height)
      : Image(std::move(texture)) {
    stretch(centre, width, height);
  }
};

// One colour. Takes touches unless switched off.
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

// Images merged with their positions into one drawable of one texture. What was added does not change afterwards.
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

// An image that the animation clock advances; its owner keeps the time line.
class FrameClipBase : public Image {
 public:
  explicit FrameClipBase(base::Ref<Texture> texture = {}, double framesPerSecond = 24)
      : Image(std::move(texture)), framesPerSecond_(framesPerSecond) {}
  virtual void play() { playing_ = true; }
  virtual void stop() { playing_ = false; }
  bool playing() const { return playing_; }
  double framesPerSecond() const { return framesPerSecond_; }
  bool loop = true;

 private:
  double framesPerSecond_;
  bool playing_ = true;
};

}  // namespace platform
