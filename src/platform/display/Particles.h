#pragma once
// A particle system: an emitter creates many small images that fly and fade. If the emitter moves, particles that exist
// already don't move with it.
//
//   <particle max="40" life="0.5" rate="60" area="8" angle="90" spread="360" speed="40" gravity="0"
//             sizeFrom="24" sizeTo="4" alphaFrom="1" alphaTo="0" turn="0" spin="90"
//             lifeSpread speedSpread sizeSpread turnSpread spinSpread/>
//
// Units are seconds, stage units, and degrees clockwise from the right. Particles begin at most `area` units away from
// the emitter. `angle` is the middle of the directions into which they fly, and `spread` the whole range. `turn` is the
// initial rotation of the image, and `spin` its change per second. With `lifeSpread`, a particle lives for a random
// time between `life` - `lifeSpread` and `life` + `lifeSpread`; the other spreads work the same way.
#include <vector>

#include "base/Random.h"
#include "platform/data/Xml.h"
#include "platform/display/DisplayObject.h"
#include "platform/display/Texture.h"

namespace platform {

class ParticleSystem : public DisplayObject {
 public:
  ParticleSystem(base::Ref<Texture> texture, const Xml& definition);

  double emitterX() const { return emitterX_; }
  double emitterY() const { return emitterY_; }
  void setEmitterX(double value) { emitterX_ = value; }
  void setEmitterY(double value) { emitterY_ = value; }

  void scaleRate(double share) { rate_ *= share; }  // multiplies the number of new particles per second
  void start();
  void stop(bool dropLiving = false);
  void finish();  // creates no more particles, and disposes of itself after the last one
  int living() const { return int(particles_.size()); }
  int kind = 0;  // not used today

  void advanceTime(double seconds) override;
  base::Rect ownBounds() const override { return {}; }  // takes no touches

 protected:
  void draw(Painter& painter) override;

 private:
  struct Range {
    double value, spread;
    double draw() const { return value + spread * (base::Random::views().next() * 2 - 1); }
  };
  struct Particle {
    double age, life, x, y, speedX, speedY, size, turn, spin;
  };
  void emitParticle();

  base::Ref<Texture> texture_;
  std::size_t maxParticles_;
  double rate_, area_, angle_, spreadAngle_, gravity_, sizeTo_, alphaFrom_, alphaTo_;
  Range life_, speed_, size_, turn_, spin_;
  std::vector<Particle> particles_;
  double emitterX_ = 0, emitterY_ = 0, pendingParticles_ = 0;
  bool emitting_ = false, finishing_ = false;
};

namespace prop {
inline constexpr const Member& emitterX = member<&ParticleSystem::emitterX, &ParticleSystem::setEmitterX>;
inline constexpr const Member& emitterY = member<&ParticleSystem::emitterY, &ParticleSystem::setEmitterY>;
}  // namespace prop

}  // namespace platform
