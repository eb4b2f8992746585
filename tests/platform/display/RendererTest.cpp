// Draws in an invisible window, and checks the resulting pixels.
#include "platform/display/Renderer.h"

#include <SDL2/SDL.h>
#include <fmt/format.h>
#include <gtest/gtest.h>

#include "platform/display/Image.h"
#include "platform/display/Shape.h"
#include "platform/display/TextField.h"
#include "platform/files/Files.h"
#include "platform/time/Clock.h"

using namespace platform;
using base::make, base::Rect, base::Ref;

namespace {

// Colors are 0xAARRGGBB. kBack is the opaque form of the 0x204060 that SetUp puts behind
// everything, so the mixed colors expected below can be computed from it. Half-transparent red
// over it gives 0xFF902030, for example: (255 + 32) / 2 = 0x90, 64 / 2 = 0x20 and 96 / 2 = 0x30.
constexpr std::uint32_t kBack = 0xFF204060, kRed = 0xFFFF0000, kGreen = 0xFF00FF00, kBlue = 0xFF0000FF;

struct RendererTest : testing::Test {
  void SetUp() override {
    // SDL picks its video driver in SDL_Init, so this has to be set before. The 1 overwrites a
    // value from the environment.
    SDL_setenv("SDL_VIDEODRIVER", "offscreen", 1);
    ASSERT_EQ(SDL_Init(SDL_INIT_VIDEO), 0);
    window = SDL_CreateWindow("", 0, 0, 400, 300, 0);
    ASSERT_TRUE(Renderer::open(window));
    stage = make<Stage>(400, 300);
    auto back = add(make<Quad>(400, 300, 0x204060), 0, 0);
    back->setBlend(Blend::None);
  }
  void TearDown() override {
    // The stage and the texture are let go while the renderer is still open, and the window goes
    // only after the renderer that draws into it.
    stage = nullptr;
    quarters = nullptr;
    Renderer::close();
    SDL_DestroyWindow(window);
    SDL_Quit();
  }
  // Returns a plain pointer so that a test can go on setting properties in the same statement. The
  // stage keeps the object alive after the caller's temporary reference is gone.
  template <class T>
  T* add(const Ref<T>& object, double x, double y) {
    object->setPosition(x, y);
    stage->addChild(object);
    return object.get();
  }
  void draw() {
    Painter painter(Renderer::beginFrame(), {});
    painter.paint(*stage);
    Renderer::endFrame();
  }
  struct Spot {
    int x, y;
    std::uint32_t color;
  };
  // Checks both what the player sees and a screenshot.
  void expect(std::initializer_list<Spot> spots, const char* when = "") {
    Picture shown;
    // The window is read during the frame that draw() makes, from within the callback. The
    // screenshot below is made separately, so a fault in only one of the two ways of drawing is
    // told apart by its label.
    Renderer::frameDrawn = [&] { shown = Renderer::windowPicture(); };
    draw();
    // The callback refers to the local variable shown, so it must not stay set after this call.
    Renderer::frameDrawn = nullptr;
    check(shown, spots, fmt::format("window {}", when));
    check(Renderer::picture(), spots, fmt::format("screenshot {}", when));
  }
  // Compares the four channels one by one and allows each to be off by 1, because mixing may round
  // either way: 143.5 may become 0x8F or 0x90. The spots must lie within the picture, since the
  // index is not checked.
  static void check(const Picture& shown, std::initializer_list<Spot> spots, const std::string& when) {
    for (const Spot& spot : spots) {
      std::uint32_t got = shown.pixels[std::size_t(spot.y * shown.width + spot.x)];
      int difference = 0;
      for (int shift : {0, 8, 16, 24})
        difference = std::max(difference, std::abs(int(got >> shift & 255) - int(spot.color >> shift & 255)));
      EXPECT_LE(difference, 1) << when << " at " << spot.x << ", " << spot.y
                               << fmt::format(": {:08x}, not {:08x}", got, spot.color);
    }
  }

  // An image with four quarters of 20 x 20 pixels: red, green, blue and transparent.
  Ref<Texture> quarters = [] {
    // This initializer runs when the fixture is constructed, before SetUp opens the renderer. The
    // texture must therefore be creatable without a context.
    Picture picture(40, 40);
    for (int y = 0; y < 40; ++y)
      for (int x = 0; x < 40; ++x)
        picture.pixels[std::size_t(y * 40 + x)] = y < 20 ? (x < 20 ? kRed : kGreen) : (x < 20 ? kBlue : 0);
    return Texture::fromPicture(std::move(picture));
  }();
  SDL_Window* window = nullptr;
  Ref<Stage> stage;
};

}  // namespace

TEST_F(RendererTest, DrawsImagesWithTheirBlendModes) {
  add(make<Image>(quarters), 10, 10);
  // Mirrored at its own origin, the image covers x from 70 to 110, with green on the left and red
  // on the right.
  add(make<Image>(quarters), 110, 10)->setScaleX(-1);
  // The tint multiplies the channels: 255 * 0x80 / 255 leaves 0x80 of the red.
  add(make<Image>(quarters), 120, 10)->setTint(0x808080);
  add(make<Image>(quarters), 170, 10)->setAlpha(0.5);
  // Erasing turns the background black where the image is opaque. Its transparent quarter, at 250,
  // 40, leaves the background as it was.
  add(make<Image>(quarters), 220, 10)->setBlend(Blend::Erase);
  // The sum is limited per channel: 0xFF + 0x20 stays 0xFF, while green and blue keep the 0x40 and
  // 0x60 of the background.
  add(make<Image>(quarters), 270, 10)->setBlend(Blend::Add);
  expect(
      {{20, 20, kRed},
       {40, 20, kGreen},
       {20, 40, kBlue},
       {40, 40, kBack},
       {80, 20, kGreen},
       {100, 20, kRed},
       {130, 20, 0xFF800000},
       {180, 20, 0xFF902030},
       {200, 40, kBack},
       {230, 20, 0xFF000000},
       {250, 40, kBack},
       {280, 20, 0xFFFF4060}});
}

// The scale mode belongs to the texture, which all three images share.
TEST_F(RendererTest, SmoothsOnlyImagesThatWantIt) {
  auto other = Texture::fromPicture(Picture(20, 20, kRed));
  for (int i = 0; i < 3; ++i) {
    auto* image = add(make<Image>(quarters), i * 130, 0);
    image->setScale(3);
    image->setSmoothing(i != 1);
    // A different texture is drawn between the images that share one. It lies over their blue
    // quarter, so red at 30, 110 also shows that the drawing order is kept.
    add(make<Image>(other), i * 130 + 20, 100);
  }
  // Pixel 59 has its center at 59.5 / 3 = 19.83 in the texture, between the texel centers 19.5
  // (red) and 20.5 (green). That makes two thirds red, 0xAA, and one third green, 0x55. Without
  // smoothing, the nearest texel is plain red.
  constexpr std::uint32_t kMixed = 0xFFAA5500;  // beside the edge between red and green
  expect({{59, 30, kMixed}, {189, 30, kRed}, {319, 30, kMixed}, {30, 110, kRed}, {160, 110, kRed}, {290, 110, kRed}});
}

TEST_F(RendererTest, DrawsShapesWithHolesAndLines) {
  auto shape = make<Shape>();
  shape->lineStyle(4, 0xFFFFFF);
  shape->beginFill(0xFF0000, 0.5);
  shape->drawRect(0, 0, 100, 80);
  shape->lineStyle();
  // A second figure within the same fill cuts a hole into the first. On the stage its center is at
  // 50 + 50, 50 + 40, where the background must show.
  shape->drawEllipse(30, 20, 40, 40);
  shape->endFill();
  add(shape, 50, 50);
  // The line is centered on the edge of the rectangle, 2 pixels to either side. So x = 50 is
  // white, while x = 45 is already outside.
  expect({{60, 60, 0xFF902030}, {100, 90, kBack}, {45, 60, kBack}, {50, 90, 0xFFFFFFFF}, {99, 50, 0xFFFFFFFF}});
}

TEST_F(RendererTest, MaskMultipliesOneImage) {
  auto bar = make<Image>(Texture::fromPicture(Picture(200, 20, kGreen)));
  auto mask = make<Image>(Texture::fromPicture(Picture(200, 20, 0x80808080)));
  auto holder = make<Container>();
  holder->addChild(bar);
  add(holder, 100, 100);
  bar->setMask(mask);
  // The mask lets half of the bar through: green is 0x80 from the bar plus 0x20 from half the
  // background, and red and blue are half of 0x20 and 0x60.
  std::uint32_t half = 0xFF10A030;
  expect({{110, 110, half}, {290, 110, half}, {99, 110, kBack}}, "whole");
  // The mask is now 100 wide and ends at x = 200, between the two spots on the right.
  mask->setScaleX(0.5);
  expect({{110, 110, half}, {198, 110, half}, {202, 110, kBack}}, "half");
  mask->setScaleX(0);
  expect({{101, 110, kBack}}, "empty");
  // The mask is now 240 wide, longer than the bar, and must not extend it. Rotated by 90 degrees
  // around 100, 100, the bar covers x from 80 to 100 and y from 100 to 300.
  mask->setScaleX(1.2);
  holder->setRotation(90);  // the mask rotates with the container
  expect({{90, 290, half}, {90, 99, kBack}, {120, 110, kBack}}, "rotated");
  holder->setRotation(0);
  holder->setAlpha(0.5);
  // The alpha of the container and the mask multiply to a quarter: green is 0.75 * 64 + 0.25 *
  // 255, about 0x70.
  expect({{110, 110, 0xFF187048}}, "faint");
  bar->setMask(nullptr);
  holder->setAlpha(1);
  expect({{110, 110, kGreen}}, "removed");
}

TEST_F(RendererTest, RestoresTexturesAfterALostContext) {
  auto hooked = Texture::fromPicture(Picture(20, 20, kRed)), bare = Texture::fromPicture(Picture(20, 20, kRed));
  int restored = 0;
  // From here on, only the restore function can bring back the pixels of this texture.
  hooked->root()->releaseCopy();
  hooked->root()->setRestore([&](TextureRoot&) { restored += 100; });  // replaced by the next call
  hooked->root()->setRestore([&](TextureRoot& root) {
    ++restored;
    root.upload(Picture(20, 20, kBlue));
  });
  bare->root()->setRestore([](TextureRoot&) { throw std::runtime_error("its file is gone"); });
  auto shape = make<Shape>();
  shape->beginFill(0xFFFFFF);
  shape->drawEllipse(0, 0, 40, 40);
  add(make<Image>(quarters), 10, 10);
  // A region has no pixels of its own. It must turn blue when the root it belongs to is restored.
  add(make<Image>(Texture::region(hooked, {5, 5, 10, 10})), 100, 10);
  add(make<Image>(bare), 150, 10);
  add(shape, 200, 10);
  expect({{20, 20, kRed}, {105, 15, kRed}, {155, 15, kRed}, {220, 30, 0xFFFFFFFF}});
  // Taken after the first drawing, so that what has been uploaded for it is included.
  std::size_t memory = TextureRoot::memory();
  for (int round = 1; round <= 2; ++round) {
    Renderer::recreateContext();
    EXPECT_EQ(restored, round);
    expect({{20, 20, kRed}, {105, 15, kBlue}, {155, 15, kBack}, {220, 30, 0xFFFFFFFF}}, "after the loss");
  }
  // Only the texture whose restore function throws is lost, with its 1600 bytes, and the second
  // round must not subtract them again.
  EXPECT_EQ(TextureRoot::memory(), memory - 20 * 20 * 4);
}

TEST_F(RendererTest, DrawsATreeIntoAnImage) {
  auto clip = make<Container>();
  auto picture = make<Image>(quarters), mask = make<Image>(quarters);
  picture->setPosition(-500, -20);  // the picture starts at the bounds, not at the origin
  // The mask stays at 0, 0 and still covers the picture at -500, -20, so it is placed relative to
  // the image it masks.
  picture->setMask(mask);
  clip->addChild(picture);
  clip->setPosition(77, 99);
  clip->setRotation(30);
  // The object's own position and rotation are left out, otherwise the result would not be exactly
  // 40 * 2 pixels wide and high.
  Picture pixels = Renderer::picture(*clip, 2);
  ASSERT_EQ(pixels.width, 80);
  ASSERT_EQ(pixels.height, 80);
  auto at = [&](int x, int y) { return pixels.pixels[std::size_t(y * 80 + x)]; };
  EXPECT_EQ(at(10, 10), kRed);
  EXPECT_EQ(at(60, 10), kGreen);
  EXPECT_EQ(at(10, 60), kBlue);
  EXPECT_EQ(at(60, 60), 0u);
}

TEST_F(RendererTest, OutlineFillsSmallHolesOfALetter) {
  Files::setFolders(VELBROOK_ROOT "/package", std::filesystem::temp_directory_path());
  Font::registerFont(
      *Xml::parse(R"(<font><info face="Inked"/><letters line="0.2"/><typeface file="cherry-bomb.otf"/></font>)"),
      "assets/bitmapfont/");
  for (double size : {20, 30, 60, 115}) {
    auto text = make<TextField>(2 * size, 2 * size, "8", "Inked", size, 0xFFFFFF);
    Picture letter = Renderer::picture(*text);
    std::string column;  // the pixels down the middle of the letter
    for (int y = 0; y < letter.height; ++y)
      column += letter.pixels[std::size_t(y * letter.width + letter.width / 2)] >> 24 == 255 ? '#' : '.';
    std::size_t top = column.find('#'), bottom = column.rfind('#');
    // Without an opaque pixel, substr below would get npos as its start and throw.
    ASSERT_NE(top, column.npos);
    EXPECT_EQ(column.substr(top, bottom - top).find('.'), column.npos) << size << ' ' << column;
    EXPECT_NEAR(double(bottom - top + 1), size * 0.88, 2) << "including the outline of a tenth on either side";
  }
  Font::unregisterAll();
}

TEST_F(RendererTest, UploadsLargeImagesInPortions) {
  Clock::stepByHand();
  Renderer::isGameVisible = [] { return true; };
  // Returns how many calls of uploadPart it took, counting the last one, which reports completion.
  // The clock moves on by 20 between calls, and 100 means that it gave up.
  auto sendAll = [](const TextureRoot::Pixels& picture) {
    int iterations = 1;
    for (; iterations < 100 && !Renderer::uploadPart(picture); ++iterations) Clock::step(20);
    return iterations;
  };
  draw();
  auto picture = std::make_shared<const Picture>(1000, 1000, kGreen);
  EXPECT_EQ(sendAll(picture), 4);
  std::size_t sent = TextureRoot::memory();
  // The texture is made from the same shared picture, and so finds the pixels that are already
  // uploaded.
  add(make<Image>(Texture::fromPicture(picture)), 0, 0);
  EXPECT_EQ(TextureRoot::memory(), sent) << "uploaded twice";
  expect({{10, 10, kGreen}, {390, 290, kGreen}});

  auto half = std::make_shared<const Picture>(1000, 1000, kBlue);
  EXPECT_FALSE(Renderer::uploadPart(half));
  add(make<Image>(Texture::fromPicture(half)), 0, 0);  // needed now, so the rest is uploaded in one go
  expect({{10, 10, kBlue}, {390, 290, kBlue}});
  // 1000 * 1000 pixels of 4 bytes, counted once although they came in two steps.
  EXPECT_EQ(TextureRoot::memory(), sent + 4000000) << "uploaded twice";
  sent = TextureRoot::memory();

  auto late = std::make_shared<const Picture>(1000, 1000, kRed);
  EXPECT_FALSE(Renderer::uploadPart(late));
  Renderer::recreateContext();  // in the middle of the upload
  sendAll(late);
  late = nullptr;  // no longer used, so its memory must be freed
  sendAll(std::make_shared<const Picture>(1, 1));
  // Only the 4 bytes of the single pixel are added; the 4000000 of the dropped picture are gone.
  EXPECT_EQ(TextureRoot::memory(), sent + 4);
  Renderer::isGameVisible = nullptr;
}

TEST_F(RendererTest, FreesATextureWithItsLastUser) {
  std::size_t before = TextureRoot::memory();
  auto picture = Texture::fromPicture(Picture(100, 100, kRed));
  auto image = make<Image>(Texture::region(picture, {0, 0, 10, 10}));
  picture = nullptr;
  // The region shows 10 x 10 pixels but keeps the whole root alive, so 100 * 100 * 4 bytes still
  // count.
  EXPECT_EQ(TextureRoot::memory(), before + 40000);
  // Disposing is enough to let go of the texture, although the variable still refers to the image.
  image->dispose();
  EXPECT_EQ(TextureRoot::memory(), before);
}
