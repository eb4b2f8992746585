#pragma once
// A rate limit (a "token bucket"), such as for requests or wrong passwords. It applies to each account, address or
// other key separately. Each has a reserve of uses, which is refilled over time.
#include <algorithm>
#include <map>

#include "platform/time/Clock.h"

namespace service {

template <class Key>
class RateLimit {
 public:
  RateLimit(double reserve, double refillPerSecond) : reserve_(reserve), refillPerSecond_(refillPerSecond) {}

  double left(const Key& key) const {
    auto found = left_.find(key);
    return found == left_.end() ? reserve_ : now(found->second);
  }
  bool has(const Key& key) const { return left(key) >= 1; }
  void take(const Key& key, double count = 1) {
    Left& left = left_.try_emplace(key, Left{reserve_, platform::Clock::now()}).first->second;
    left = {now(left) - count, platform::Clock::now()};
  }
  void giveBack(const Key& key) {  // undoes one `take`
    auto found = left_.find(key);
    if (found != left_.end()) found->second.count += 1;
  }
  void reset(const Key& key) { left_.erase(key); }
  std::size_t size() const { return left_.size(); }  // how many keys were used lately
  void forget() {                                    // removes keys whose reserve is full again
    std::erase_if(left_, [&](const auto& one) { return now(one.second) >= reserve_; });
  }

 private:
  struct Left {
    double count, since;
  };
  double now(const Left& left) const {
    return std::min(reserve_, left.count + (platform::Clock::now() - left.since) / 1000 * refillPerSecond_);
  }
  double reserve_, refillPerSecond_;
  std::map<Key, Left> left_;
};

}  // namespace service
