// Test scene "yard": objects that fall, are thrown, bounce and burst, with dots along their paths.
#include "drive/Setup.h"
#include "engine/core/PhysicsSpecialManager.h"
#include "engine/media/PhysicsPicture.h"
#include "platform/app/App.h"
#include "platform/display/Image.h"

namespace {

using core::PhysicsSpecialManager;
using platform::Quad, platform::Stage;

// Weak, because the stage holds the container. It must be set before an object moves, as setY()
// uses it without a check.
base::Weak<platform::Container> trails;

// An object that leaves a trail of dots.
struct TrailingPicture : media::PhysicsPicture {
  TrailingPicture(const base::Ref<Quad>& picture, std::uint32_t color)
      : PhysicsPicture(picture), picture_(picture), color_(color) {}
  // Each change of height leaves one dot. The base class goes first, so that the dot is placed
  // where the picture is after the move.
  void setY(double value) override {
    PhysicsPicture::setY(value);
    auto dot = base::make<Quad>(3, 3, color_);
    dot->setPosition(picture_->x(), picture_->y());
    trails->addChild(dot);
  }
  base::Ref<Quad> picture_;
  std::uint32_t color_;
};

PhysicsSpecialManager::MovedObject makeObject(double x, double y, std::uint32_t color) {
  auto picture = base::make<Quad>(12, 12, color);
  Stage::current()->addChild(picture);
  return {base::make<TrailingPicture>(picture, color), {x, y}};
}

drive::Setup yard("yard", [] {
  Stage::current()->addChild(base::make<Quad>(platform::kStageWidth, platform::kStageHeight, 0x1C5B54));
  auto under = base::make<platform::Container>();
  // Added before the objects, so that the dots lie beneath them.
  Stage::current()->addChild(under);
  trails = under;
  platform::App::frame().add({base::Scope::program(), core::OEFManager::frame});
  auto& manager = PhysicsSpecialManager::instance();
  const base::Life& life = base::Scope::program();
  manager.addParabola(life, makeObject(60, 40, 0xFFFFFF), {.targetY = 500}, {});
  // y grows downwards: the negative vY throws the object up from 400, and it comes down to 500,
  // below its start.
  manager.addParabola(life, makeObject(100, 400, 0xFFC83D), {.vX = 160, .targetY = 500, .vY = -700}, {});
  manager.addBounce(
      life, makeObject(400, 500, 0xFF5A5F), {.count = 4, .vX = 260, .vY = -800, .aY = 2000, .rightLimit = 620}, {});
  std::vector<PhysicsSpecialManager::MovedObject> pieces;
  // Two rows of three around the centre of the blast. Piece 4, for example, is at 770 + 1 * 30 =
  // 800 and 280 + 1 * 40 = 320.
  for (int i = 0; i < 6; ++i) pieces.push_back(makeObject(770 + i % 3 * 30, 280 + i / 3 * 40, 0x7FD1FF));
  manager.addBomb(life, pieces, {.center = {800, 310}}, {});
});

}  // namespace
