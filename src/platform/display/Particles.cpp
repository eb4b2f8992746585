/*
 * Simulates short-lived images and draws each as one turned, scaled picture. The constructor reads
 * the settings, but nothing is emitted before `start`. `advanceTime` then ages and moves the
 * particles and turns elapsed time into new ones, while `draw` derives size and opacity from age
 * without changing anything. Particles are kept in no particular order, since a dead one is
 * replaced by the last.
 */
#include "platform/display/Particles.h"

#include <algorithm>
#include <cmath>

#include "platform/display/Painter.h"

namespace platform {

ParticleSystem::ParticleSystem(base::Ref<Texture> texture, const Xml& xml) : texture_(std::move(texture)) {
  auto range = [&](const char* name, double fallback) {
    return Range{xml.number(name, fallback), xml.number(std::string(name) + "Spread")};
  };
  maxParticles_ = std::size_t(std::clamp(xml.number("max", 40), 0., 1000.));
  life_ = range("life", 1);
  // By default, the rate roughly sustains `max` particles: 40 with a life of 0.5 s gives 80 per
  // second.
  rate_ = xml.number("rate", double(maxParticles_) / std::max(0.01, life_.value));
  area_ = xml.number("area");
  angle_ = xml.number("angle");
  spreadAngle_ = xml.number("spread", 360);
  speed_ = range("speed", 0);
  gravity_ = xml.number("gravity");
  size_ = {xml.number("sizeFrom", 16), xml.number("sizeSpread")};
  sizeTo_ = xml.number("sizeTo", size_.value);
  alphaFrom_ = xml.number("alphaFrom", 1);
  alphaTo_ = xml.number("alphaTo");
  turn_ = range("turn", 0);
  spin_ = range("spin", 0);
  particles_.reserve(maxParticles_);
}

void ParticleSystem::start() {
  emitting_ = true;
  finishing_ = false;
  pendingParticles_ = 0;
}

void ParticleSystem::stop(bool dropLiving) {
  emitting_ = false;
  if (dropLiving) particles_.clear();
}

// Living particles play out first; `advanceTime` disposes of the system after the last. Calling
// `start` before that cancels it.
void ParticleSystem::finish() {
  stop();
  finishing_ = true;
  if (particles_.empty()) dispose();
}

void ParticleSystem::emitParticle() {
  if (particles_.size() >= maxParticles_) return;
  auto random = [] { return base::Random::views().next(); };
  double direction = (angle_ + (random() - 0.5) * spreadAngle_) * base::kPi / 180, speed = speed_.draw();
  // A factor, so that the random deviation also applies to `sizeTo_`: 30 drawn for a `sizeFrom` of
  // 24 gives 1.25.
  double size = size_.value > 0 ? size_.draw() / size_.value : 1;
  // The square root spreads particles evenly over the disc; without it, they would crowd at the
  // center.
  double around = random() * 2 * base::kPi, far = std::sqrt(random()) * area_;
  particles_.push_back(
      {0, std::max(0.01, life_.draw()), emitterX_ + std::cos(around) * far, emitterY_ + std::sin(around) * far,
       std::cos(direction) * speed, std::sin(direction) * speed, size, turn_.draw(), spin_.draw()});
}

void ParticleSystem::advanceTime(double seconds) {
  for (std::size_t i = 0; i < particles_.size();) {
    Particle& p = particles_[i];
    p.age += seconds;
    if (p.age >= p.life) {
      // `i` stays, so that the particle moved here is also advanced in this step.
      p = particles_.back();
      particles_.pop_back();
      continue;
    }
    p.speedY += gravity_ * seconds;
    p.x += p.speedX * seconds;
    p.y += p.speedY * seconds;
    p.turn += p.spin * seconds;
    ++i;
  }
  if (finishing_ && particles_.empty()) return dispose();
  if (!emitting_) return;
  constexpr double kMaxStep = 0.25;  // s; a longer pause doesn't cause a burst of particles
  // Fractions carry over between frames: 0.96 creates nothing, and another 0.96 creates one and
  // leaves 0.92.
  pendingParticles_ = std::min(pendingParticles_ + std::min(seconds, kMaxStep) * rate_, double(maxParticles_) + 1);
  for (; pendingParticles_ >= 1; --pendingParticles_) emitParticle();
}

void ParticleSystem::draw(Painter& painter) {
  if (!texture_ || texture_->width() <= 0) return;
  double natural = std::max(texture_->width(), texture_->height());
  for (const Particle& p : particles_) {
    double share = p.age / p.life, size = (size_.value + (sizeTo_ - size_.value) * share) * p.size;
    double angle = p.turn * base::kPi / 180, scale = size / natural, cos = std::cos(angle) * scale,
           sin = std::sin(angle) * scale;
    double w = texture_->width() / 2, h = texture_->height() / 2;
    // The offset puts the center of the image, around which it turns, at the particle's position.
    base::Matrix matrix{cos, sin, -sin, cos, p.x - cos * w + sin * h, p.y - sin * w - cos * h};
    painter.picture(
        *texture_, texture_->width(), texture_->height(), 0xFFFFFF, alphaFrom_ + (alphaTo_ - alphaFrom_) * share, true,
        &matrix);
  }
}

}  // namespace platform
