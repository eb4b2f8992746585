#pragma once
// A rate limit (a "token bucket"), for example for requests or wrong passwords. Each account, address or other key has
// its own reserve of uses, which is refilled over time.
#include <algorithm>
#include <map>

#include "platform/time/Clock.h"

namespace service {

template <class Key>
class RateLimit {
 public:
  RateLimit(double reserve, double refillPerSecond) : maxReserve_(reserve), refillPerSecond_(refillPerSecond) {}

  double left(const Key& key) const {
    auto found = reserves_.find(key);
    return found == reserves_.end() ? maxReserve_ : current(found->second);
  }
  bool has(const Key& key) const { return left(key) >= 1; }
  void take(const Key& key, double count = 1) {
    Reserve& reserve = reserves_.try_emplace(key, Reserve{maxReserve_, platform::Clock::now()}).first->second;
    reserve = {current(reserve) - count, platform::Clock::now()};
  }
  void giveBack(const Key& key) {  // undoes one `take`
    auto found = reserves_.find(key);
    if (found != reserves_.end()) found->second.count += 1;
  }
  void reset(const Key& key) { reserves_.erase(key); }
  std::size_t size() const { return reserves_.size(); }  // how many keys were used lately
  void removeFull() {                                    // removes keys whose reserve is full again
    std::erase_if(reserves_, [&](const auto& one) { return current(one.second) >= maxReserve_; });
  }

 private:
  struct Reserve {
    double count, since;
  };
  double current(const Reserve& reserve) const {
    return std::min(maxReserve_, reserve.count + (platform::Clock::now() - reserve.since) / 1000 * refillPerSecond_);
  }
  double maxReserve_, refillPerSecond_;
  std::map<Key, Reserve> reserves_;
};

}  // namespace service
