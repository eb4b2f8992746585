// Measures how long the display code needs to animate and paint a frame with as many objects as a full battle. Compares
// this with the time that SDL and its driver need to draw the same triangles. Fails if a limit is exceeded.
#include <SDL2/SDL.h>
#include <fmt/format.h>

#include <algorithm>
#include <filesystem>
#include <map>
#include <memory>

#include "Measure.h"
#include "engine/media/BitmapMovie.h"
#include "platform/display/Image.h"
#include "platform/display/Painter.h"
#include "platform/display/Particles.h"
#include "platform/display/Skeleton.h"
#include "platform/display/TextField.h"
#include "platform/files/Files.h"

namespace {

using namespace platform;
using base::make, base::Rect, base::Ref;

constexpr double kFrameSeconds = 1 / 60.;
constexpr int kMaxDraws = 60;
constexpr double kMaxShareOfSdl = 0.5;

Ref<Texture> whiteTexture(int size) { return Texture::fromPicture(Picture(size, size, 0xFFFFFFFF)); }

media::AnimationRes sequence(const Ref<Texture>& page, int number) {
  auto animation = std::make_shared<media::Animation>();
  for (int i = 0; i < 12; ++i) {
    double x = (number * 12 + i) % 16 * 60, y = (number * 12 + i) / 16 % 16 * 60;
    animation->frames.push_back(Texture::region(page, {x, y, 56, 52}, Rect{-2, -4, 60, 60}));
  }
  return animation;
}

struct FullStage {
  Ref<Stage> stage = make<Stage>();
  Ref<Texture> board = whiteTexture(1024), gems = whiteTexture(1024), lane = whiteTexture(2048),
               bodies = whiteTexture(1024);
  std::vector<Ref<DisplayObject>> gemViews;
  int objectCount = 0;

  template <class T>
  T* add(Container* to, const Ref<T>& object, double x, double y) {
    object->setPosition(x, y);
    to->addChild(object);
    ++objectCount;
    return object.get();
  }
  template <class T>
  T* movie(Container* to, const Ref<Texture>& page, double x, double y) {
    auto movie = make<T>(sequence(page, objectCount));
    movie->play();
    return add(to, movie, x, y);
  }

  FullStage() {
    auto backdrop = make<Batch>(), tiles = make<Batch>();
    for (int i = 0; i < 53; ++i) {
      auto image = make<Image>(Texture::region(board, {double(i % 16 * 64), double(i / 16 * 64), 64, 64}));
      image->setPosition(i % 7 * 86, i / 7 * 66);
      (i < 11 ? backdrop : tiles)->add(*image);
    }
    add(stage.get(), backdrop, 0, 0);
    add(stage.get(), tiles, 52, 140);
    objectCount += 51;

    auto layer = [&] {
      auto result = make<Container>();
      stage->addChild(result);
      return result;
    };
    auto gemLayer = layer();
    gemLayer->setClip(Rect{52, 140, 602, 462});
    for (int i = 0; i < 42; ++i)
      gemViews.push_back(movie<media::BitmapMovie>(gemLayer.get(), gems, 52 + i % 7 * 86, 140 + i / 7 * 77));
    auto laneLayer = layer();
    for (int i = 0; i < 100; ++i) {
      auto unit = make<Container>();
      unit->setPosition(i * 9, 20 + i % 5 * 8);
      unit->setScaleX(i % 2 ? -1 : 1);
      laneLayer->addChild(unit);
      movie<media::BitmapMovie>(unit.get(), lane, -30, -30);
      for (int marker = 0; marker < 3; ++marker)
        add(unit.get(), make<Image>(Texture::region(lane, {marker * 20., 1200, 20, 20})), marker * 15, -40);
    }
    auto effects = layer();
    for (int i = 0; i < 100; ++i) movie<media::BitmapMovie>(effects.get(), lane, i * 37 % 900, i * 91 % 600);
    trails(layer().get());
    figures(layer().get());
    for (int i = 0; i < 25; ++i)
      add(stage.get(), make<TextField>(100, 30, fmt::format("{}", i * 37), "Verdana", 20, 0xFFFFFF), i * 36, 600);
    for (int i = 0; i < 100; ++i) {  // a hundred objects with a tween
      DisplayObject* object = i < 42 ? gemViews[std::size_t(i)].get() : effects->childAt(i);
      Tween::to(object, 0.5, {{prop::scaleX, 1.2}, {prop::alpha, 0.6}}, ease::quadOut, {.endless = true});
    }
  }

  void trails(Container* layer) {
    auto xml =
        Xml::parse(R"(<particles max="40" life="0.5" speed="60" spread="360" sizeFrom="24" sizeTo="4" spin="90"/>)");
    for (int i = 0; i < 16; ++i) {
      auto trail = make<ParticleSystem>(Texture::region(lane, {100, 1200, 32, 32}), *xml);
      trail->start();
      AnimationClock::add(trail.get());
      add(layer, trail, 60 + i * 50, 300);
    }
  }

  void figures(Container* layer) {
    std::string parts, pictures, keys, atlas = "<atlas>";
    for (int i = 0; i < 14; ++i) {
      std::string comma = i ? "," : "";
      parts += comma + fmt::format(R"({{"in": {}, "x": 5, "y": -8}})", i ? (i - 1) / 2 : -1);
      pictures += comma + fmt::format(R"({{"name": "p{}", "part": {}, "x": -20, "y": -20}})", i, i);
      keys += comma + fmt::format(R"("{}": {{"turn": [0, 0, 0.5, 20, 1, 0], "y": [0, 0, 0.3, 4, 1, 0]}})", i);
      atlas += fmt::format(R"(<SubTexture name="p{}" x="{}" y="0" width="40" height="40"/>)", i, i * 42);
    }
    std::string json = R"({"box": [-60, -60, 120, 120], "parts": [)" + parts + R"(], "pictures": [)" + pictures +
                       R"(], "animations": {"idle": {"length": 1, "keys": {)" + keys + "}}}}";
    auto data = SkeletonData::fromJson(
        base::Bytes(json.begin(), json.end()), make<TextureAtlas>(bodies, *Xml::parse(atlas + "</atlas>")));
    for (int i = 0; i < 7; ++i) {
      auto figure = make<SkeletonAnimation>(data);
      figure->setAnimation("idle", true);
      AnimationClock::add(figure.get());
      add(layer, figure, 100 + i * 120, 400);
    }
  }

  void boardFalls() {
    for (auto& gem : gemViews) {
      double floor = gem->y();
      gem->setY(floor - 77);
      Tween::to(gem.get(), 0.4, {{prop::y, floor}}, ease::bounceOut);
    }
  }
};

// Draws the same triangles with SDL alone.
struct SdlDrawing {
  SDL_Window* window = nullptr;
  SDL_Renderer* device = nullptr;
  std::map<TextureRoot*, SDL_Texture*> textures;
  std::vector<int> indices;

  bool open() {
    SDL_setenv("SDL_VIDEODRIVER", "offscreen", 0);
    SDL_SetHint(SDL_HINT_RENDER_BATCHING, "1");
    if (SDL_Init(SDL_INIT_VIDEO) != 0) return false;
    window = SDL_CreateWindow("", 0, 0, 960, 640, 0);
    device = window ? SDL_CreateRenderer(window, -1, SDL_RENDERER_ACCELERATED) : nullptr;
    return device;
  }
  void prepare(const DrawList& list) {
    for (auto& draw : list.draws) {
      SDL_Texture*& texture = textures[draw.root];
      if (texture) continue;
      texture = SDL_CreateTexture(
          device, SDL_PIXELFORMAT_ARGB8888, SDL_TEXTUREACCESS_STATIC, int(draw.root->width()),
          int(draw.root->height()));
      SDL_SetTextureBlendMode(texture, SDL_BLENDMODE_BLEND);
    }
    for (int first = int(indices.size()) / 6 * 4; first < int(list.vertices.size()); first += 4)
      for (int corner : {0, 1, 2, 2, 1, 3}) indices.push_back(first + corner);
  }
  void draw(const DrawList& list) {
    constexpr int kStride = sizeof(DrawList::Vertex);
    for (auto& draw : list.draws) {
      const DrawList::Vertex* vertices = &list.vertices[std::size_t(draw.first) * 4];
      SDL_RenderGeometryRaw(
          device, textures[draw.root], &vertices->x, kStride, reinterpret_cast<const SDL_Color*>(vertices->color),
          kStride, &vertices->u, kStride, int(draw.count) * 4, indices.data(), int(draw.count) * 6, sizeof(int));
    }
  }
};

double median(std::vector<double>& values) {
  std::nth_element(values.begin(), values.begin() + std::ptrdiff_t(values.size() / 2), values.end());
  return values[values.size() / 2];
}

}  // namespace

int main() {  // run it in the project's folder, which contains `package/`
  Files::setFolders("package", std::filesystem::temp_directory_path());
  SdlDrawing sdl;
  if (!sdl.open()) {
    fmt::print("no graphics device: {}\n", SDL_GetError());
    return 1;
  }
  FullStage fullStage;
  DrawList list;
  std::vector<double> moving, painting, queueing, device;
  int mostDraws = 0;
  long quietAllocations = 0;
  constexpr int kFrames = 600, kFallInterval = 120;  // ten seconds; the board falls every two seconds
  for (auto* times : {&moving, &painting, &queueing, &device}) times->reserve(kFrames);
  for (int frame = 0; frame < kFrames; ++frame) {
    if (frame % kFallInterval == 0) fullStage.boardFalls();
    long before = allocations;
    double start = processorTime();
    Tween::advance(kFrameSeconds);
    AnimationClock::advance(kFrameSeconds);
    DisplayObject::sendFrames();
    double moved = processorTime();
    list.reset();
    Painter(list, {}).paint(*fullStage.stage);
    list.sort();
    double painted = processorTime();
    if (frame >= kFrames - 60) quietAllocations += allocations - before;

    sdl.prepare(list);
    SDL_RenderClear(sdl.device);
    double handedOver = processorTime();
    sdl.draw(list);
    queueing.push_back(processorTime() - handedOver);
    SDL_RenderFlush(sdl.device);
    device.push_back(processorTime() - handedOver);
    SDL_RenderPresent(sdl.device);
    moving.push_back(moved - start);
    painting.push_back(painted - moved);
    mostDraws = std::max(mostDraws, list.drawCalls());
  }
  double ownTime = median(moving) + median(painting), sdlTime = median(device);
  fmt::print("{} objects, {} quads\n", fullStage.objectCount, list.vertices.size() / 4);
  fmt::print(
      "animating {:.3f} ms, painting {:.3f} ms; SDL {:.3f} ms, with its driver {:.3f} ms\n", median(moving),
      median(painting), median(queueing), sdlTime);
  fmt::print(
      "share of SDL's time {:.2f} (limit {}), {} draw calls (limit {}), {} allocations in a quiet second\n",
      ownTime / sdlTime, kMaxShareOfSdl, mostDraws, kMaxDraws, quietAllocations);
  return ownTime <= sdlTime * kMaxShareOfSdl && mostDraws <= kMaxDraws && quietAllocations == 0 ? 0 : 1;
}
