#pragma once
// What flashes, flies and rises: each effect keeps what it shows, ends by itself and answers once. When its life is
// over it goes without a call. Art that is missing shows nothing, and the answer comes all the same.
#include <functional>

#include "base/Scope.h"
#include "engine/media/BitmapMovie.h"
#include "engine/resources/AssetTables.h"

namespace effects {

using Done = std::function<void()>;
inline void answer(const Done& done) {
  if (done) done();
}

struct Look {
  double scaleX = 1, scaleY = 1, rotation = 0, alpha = 1;
  bool stays = false;  // the effect stays on its last picture until its container goes
  std::uint32_t tint = 0xFFFFFF;
};

// One action of a numbered movie, once from start to end; `middle` half way, `ended` when the last picture comes.
void playOnce(
    const base::Life& life, resources::MovieTable& table, std::uint32_t key, int action,
    const base::Ref<platform::Container>& into, base::Point at, Look look = {}, Done ended = {}, Done middle = {});
// The same for effects of the lane and the board.
inline void playEffect(
    const base::Life& life, std::uint32_t effect, const base::Ref<platform::Container>& into, base::Point at,
    Look look = {}, Done ended = {}, Done middle = {}) {
  playOnce(life, resources::DataGameEffectResource, effect, 0, into, at, look, std::move(ended), std::move(middle));
}

// A movie that goes on until its holder removes it; none when there is no such art.
void makeLooping(
    const base::Life& life, resources::MovieTable& table, std::uint32_t key,
    std::function<void(const base::Ref<media::BitmapMovie_Timer>&)> made);

// A trail of stars, and what it carries.
struct Flight {
  enum Trail { White, Purple };
  base::Point from, to;
  double seconds = 0.6;
  Trail trail = White;
  // An object that flies with the trail, and is removed when it lands.
  base::Ref<platform::DisplayObject> carried = {};
};
void fly(const base::Life& life, const base::Ref<platform::Container>& into, const Flight& flight, Done landed = {});

// A number that rises and fades.
void raiseNumber(const base::Ref<platform::Container>& into, int number, base::Point at, std::uint32_t color);

}  // namespace effects
