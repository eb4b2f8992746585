/*
 * Turns images, plain rectangles and batches into calls of the `Painter`. An image keeps its own
 * size apart from that of its texture, and the texture is scaled to it when drawn. Once a center
 * is set, the image is cut into nine parts instead, and a change of size moves the cuts rather
 * than the scale. A batch stores finished matrices, colors and references to textures, so drawing
 * it no longer needs the images it was made from.
 */
#include "platform/display/Image.h"

#include <algorithm>
#include <array>

#include "platform/display/Painter.h"

namespace platform {

Image::Image(base::Ref<Texture> texture) { setTexture(std::move(texture)); }

// The first texture gives the image its size. A later one of another size is scaled to the
// existing size until `fitToTexture` is called.
void Image::setTexture(base::Ref<Texture> texture) {
  texture_ = std::move(texture);
  if (naturalWidth_ == 0 && naturalHeight_ == 0) fitToTexture();
}

void Image::fitToTexture() {
  // With nine-slice scaling the size is the one asked for in `stretch`, not that of the texture.
  if (center_) return;
  naturalWidth_ = texture_ ? texture_->width() : 0;
  naturalHeight_ = texture_ ? texture_->height() : 0;
}

void Image::setTint(std::uint32_t color) { tint_ = color; }
void Image::setSmoothing(bool smooth) { smoothing_ = smooth; }

// `center` is in units of the whole texture, including transparent borders that were trimmed.
void Image::stretch(const base::Rect& center, double width, double height) {
  center_ = center;
  naturalWidth_ = width;
  naturalHeight_ = height;
}

void Image::setWidth(double value) {
  if (center_) {
    naturalWidth_ = value;
  } else {
    DisplayObject::setWidth(value);
  }
}

void Image::setHeight(double value) {
  if (center_) {
    naturalHeight_ = value;
  } else {
    DisplayObject::setHeight(value);
  }
}

void Image::dispose() {
  DisplayObject::dispose();
  texture_ = nullptr;
}

// Without a texture the bounds are empty, even if a size is still set.
base::Rect Image::ownBounds() const {
  return texture_ ? base::Rect{0, 0, naturalWidth_, naturalHeight_} : base::Rect();
}

void Image::draw(Painter& painter) {
  if (!texture_) return;
  if (center_) {
    drawStretched(painter);
    return;
  }
  painter.picture(*texture_, naturalWidth_, naturalHeight_, tint_, 1, smoothing_);
}

// Cuts the texture at the edges of `center` into 3 x 3 parts, and gives each its own scale.
void Image::drawStretched(Painter& painter) {
  if (!texture_->root()) return;
  const base::Rect& region = texture_->regionInRoot();
  // A trimmed texture has a frame with a negative offset: at x = -5 its pixels begin at 5 in the
  // whole texture.
  double left = texture_->frame() ? -texture_->frame()->x : 0, top = texture_->frame() ? -texture_->frame()->y : 0;
  double w = texture_->width(), h = texture_->height();
  // The borders keep their size, unless the target is too small for both. Then they shrink by the same factor.
  auto edges = [](double from, double middle, double size, double target) {
    // Borders of 10 and 10 with a target of 100 give cuts at 0, 10, 90 and 100. With a target of
    // 10 they are halved: 0, 5, 5 and 10, which leaves no middle. The tiny minimum avoids a
    // division by zero without borders.
    double end = size - from - middle, fit = std::min(1., target / std::max(1e-9, from + end));
    return std::array{0., from * fit, target - end * fit, target};
  };
  auto x = edges(center_->x, center_->width, w, naturalWidth_),
       y = edges(center_->y, center_->height, h, naturalHeight_);
  double u[] = {0, center_->x, center_->right(), w}, v[] = {0, center_->y, center_->bottom(), h};
  for (int i = 0; i < 3; ++i)
    for (int j = 0; j < 3; ++j) {
      // The texture lacks transparent borders that were trimmed, so draw only the part that it has.
      base::Rect wanted{u[i], v[j], u[i + 1] - u[i], v[j + 1] - v[j]};
      base::Rect there = wanted.intersection({left, top, region.width, region.height});
      // Also skips parts without width or height, by which the next lines would divide.
      if (there.empty()) continue;
      double sx = (x[std::size_t(i) + 1] - x[std::size_t(i)]) / wanted.width;
      double sy = (y[std::size_t(j) + 1] - y[std::size_t(j)]) / wanted.height;
      // The source moves from the whole texture to the root: with a region at 200 and `left` 5,
      // position 5 is read at 200. What was trimmed from a part shifts its target by the same
      // share.
      painter.quad(
          *texture_->root(), {region.x + there.x - left, region.y + there.y - top, there.width, there.height},
          {x[std::size_t(i)] + (there.x - wanted.x) * sx, y[std::size_t(j)] + (there.y - wanted.y) * sy,
           there.width * sx, there.height * sy},
          tint_);
    }
}

// `opacity_` belongs to the color, and the painter multiplies it by the alpha in effect.
Quad::Quad(double width, double height, std::uint32_t color, double alpha)
    : width_(width), height_(height), color_(color), opacity_(alpha) {}

void Quad::setColor(std::uint32_t color) { color_ = color; }
base::Rect Quad::ownBounds() const { return {0, 0, width_, height_}; }
void Quad::draw(Painter& painter) { painter.rect({0, 0, width_, height_}, color_, opacity_); }

void Batch::add(const Image& image) {
  if (!image.texture()) return;
  base::Rect own = image.ownBounds();
  double x = own.width / image.texture()->width(), y = own.height / image.texture()->height();
  // Pieces are drawn at the size of their texture, so the size of the image goes into the matrix:
  // 50 units for a texture of 100 give a factor of 0.5. It is the right factor of the product, so
  // it applies before the image's own matrix.
  pieces_.push_back({image.texture(), image.matrix() * base::Matrix{x, 0, 0, y, 0, 0}, image.alpha(), image.tint()});
  bounds_ = bounds_.united(image.matrix().bounds(own));
}

// Copies the pieces one by one, with the batch's matrix and alpha worked in, so batches don't nest
// and `batch` may change afterwards.
void Batch::add(const Batch& batch) {
  for (const Piece& piece : batch.pieces_)
    pieces_.push_back({piece.texture, batch.matrix() * piece.matrix, batch.alpha() * piece.alpha, piece.tint});
  // This transforms the box around the batch, so with a rotation it can be larger than the pieces
  // need.
  bounds_ = bounds_.united(batch.matrix().bounds(batch.bounds_));
}

void Batch::reset() {
  pieces_.clear();
  bounds_ = {};
}

// Clearing the pieces also gives up their references to textures.
void Batch::dispose() {
  DisplayObject::dispose();
  reset();
}

base::Rect Batch::ownBounds() const { return bounds_; }

void Batch::draw(Painter& painter) {
  for (const Piece& piece : pieces_)
    painter.picture(
        *piece.texture, piece.texture->width(), piece.texture->height(), piece.tint, piece.alpha, true, &piece.matrix);
}

}  // namespace platform
