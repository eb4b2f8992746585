/*
 * Passes the time of each frame to the registered objects, except frozen ones. The list holds them
 * weakly, so `advance` also notices entries whose object is gone, and removes these after its
 * pass.
 */
#include "platform/time/AnimationClock.h"

#include "base/Log.h"

namespace platform {
namespace {

// If the object is destroyed, the next `advance` removes its entry.
struct Entry {
  base::Weak<Animated> member;
  friend bool operator==(const Entry& a, const Entry& b) { return a.member == b.member; }
  friend bool operator==(const Entry& a, const Animated* b) { return a.member.get() == b; }
};
base::ReentrantList<Entry> members;

}  // namespace

void AnimationClock::add(Animated* member) {
  if (member) members.add({member});
}

void AnimationClock::remove(Animated* member) {
  if (member) members.remove(member);
}

bool AnimationClock::contains(const Animated* member) { return member && members.contains(member); }

void AnimationClock::advance(double seconds) {
  bool gone = false;
  members.each([&](const Entry& entry) {
    // Keeps the object alive until its `advanceTime` returns, even if that releases the last other
    // reference.
    base::Ref<Animated> member = entry.member.lock();
    gone |= !member;
    if (member && !member->isFrozen()) base::guarded("animation", [&] { member->advanceTime(seconds); });
  });
  if (gone) members.removeIf([](const Entry& entry) { return !entry.member; });
}

}  // namespace platform
