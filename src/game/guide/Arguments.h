#pragma once
// Scripts call plain functions. What a script may write between the brackets follows from the function's parameters:
//
//   void addTarget(GuideManager& guide, const std::string& mask, const Event& event, Optional<int, -1> status);
//   QueuedStep step = stepOf(addTarget, call.arguments);
//
// A parameter is a bool, int, double, text or point, or one of the types below.
#include <string>
#include <tuple>
#include <type_traits>
#include <vector>

#include "base/Geometry.h"
#include "game/guide/GuideManager.h"

namespace guide {

template <class T, T otherwise = T()>
struct Optional {  // may be left out, or null
  T value = otherwise;
  operator T() const { return value; }
};
struct Event {  // one of `core::GuideEvent`
  std::string name;
};
struct Null {};     // scripts always write null here
struct Delay {};    // ms before the call acts; may be left out. The guide goes on meanwhile
struct MayWait {};  // true: the guide waits for the player before it goes on; may be left out

// Reads the arguments of one call, from left to right. What is wrong is thrown, as a text for the script's author.
class ArgumentReader {
 public:
  ArgumentReader(const std::vector<base::Value>& values, QueuedStep& step) : values_(values), step_(step) {}

  void read(bool& flag);
  void read(int& number);
  void read(double& number);
  void read(std::string& text);
  void read(base::Point& point);
  void read(Event& event);
  void read(Null& null);
  void read(Delay& delay);
  void read(MayWait& mayWait);
  template <class T, T otherwise>
  void read(Optional<T, otherwise>& argument) {
    if (isGiven()) return read(argument.value);
    ++index_;
  }
  void end() const;  // throws when more arguments are left

 private:
  bool isGiven() const { return index_ < values_.size() && !values_[index_].isNone(); }
  base::Value next();  // none behind the last one
  void expect(bool fits, const char* wanted) const;

  const std::vector<base::Value>& values_;
  QueuedStep& step_;  // knows of delays and waiting
  std::size_t index_ = 0;
};

// A function of the guide, or of the battle: that one isn't called where there is no battle.
template <class Receiver, class... Parameters>
QueuedStep stepOf(void (*function)(Receiver&, Parameters...), const std::vector<base::Value>& values) {
  QueuedStep step;
  ArgumentReader reader(values, step);
  std::tuple<std::decay_t<Parameters>...> arguments;
  std::apply([&](auto&... each) { (reader.read(each), ...); }, arguments);
  reader.end();

  auto call = [function, arguments](Receiver& receiver) {
    std::apply([&](const auto&... each) { function(receiver, each...); }, arguments);
  };
  if constexpr (std::is_same_v<Receiver, battle::Battle>) {
    step.act = [call](GuideManager&) {
      if (battle::Battle* running = GuideManager::battle()) call(*running);
    };
  } else {
    step.act = call;
  }
  return step;
}

}  // namespace guide
