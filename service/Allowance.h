#pragma once
// A rate limit (a "token bucket"), such as for requests or wrong passwords. It applies to each account, address or
// other key separately. Each has a reserve of uses, which is refilled over time.
#include <algorithm>
#include <map>

#include "platform/time/Clock.h"

namespace service {

template <class Whose>
class Allowance {
 public:
  Allowance(double reserve, double perSecond) : reserve_(reserve), perSecond_(perSecond) {}

  double left(const Whose& whose) const {
    auto found = left_.find(whose);
    return found == left_.end() ? reserve_ : now(found->second);
  }
  bool has(const Whose& whose) const { return left(whose) >= 1; }
  void take(const Whose& whose, double count = 1) {
    Left& left = left_.try_emplace(whose, Left{reserve_, platform::Clock::now()}).first->second;
    left = {now(left) - count, platform::Clock::now()};
  }
  void giveBack(const Whose& whose) {  // undoes one `take`
    auto found = left_.find(whose);
    if (found != left_.end()) found->second.count += 1;
  }
  void restore(const Whose& whose) { left_.erase(whose); }
  std::size_t size() const { return left_.size(); }  // how many keys were used lately
  void forget() {                                    // removes keys whose reserve is full again
    std::erase_if(left_, [&](const auto& one) { return now(one.second) >= reserve_; });
  }

 private:
  struct Left {
    double count, since;
  };
  double now(const Left& left) const {
    return std::min(reserve_, left.count + (platform::Clock::now() - left.since) / 1000 * perSecond_);
  }
  double reserve_, perSecond_;
  std::map<Whose, Left> left_;
};

}  // namespace service
