/*
 * Counts unfinished operations in a shared state and runs a function when the count reaches 0.
 * Each function from `part` owns a `Part`, which reports its end once. The state lives until the
 * `Join` and all unfinished parts have let go of it.
 */
#include "base/Join.h"

#include "base/Log.h"

namespace base {

struct Join::State : Object {
  Life life;
  std::string name, failedParts;
  std::function<void()> done;
  int openParts = 1;  // number of unfinished parts, plus 1 until `go` is called

  void end() {
    // With two parts the count rises from 1 to 3, and `go` and both ends bring it to 0.
    if (--openParts) return;
    if (!failedParts.empty() && !life.over()) log("{}: failed:{}", name, failedParts);
    auto next = std::move(done);
    if (!life.over() && next) next();
  }
};

struct Join::Part : Object {
  Part(Ref<State> s, std::string n) : state(std::move(s)), name(std::move(n)) {}
  ~Part() override { end(false); }
  void end(bool good) {
    if (!state) return;
    // Leaves `state` empty, so later calls and the destructor do nothing.
    Ref<State> join = std::move(state);
    if (!good) join->failedParts += " " + name;
    join->end();
  }
  Ref<State> state;
  std::string name;
};

Join::Join(const Life& life, std::string name, std::function<void()> done) {
  auto state = make<State>();
  state->life = life;
  state->name = std::move(name);
  state->done = std::move(done);
  state_ = state;
}

std::function<void(bool)> Join::part(std::string name) {
  Ref<State> state = static_cast<State*>(state_.get());
  ++state->openParts;
  return [part = make<Part>(state, std::move(name))](bool good) { part->end(good); };
}

void Join::go() {
  Ref<State> state = static_cast<State*>(state_.get());
  state->end();
}

}  // namespace base
