#pragma once
// Short effects: flashes, flights and rising numbers. Unless noted otherwise, an effect removes itself at its end. Its
// callback is called once, even if the images can't be loaded, but not after `life` has ended.
#include <functional>

#include "base/Scope.h"
#include "engine/media/BitmapMovie.h"
#include "engine/resources/AssetTables.h"

namespace effects {

using Done = std::function<void()>;
inline void callIfSet(const Done& done) {
  if (done) done();
}

struct Style {
  double scaleX = 1, scaleY = 1, rotation = 0, alpha = 1;
  bool stays = false;  // keeps showing the last frame until the container is removed
  std::uint32_t tint = 0xFFFFFF;
};

// Plays one action of the animation `key` once. `middle` is called halfway through, `ended` at the last frame.
void playOnce(
    const base::Life& life, resources::MovieTable& table, std::uint32_t key, int action,
    const base::Ref<platform::Container>& into, base::Point at, Style style = {}, Done ended = {}, Done middle = {});
// The same for an effect from `DataGameEffectResource`, the table for lane and board.
inline void playEffect(
    const base::Life& life, std::uint32_t effect, const base::Ref<platform::Container>& into, base::Point at,
    Style style = {}, Done ended = {}, Done middle = {}) {
  playOnce(life, resources::DataGameEffectResource, effect, 0, into, at, style, std::move(ended), std::move(middle));
}

// Creates an animation that loops until the caller removes it. `made` receives null if it can't be loaded.
void makeLooping(
    const base::Life& life, resources::MovieTable& table, std::uint32_t key,
    std::function<void(const base::Ref<media::BitmapMovie_Timer>&)> made);

// A trail of stars that flies from one point to another.
struct Flight {
  enum Trail { White, Purple };
  base::Point from, to;
  double seconds = 0.6;
  Trail trail = White;
  // Flies along with the trail, and is removed when it lands.
  base::Ref<platform::DisplayObject> carried = {};
};
void fly(const base::Life& life, const base::Ref<platform::Container>& into, const Flight& flight, Done landed = {});

// Shows a number that rises and fades.
void raiseNumber(const base::Ref<platform::Container>& into, int number, base::Point at, std::uint32_t color);

}  // namespace effects
