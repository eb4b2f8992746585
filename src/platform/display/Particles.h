#pragma once
#include "platform/data/Xml.h"
#include "platform/display/DisplayObject.h"
#include "platform/display/Texture.h"

namespace platform {

// Living particles stay where they were born when the emitter moves.
class ParticleSystem : public DisplayObject {
 public:
  ParticleSystem(base::Ref<Texture> texture, const Xml& definition);

  double emitterX() const { return emitterX_; }
  double emitterY() const { return emitterY_; }
  void setEmitterX(double value) { emitterX_ = value; }
  void setEmitterY(double value) { emitterY_ = value; }

  void start();
  void stop(bool dropLiving = false);
  bool emitting() const;
  int living() const;
  int kind = 0;  // of its pool

  void advanceTime(double seconds) override;
  base::Rect ownBounds() const override;

 protected:
  void draw(Painter& painter) override;

 private:
  struct State;
  std::shared_ptr<State> state_;
  double emitterX_ = 0, emitterY_ = 0;
};

namespace prop {
inline constexpr const Member& emitterX = member<&ParticleSystem::emitterX, &ParticleSystem::setEmitterX>;
inline constexpr const Member& emitterY = member<&ParticleSystem::emitterY, &ParticleSystem::setEmitterY>;
}  // namespace prop

}  // namespace platform
