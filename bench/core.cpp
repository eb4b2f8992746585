// Measures how fast events reach their listeners, and how long a tick with many moving items takes.
#include <benchmark/benchmark.h>

#include "engine/core/GlobalEventManager.h"
#include "engine/core/PhysicsManager.h"
#include "platform/time/Clock.h"

namespace {

constexpr core::Event kEvent{"event"};

struct Listener : base::Object {
  int calls = 0;
  void handle() { ++calls; }
};

void dispatchToTwenty(benchmark::State& state) {
  std::vector<base::Ref<Listener>> listeners;
  for (int i = 0; i < 20; ++i) {
    listeners.push_back(base::make<Listener>());
    core::GlobalEventManager::add(
        listeners.back().get(), kEvent, base::handler(listeners.back().get(), &Listener::handle));
  }
  for (auto _ : state)
    for (int i = 0; i < 10000; ++i) core::GlobalEventManager::dispatchEvent(kEvent);
  core::MasterEventManager::clearAll();
}
BENCHMARK(dispatchToTwenty)->Unit(benchmark::kMillisecond);

// For comparison: the same number of plain function calls.
void callTwenty(benchmark::State& state) {
  Listener listener;
  std::vector<std::function<void()>> listeners(20, [&] { listener.handle(); });
  for (auto _ : state)
    for (int i = 0; i < 10000; ++i)
      for (auto& handle : listeners) handle();
  benchmark::DoNotOptimize(listener.calls);
}
BENCHMARK(callTwenty)->Unit(benchmark::kMillisecond);

void tickTwoHundredItems(benchmark::State& state) {
  platform::Clock::stepByHand();
  auto manager = base::make<core::PhysicsManager>();
  manager->gravity = base::Point{0, 100};
  for (int i = 0; i < 200; ++i) {
    auto item = base::make<core::PhysicsItem>();
    item->velocity = {double(i), 0};
    manager->add(i, item);
  }
  manager->setPaused(false);
  for (auto _ : state) {
    platform::Clock::step(16);
    core::TickManager::instance().frame();
  }
}
BENCHMARK(tickTwoHundredItems)->Unit(benchmark::kMicrosecond);

}  // namespace

BENCHMARK_MAIN();
