#include "platform/display/Renderer.h"

#include <SDL2/SDL.h>

#include <algorithm>
#ifdef __SANITIZE_ADDRESS__
#include <sanitizer/lsan_interface.h>
#endif

#include "base/Log.h"
#include "platform/display/Glyphs.h"
#include "platform/time/Clock.h"

namespace platform {
namespace {

SDL_Renderer* device = nullptr;
SDL_Window* window = nullptr;
bool isOffscreen = false;  // SDL draws offscreen, without a visible window
bool shown = true;
DrawList frames[2];
int current = 0;
TextureRoot* newestRoot = nullptr;
std::size_t usedMemory = 0;
std::vector<int> quadIndices;
std::vector<SDL_Texture*> layers;  // render targets by nesting depth, reused between frames
base::Signal<> contextCreatedSignal;

SDL_BlendMode blendMode(Blend blend) {
  auto compose = [](SDL_BlendFactor source, SDL_BlendFactor beneath) {
    return SDL_ComposeCustomBlendMode(source, beneath, SDL_BLENDOPERATION_ADD, source, beneath, SDL_BLENDOPERATION_ADD);
  };
  static const SDL_BlendMode modes[] = {
      compose(SDL_BLENDFACTOR_ONE, SDL_BLENDFACTOR_ONE_MINUS_SRC_ALPHA),  // Normal, premultiplied
      SDL_BLENDMODE_NONE,
      compose(SDL_BLENDFACTOR_ZERO, SDL_BLENDFACTOR_ONE_MINUS_SRC_ALPHA),  // Erase
      compose(SDL_BLENDFACTOR_ONE, SDL_BLENDFACTOR_ONE),                   // Add
      compose(SDL_BLENDFACTOR_ZERO, SDL_BLENDFACTOR_SRC_ALPHA),            // Mask
  };
  return modes[int(blend)];
}

// Runs before the graphics driver is closed, since the driver's own leaks would be reported afterwards.
void checkLeaks() {
#ifdef __SANITIZE_ADDRESS__
  __lsan_do_leak_check();
#endif
}

bool check(int result, const char* what) {
  if (result != 0) base::log("{}: {}", what, SDL_GetError());
  return result == 0;
}

// --- textures ---

SDL_Texture* makeTexture(const Picture& picture) {
  SDL_Texture* texture =
      SDL_CreateTexture(device, SDL_PIXELFORMAT_ARGB8888, SDL_TEXTUREACCESS_STATIC, picture.width, picture.height);
  if (texture)
    usedMemory += std::size_t(picture.width) * std::size_t(picture.height) * 4;
  else
    check(-1, "cannot create a texture");
  return texture;
}

void destroyTexture(SDL_Texture* texture) {
  int w = 0, h = 0;
  SDL_QueryTexture(texture, nullptr, nullptr, &w, &h);
  usedMemory -= std::size_t(w) * std::size_t(h) * 4;
  SDL_DestroyTexture(texture);
}

void sendRows(SDL_Texture* texture, const Picture& picture, int first, int count) {
  SDL_Rect rows{0, first, picture.width, count};
  const std::uint32_t* pixels = &picture.pixels[std::size_t(first) * std::size_t(picture.width)];
  check(SDL_UpdateTexture(texture, &rows, pixels, picture.width * 4), "cannot upload a texture");
}

// Limits how much image data is uploaded per frame, so that no frame takes long.
class UploadLimit {
 public:
  bool allowsMore() {
    if (std::abs(Clock::now() - since_) >= kFrameTime) {
      since_ = Clock::now();
      time_ = 0;
      bytes_ = 0;
    }
    bool isVisible = Renderer::isGameVisible && Renderer::isGameVisible();
    // If tests or scripts step the clock, the limit is a number of bytes instead of a time, so that every run is the
    // same.
    if (Clock::steppedByHand()) return bytes_ < (isVisible ? 1u << 20 : 4u << 20);
    return time_ < (isVisible ? 1 : 8);
  }
  void measure(std::size_t bytes, const std::function<void()>& work) {
    double start = Clock::now();
    work();
    time_ += Clock::now() - start;
    bytes_ += bytes;
  }

 private:
  static constexpr double kFrameTime = 15;  // ms after which the limit starts anew
  double since_ = -kFrameTime, time_ = 0;
  std::size_t bytes_ = 0;
};
UploadLimit uploadLimit;

// An image that is partly or completely uploaded, and not yet used by a `TextureRoot`.
struct PartialUpload {
  std::weak_ptr<const Picture> picture;
  SDL_Texture* texture;
  int rows;
};
std::vector<PartialUpload> partialUploads;

void dropUnusedUploads() {
  std::erase_if(partialUploads, [](const PartialUpload& upload) {
    if (!upload.picture.expired()) return false;
    destroyTexture(upload.texture);
    return true;
  });
}

SDL_Texture* takeUploaded(const std::shared_ptr<const Picture>& picture) {
  auto found = std::ranges::find_if(
      partialUploads, [&](const PartialUpload& upload) { return upload.picture.lock() == picture; });
  if (found == partialUploads.end()) return nullptr;
  SDL_Texture* texture = found->texture;
  if (found->rows < picture->height) sendRows(texture, *picture, found->rows, picture->height - found->rows);
  partialUploads.erase(found);
  return texture;
}

// Presents frames, with vertical synchronization if it is wanted. If presenting blocks for too long, such as while
// other windows cover the game, synchronization is turned off for some seconds.
struct Presenter {
  bool wanted = false, isSynchronized = false;
  double retryTime = 0, presentTime = 0;  // ms: when to turn it on again; how long the last frame took to present

  void setVsync(bool on) {
    constexpr int kAdaptive = -1;  // a late frame doesn't wait for the next refresh, if the driver supports that
    isSynchronized = SDL_RenderSetVSync(device, on) == 0 && on;
    if (isSynchronized)
      SDL_GL_SetSwapInterval(kAdaptive);
    else if (on)
      wanted = false;
  }
  void present() {
    constexpr double kBlocked = 250, kRetryDelay = 10000;  // ms
    const double start = Clock::now();
    if (wanted && !isSynchronized && start >= retryTime) setVsync(true);
    SDL_RenderPresent(device);
    presentTime = Clock::now() - start;
    if (!isSynchronized || presentTime < kBlocked) return;
    setVsync(false);
    retryTime = Clock::now() + kRetryDelay;
  }
};
Presenter presenter;

bool makeDevice() {
  SDL_SetHint(SDL_HINT_RENDER_SCALE_QUALITY, "linear");  // the mode of new textures, which hardly ever changes
  SDL_SetHint(SDL_HINT_RENDER_BATCHING, "1");  // by default, SDL turns batching off if a render driver is chosen
  device = SDL_CreateRenderer(window, -1, SDL_RENDERER_ACCELERATED | SDL_RENDERER_TARGETTEXTURE);
  presenter.isSynchronized = false;
  if (!device) return check(-1, "cannot use the graphics device");
  SDL_RendererInfo info;
  SDL_GetRendererInfo(device, &info);
  if (std::string_view(info.name) == "software") {
    base::log("SDL's software renderer lacks blend modes that the game needs");
    return false;
  }
  return true;
}

SDL_Texture* layer(std::size_t depth, const base::Rect& area) {
  if (layers.size() <= depth) layers.resize(depth + 1);
  int w = 0, h = 0;
  if (layers[depth]) SDL_QueryTexture(layers[depth], nullptr, nullptr, &w, &h);
  if (w < area.width || h < area.height) {
    if (layers[depth]) SDL_DestroyTexture(layers[depth]);
    layers[depth] = SDL_CreateTexture(
        device, SDL_PIXELFORMAT_ARGB8888, SDL_TEXTUREACCESS_TARGET, std::max(w, int(area.width)),
        std::max(h, int(area.height)));
  }
  return layers[depth];
}

void drawQuads(SDL_Texture* texture, const DrawList::Vertex* vertices, int quads) {
  while (int(quadIndices.size()) < quads * 6) {
    int first = int(quadIndices.size()) / 6 * 4;
    for (int corner : {0, 1, 2, 2, 1, 3}) quadIndices.push_back(first + corner);
  }
  constexpr int kStride = sizeof(DrawList::Vertex);
  check(
      SDL_RenderGeometryRaw(
          device, texture, &vertices->x, kStride, reinterpret_cast<const SDL_Color*>(vertices->color), kStride,
          &vertices->u, kStride, quads * 4, quadIndices.data(), quads * 6, sizeof(int)),
      "cannot draw");
}

void enterLayer(SDL_Texture* target, const base::Rect& area) {
  SDL_SetRenderTarget(device, target);
  // The texture only covers `area`, but vertices are in window pixels. The viewport makes up for the offset.
  SDL_Rect place{int(-area.x), int(-area.y), int(area.right()), int(area.bottom())};
  SDL_RenderSetViewport(device, &place);
}

struct OpenLayer {
  SDL_Texture* texture;
  base::Rect area;
};

// SDL applies a change of the scale mode immediately, although it hasn't yet drawn all quads that were submitted
// before. It also binds the texture without noting that, and would then draw other quads with it.
void setSmooth(SDL_Texture* texture, bool smooth) {
  const SDL_ScaleMode wanted = smooth ? SDL_ScaleModeLinear : SDL_ScaleModeNearest;
  SDL_ScaleMode mode;
  if (SDL_GetTextureScaleMode(texture, &mode) == 0 && mode == wanted) return;
  SDL_RenderFlush(device);
  SDL_SetTextureScaleMode(texture, wanted);
  SDL_GL_BindTexture(texture, nullptr, nullptr);
}

void drawPictures(const DrawList& list, const DrawList::Draw& draw) {
  auto* texture = static_cast<SDL_Texture*>(draw.root->deviceHandle());
  if (!texture) return;
  SDL_SetTextureBlendMode(texture, blendMode(draw.blend));
  setSmooth(texture, draw.smooth);
  drawQuads(texture, &list.vertices[std::size_t(draw.first) * 4], int(draw.count));
}

// Draws a finished layer as a single quad.
void drawLayer(const OpenLayer& level, const DrawList::Draw& draw) {
  int w, h;
  SDL_QueryTexture(level.texture, nullptr, nullptr, &w, &h);
  SDL_SetTextureBlendMode(level.texture, blendMode(draw.blend));
  auto shade = std::uint8_t(draw.alpha * 255 + 0.5);
  DrawList::Vertex corners[4];
  for (int i = 0; i < 4; ++i) {
    double x = (i & 1) * level.area.width, y = (i >> 1) * level.area.height;
    corners[i] = {
        float(level.area.x + x), float(level.area.y + y), {shade, shade, shade, shade}, float(x / w), float(y / h)};
  }
  drawQuads(level.texture, corners, 1);
}

void submit(DrawList& list, SDL_Texture* target, bool clear = false) {
  list.sort();
  auto clearWith = [](std::uint8_t alpha) {
    SDL_SetRenderDrawColor(device, 0, 0, 0, alpha);
    SDL_RenderClear(device);
  };
  static std::vector<OpenLayer> open;  // static, to reuse its memory
  open.clear();
  auto enter = [target] {
    if (!open.empty()) return enterLayer(open.back().texture, open.back().area);
    SDL_SetRenderTarget(device, target);
    SDL_RenderSetViewport(device, nullptr);
  };
  enter();
  clearWith(clear ? 0 : 255);
  for (const DrawList::Draw& draw : list.draws) {
    switch (draw.kind) {
      case DrawList::Draw::Quads:
        drawPictures(list, draw);
        break;
      case DrawList::Draw::BeginLayer:
        open.push_back({layer(open.size(), draw.area), draw.area});
        enter();
        clearWith(0);
        break;
      case DrawList::Draw::EndLayer: {
        OpenLayer level = open.back();
        open.pop_back();
        enter();
        drawLayer(level, draw);
        break;
      }
    }
  }
}

// Without a visible window, the game never waits for the graphics driver, which could then queue thousands of frames.
// So every 30th frame, this reads a pixel, which waits until all of them are drawn.
void finishQueuedFrames() {
  constexpr int kFrames = 30;
  static int behind = 0;
  if (++behind < kFrames) return;
  behind = 0;
  SDL_Rect corner{0, 0, 1, 1};
  std::uint32_t pixel;
  SDL_RenderReadPixels(device, &corner, SDL_PIXELFORMAT_ARGB8888, &pixel, int(sizeof pixel));
}

// Reads what was drawn into the current target.
void readPixels(Picture& into) {
  check(
      SDL_RenderReadPixels(device, nullptr, SDL_PIXELFORMAT_ARGB8888, into.pixels.data(), into.width * 4),
      "cannot read pixels");
}

// The window has no alpha: erased areas are black.
Picture opaque(Picture picture) {
  for (std::uint32_t& pixel : picture.pixels) pixel |= 0xFF000000;
  return picture;
}

// Draws into a texture and reads that, since the window's content is undefined after a frame was presented.
Picture pixels(DrawList& list, int width, int height, bool clear) {
  Picture result(width, height);
  SDL_Texture* target = SDL_CreateTexture(device, SDL_PIXELFORMAT_ARGB8888, SDL_TEXTUREACCESS_TARGET, width, height);
  if (!target) {
    check(-1, "cannot create a texture for drawing");
    return result;
  }
  submit(list, target, clear);
  readPixels(result);
  SDL_SetRenderTarget(device, nullptr);
  SDL_DestroyTexture(target);
  return result;
}

}  // namespace

bool Renderer::open(SDL_Window* target) {
  window = target;
  const char* driver = SDL_GetCurrentVideoDriver();
  isOffscreen = driver && std::string_view(driver) == "offscreen";
  if (!makeDevice()) {
    close();
    return false;
  }
  for (TextureRoot* root = newestRoot; root; root = root->next_) uploadTexture(*root);
  uploadPicture = uploadPart;
  return true;
}

void Renderer::close() {
  uploadPicture = nullptr;
  for (DrawList& list : frames) list.reset();
  forgetGlyphs();
  TextureRoot::forgetWhite();
  contextCreatedSignal.clear();
  checkLeaks();
  for (TextureRoot* root = newestRoot; root; root = root->next_) root->device_ = nullptr;
  usedMemory = 0;
  layers.clear();
  partialUploads.clear();  // its textures are freed with the renderer
  presenter = {};
  if (device) SDL_DestroyRenderer(device);
  device = nullptr;
}

bool Renderer::isOpen() { return device; }

DrawList& Renderer::beginFrame() {
  current ^= 1;
  frames[current].reset();
  return frames[current];
}

void Renderer::endFrame() {
  if (!device) return;
  uploadGlyphs();
  if (!shown) return;
  submit(frames[current], nullptr);
  if (frameDrawn) frameDrawn();
  presenter.present();
  if (isOffscreen) finishQueuedFrames();
}

void Renderer::enableVsync() { presenter.wanted = !isOffscreen; }

double Renderer::screenRate() {
  constexpr double kDefaultRate = 60;
  SDL_DisplayMode mode;
  if (!presenter.isSynchronized) return 0;
  const bool isKnown =
      SDL_GetCurrentDisplayMode(SDL_GetWindowDisplayIndex(window), &mode) == 0 && mode.refresh_rate > 0;
  return isKnown ? mode.refresh_rate : kDefaultRate;
}

double Renderer::presentTime() { return presenter.presentTime; }

void Renderer::showFrames(bool wanted) { shown = wanted; }

const DrawList& Renderer::lastFrame() { return frames[current]; }

Picture Renderer::picture() {
  if (!device) return {};
  int width = 0, height = 0;
  SDL_GetWindowSizeInPixels(window, &width, &height);
  return opaque(pixels(frames[current], width, height, false));
}

Picture Renderer::windowPicture() {
  int width = 0, height = 0;
  SDL_GetWindowSizeInPixels(window, &width, &height);
  Picture result(width, height);
  readPixels(result);
  return opaque(std::move(result));
}

Picture Renderer::picture(DisplayObject& tree, double density) {
  base::Rect area = tree.ownBounds();
  auto side = [&](double length) { return std::clamp(base::truncate(std::ceil(length * density)), 1, kPictureLimit); };
  int w = side(area.width), h = side(area.height);
  if (!device) return Picture(w, h);
  DrawList list;
  Painter painter(
      list, base::Matrix{density, 0, 0, density, -area.x * density, -area.y * density} * tree.drawnMatrix().inverse());
  painter.clipWindow({0, 0, double(w), double(h)});
  painter.paint(tree);
  uploadGlyphs();
  Picture result = pixels(list, w, h, true);
  result.density = density;
  return result;
}

bool Renderer::screenshot(const std::string& file) { return device && savePng(picture(), file); }

void Renderer::recreateContext() {
  if (!device) return;
  SDL_DestroyRenderer(device);  // also frees its textures, so below only the pointers are reset
  device = nullptr;
  layers.clear();
  partialUploads.clear();  // these images are uploaded again, by `uploadPart` or with their root
  usedMemory = 0;
  std::vector<base::Ref<TextureRoot>> living;
  for (TextureRoot* root = newestRoot; root; root = root->next_) {
    root->device_ = nullptr;
    living.emplace_back(root);
  }
  if (!makeDevice()) return;
  for (auto& root : living) {
    if (root->restore_)
      base::guarded("restoring a texture", [&] { root->restore_(*root); });
    else if (!root->disposed_)
      uploadTexture(*root);
  }
  contextCreatedSignal.send();
}

base::Signal<>& Renderer::contextCreated() { return contextCreatedSignal; }

void Renderer::uploadTexture(TextureRoot& root) {
  if (!root.previous_ && newestRoot != &root) {
    root.next_ = newestRoot;
    if (newestRoot) newestRoot->previous_ = &root;
    newestRoot = &root;
  }
  if (!device || !root.copy_ || root.copy_->pixels.empty()) return;
  const Picture& picture = *root.copy_;
  auto* texture = static_cast<SDL_Texture*>(root.device_);
  SDL_Texture* ready = takeUploaded(root.copy_);
  int w = 0, h = 0;
  if (texture) SDL_QueryTexture(texture, nullptr, nullptr, &w, &h);
  if (texture && (ready || w != picture.width || h != picture.height)) {
    destroyTexture(texture);
    texture = nullptr;
  }
  if (ready) {
    root.device_ = ready;
    return;
  }
  if (!texture) texture = makeTexture(picture);
  root.device_ = texture;
  if (texture) sendRows(texture, picture, 0, picture.height);
}

void Renderer::uploadTextureRows(TextureRoot& root, int first, int count) {
  if (!device || !root.copy_) return;
  if (root.device_)
    sendRows(static_cast<SDL_Texture*>(root.device_), *root.copy_, first, count);
  else
    uploadTexture(root);
}

bool Renderer::uploadPart(const std::shared_ptr<const Picture>& picture) {
  constexpr int kPortion = 256 << 10;  // bytes
  if (!device || picture->pixels.empty()) return true;
  dropUnusedUploads();
  auto found = std::ranges::find_if(
      partialUploads, [&](const PartialUpload& upload) { return upload.picture.lock() == picture; });
  if (found == partialUploads.end()) {
    if (!uploadLimit.allowsMore()) return false;
    SDL_Texture* texture = nullptr;
    uploadLimit.measure(0, [&] { texture = makeTexture(*picture); });
    if (!texture) return true;  // creating the `TextureRoot` tries again
    partialUploads.push_back({picture, texture, 0});
    found = partialUploads.end() - 1;
  }
  const int portion = std::max(1, kPortion / (picture->width * 4));
  while (found->rows < picture->height) {
    if (!uploadLimit.allowsMore()) return false;
    int count = std::min(portion, picture->height - found->rows);
    uploadLimit.measure(std::size_t(count) * std::size_t(picture->width) * 4, [&] {
      sendRows(found->texture, *picture, found->rows, count);
    });
    found->rows += count;
  }
  return true;
}

void Renderer::forget(TextureRoot& root) {
  if (root.device_) destroyTexture(static_cast<SDL_Texture*>(std::exchange(root.device_, nullptr)));
  if (root.previous_ || newestRoot == &root) {
    (root.previous_ ? root.previous_->next_ : newestRoot) = root.next_;
    if (root.next_) root.next_->previous_ = root.previous_;
    root.previous_ = root.next_ = nullptr;
  }
}

std::size_t TextureRoot::memory() { return usedMemory; }

}  // namespace platform
