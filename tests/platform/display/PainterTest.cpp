// Checks the lists of draw calls that `Painter` makes from display trees. Nothing is drawn.
#include "platform/display/Painter.h"

#include <gtest/gtest.h>

#include "platform/display/Image.h"

using namespace platform;
using base::make, base::Rect, base::Ref;

namespace {

// The tests share this texture. It's 100 pixels wide and high, so u and v times 100 are pixels.
Ref<Texture> sheet() {
  static Ref<Texture> texture = Texture::fromPicture(Picture(100, 100, 0xFFFFFFFF));
  return texture;
}

struct Drawn {
  explicit Drawn(DisplayObject& tree, double scale = 1) {
    Painter(list, {scale, 0, 0, scale, 0, 0}).paint(tree);
    list.sort();
  }
  // Position and size of a quad on the screen.
  Rect bounds(int quad) const {
    // Vertices 0 and 3 are opposite corners, so this fits only quads that aren't turned. A
    // mirrored one has a negative width.
    auto *a = &list.vertices[std::size_t(quad) * 4], *b = a + 3;
    return {a->x, a->y, b->x - a->x, b->y - a->y};
  }
  Rect source(int quad) const {  // in pixels of the sheet
    auto *a = &list.vertices[std::size_t(quad) * 4], *b = a + 3;
    return {
        std::round(a->u * 100), std::round(a->v * 100), std::round((b->u - a->u) * 100),
        std::round((b->v - a->v) * 100)};
  }
  // Adds up the two triangles of each quad, 0 1 2 and 2 1 3, as half the cross product of two
  // sides. Without `abs`, mirrored triangles would be subtracted.
  double area() const {  // the covered area in square pixels
    double sum = 0;
    for (std::size_t i = 0; i < list.vertices.size(); i += 4) {
      auto* v = &list.vertices[i];
      for (auto [a, b, c] : {std::array{0, 1, 2}, std::array{2, 1, 3}})
        sum += std::abs((v[b].x - v[a].x) * (v[c].y - v[a].y) - (v[b].y - v[a].y) * (v[c].x - v[a].x)) / 2;
    }
    return sum;
  }
  DrawList list;
};

}  // namespace

TEST(Painter, NeighborsShareOneDrawCall) {
  auto stage = make<Stage>();
  auto other = Texture::fromPicture(Picture(8, 8, 0xFF00FF00));
  for (int i = 0; i < 30; ++i) {
    auto image = make<Image>(Texture::region(sheet(), {double(i), 0, 24, 10}));
    image->setPosition(i * 20, i);
    if (i % 3 == 0) image->setClip(Rect{2, 2, 5, 5});
    stage->addChild(image);
  }
  EXPECT_EQ(Drawn(*stage).list.drawCalls(), 1);
  // The next image overlaps this one, so it can't join the draw call before it. That makes three:
  // before, this one and after.
  stage->childAt(16)->setBlend(Blend::Erase);
  EXPECT_EQ(Drawn(*stage).list.drawCalls(), 3);
  // The new image lies at (0, 0), over the first one. Those from x = 100 on don't touch it and
  // still join the first draw call, so there is only one more.
  stage->addChildAt(make<Image>(other), 5);
  EXPECT_EQ(Drawn(*stage).list.drawCalls(), 4);
  // The insertion has moved the erasing image from 16 to 17. With both of these gone, a single
  // texture and blend mode remain.
  stage->childAt(5)->setVisible(false);
  stage->childAt(17)->setAlpha(0);
  EXPECT_EQ(Drawn(*stage).list.drawCalls(), 1);
}

// The images are at the given x positions, and use two textures in turn. A quad may join an earlier draw call of its
// texture if it doesn't overlap anything that was drawn since.
TEST(Painter, QuadJoinsAnEarlierDrawIfNothingIsBetween) {
  auto other = Texture::fromPicture(Picture(40, 40, 0xFF00FF00));
  struct Case {
    const char* what;
    std::vector<double> positions;
    std::vector<std::vector<double>> draws;
  } cases[] = {
      {"apart", {0, 100, 200, 300}, {{0, 200}, {100, 300}}},
      {"over its own kind", {0, 100, 20, 300}, {{0, 20}, {100, 300}}},
      {"over the other", {0, 100, 120, 300}, {{0}, {100, 300}, {120}}},
      {"over one that joined", {0, 100, 200, 300, 310}, {{0, 200}, {100, 300}, {310}}},
      {"past a later draw of its kind", {0, 5, 10, 200, 400}, {{0, 400}, {5, 200}, {10}}},
      {"beyond the window", {-900, 100, -800, 2000, 2100}, {{-900, -800}, {100, 2000}, {2100}}},
  };
  // Images are 40 wide. In "past a later draw of its kind", 10 overlaps 5 and needs a new draw,
  // but 400 overlaps nothing and joins the draw of 0, not the later one of 10.
  for (auto& c : cases) {
    auto stage = make<Stage>();
    for (std::size_t i = 0; i < c.positions.size(); ++i) {
      auto image = make<Image>(i % 2 ? other : Texture::region(sheet(), {0, 0, 40, 40}));
      image->setX(c.positions[i]);
      stage->addChild(image);
    }
    Drawn drawn(*stage);
    std::vector<std::vector<double>> draws;
    for (auto& draw : drawn.list.draws) {
      draws.emplace_back();
      for (auto quad = draw.first; quad < draw.first + draw.count; ++quad)
        draws.back().push_back(drawn.bounds(int(quad)).x);
    }
    EXPECT_EQ(draws, c.draws) << c.what;
  }
}

TEST(Painter, DrawsTransformedImages) {
  // The region is the visible part of a picture of 40 x 50 whose edges were cut off. It begins at
  // (5, 6) within that picture.
  Ref<Texture> trimmed = Texture::region(sheet(), {20, 30, 10, 20}, Rect{-5, -6, 40, 50});
  auto image = make<Image>(trimmed);
  image->setPosition(100, 100);
  auto shown = [&](double scale = 1) { return Drawn(*image, scale); };

  EXPECT_EQ(image->width(), 40);
  EXPECT_EQ(shown().bounds(0), (Rect{105, 106, 10, 20}));
  EXPECT_EQ(shown().source(0), (Rect{20, 30, 10, 20}));
  EXPECT_EQ(shown(1.5).bounds(0), (Rect{157.5, 159, 15, 30}));
  image->setScaleX(-1);
  EXPECT_EQ(shown().bounds(0), (Rect{95, 106, -10, 20}));
  image->setScaleX(1);
  image->setWidth(80);
  // The full width goes from 40 to 80, so the missing edge is stretched as well: 100 + 2 * 5 =
  // 110.
  EXPECT_EQ(shown().bounds(0), (Rect{110, 106, 20, 20}));
  image->setTexture(sheet());  // keeps the size, unlike `fitToTexture`
  EXPECT_EQ(shown().bounds(0), (Rect{100, 100, 80, 50}));
  image->fitToTexture();
  image->setScale(1);
  EXPECT_EQ(shown().bounds(0), (Rect{100, 100, 100, 100}));

  image->setTint(0xFF8000);
  image->setAlpha(0.5);
  auto list = shown().list;
  auto& color = list.vertices[0].color;
  // Colors are multiplied by alpha: 255 * 0.5 gives 128, and 128 * 0.5 gives 64.
  EXPECT_EQ((std::array{color[0], color[1], color[2], color[3]}), (std::array<std::uint8_t, 4>{128, 64, 0, 128}));
}

TEST(Painter, NineSlicesKeepTheirCorners) {
  Ref<Texture> texture = Texture::region(sheet(), {10, 10, 60, 40});
  // The inner part leaves edges of 20 on the left, 10 at the top, 10 on the right and 15 at the
  // bottom. They keep their size, so the middle of the box becomes 200 - 30 = 170 by 100 - 25 =
  // 75.
  auto box = make<NineSlice>(texture, Rect{20, 10, 30, 15}, 200, 100);
  Drawn drawn(*box);
  ASSERT_EQ(drawn.list.vertices.size(), 36u);
  EXPECT_EQ(drawn.bounds(0), (Rect{0, 0, 20, 10}));
  EXPECT_EQ(drawn.bounds(4), (Rect{20, 10, 170, 75}));
  EXPECT_EQ(drawn.source(4), (Rect{30, 20, 30, 15}));
  EXPECT_EQ(drawn.bounds(8), (Rect{190, 85, 10, 15}));
  EXPECT_EQ(drawn.area(), 200 * 100);
  box->setWidth(15);  // no room for both corners
  EXPECT_EQ(Drawn(*box).area(), 15 * 100);
  EXPECT_EQ(box->width(), 15);

  // The texture lacks its transparent edges, but the box keeps its full size.
  auto trimmed = Texture::region(sheet(), {10, 10, 50, 30}, Rect{-5, -5, 60, 40});
  auto same = make<NineSlice>(trimmed, Rect{20, 10, 30, 15}, 200, 100);
  // The missing 5 pixels are taken from the corner: 20 x 10 becomes 15 x 5, moved by 5 in both
  // directions.
  EXPECT_EQ(Drawn(*same).bounds(0), (Rect{5, 5, 15, 5}));
  EXPECT_EQ(same->width(), 200);
}

TEST(Painter, ClipsAtAnyAngle) {
  auto picture = make<Image>(sheet());
  auto holder = make<Container>();
  holder->addChild(picture);
  holder->setPosition(300, 300);
  struct Case {
    const char* what;
    double angle, scale;
    Rect outer, inner;
    double area;
  } cases[] = {
      {"upright", 0, 1, {10, 20, 30, 40}, {-500, -500, 1000, 1000}, 30 * 40},
      {"nested", 0, 2, {0, 0, 50, 100}, {25, 90, 50, 50}, 25 * 10 * 4},
      {"turned", 30, 1, {10, 20, 30, 40}, {-500, -500, 1000, 1000}, 30 * 40},
      {"turned, nested, mirrored", 77, -1.5, {0, 0, 50, 100}, {25, 90, 50, 50}, 25 * 10 * 2.25},
      {"apart", 10, 1, {0, 0, 10, 10}, {20, 20, 5, 5}, 0},
  };
  // Both clips use the same units, as the picture isn't moved within the holder. In the nested
  // cases, x from 25 to 50 and y from 90 to 100 remains. This area grows with the square of the
  // scale.
  for (auto& c : cases) {
    holder->setRotation(c.angle);
    holder->setScaleX(c.scale);
    holder->setScaleY(std::abs(c.scale));
    holder->setClip(c.outer);
    picture->setClip(c.inner);
    EXPECT_NEAR(Drawn(*holder).area(), c.area, 0.05) << c.what;
  }
  // The part of the image that remains visible must not move.
  holder->setRotation(0);
  holder->setScale(1);
  holder->setClip(Rect{10, 20, 30, 40});
  picture->setClip(std::nullopt);
  Drawn drawn(*holder);
  // The holder is at 300 and unscaled, so a vertex at x = 310 must have u = 0.1. Cutting a quad
  // has to change both alike.
  for (auto& v : drawn.list.vertices) {
    EXPECT_NEAR(v.x - 300, v.u * 100, 1e-3);
    EXPECT_NEAR(v.y - 300, v.v * 100, 1e-3);
  }
}

TEST(Painter, ScrollingMovesAndClips) {
  auto list = make<Container>();
  list->addChild(make<Image>(sheet()));
  list->setPosition(200, 100);
  list->setScroll(Rect{0, 70, 100, 50});
  Drawn drawn(*list);
  // The view begins at 70 and is 50 high, but the image ends at 100, so 30 rows remain. They move
  // up to the list's own y of 100.
  EXPECT_EQ(drawn.area(), 100 * 30);
  double top = 1e9;
  for (auto& v : drawn.list.vertices) top = std::min<double>(top, v.y);
  EXPECT_EQ(top, 100);
}

TEST(Painter, FreedTexturesDrawNothing) {
  auto texture = Texture::fromPicture(Picture(8, 8, 0xFFFFFFFF));
  auto region = Texture::region(texture, {0, 0, 4, 4});
  auto image = make<Image>(region);
  region->dispose();  // the texture itself remains
  EXPECT_EQ(Drawn(*image).list.drawCalls(), 1);
  // Disposing the texture also affects its regions, so the image that still holds one draws
  // nothing.
  texture->dispose();
  texture->dispose();
  texture->root()->upload(Picture(8, 8, 0xFFFFFFFF));  // comes too late, and does nothing
  EXPECT_EQ(Drawn(*image).list.drawCalls(), 0);
  EXPECT_EQ(Drawn(*make<Image>()).list.drawCalls(), 0);
}
