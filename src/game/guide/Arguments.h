#pragma once
// Guide scripts call the functions in `Steps.cpp`. The parameters of a function determine the arguments that a script
// may write:
//
//   void addTarget(GuideManager& guide, const std::string& mask, const Event& event, Optional<int, -1> status);
//   QueuedStep step = makeStep(addTarget, call.arguments);
//
// A parameter is a bool, an int, a double, a string, a point, or one of the types below.
#include <string>
#include <tuple>
#include <type_traits>
#include <vector>

#include "base/Geometry.h"
#include "game/guide/GuideManager.h"

namespace guide {

template <class T, T fallback = T()>
struct Optional {  // may be null, or left out
  T value = fallback;
  operator T() const { return value; }
};
struct Event {  // the name of an event in `core::GuideEvent`
  std::string name;
};
struct Unused {};    // a list or null, without effect
struct Delay {};     // ms before the call acts, while the guide continues; may be left out
struct WaitFlag {};  // if true, the guide waits for the player after this call; may be left out

// Reads the arguments of one call, from left to right. Throws if one is wrong, with a message for the author of the
// script.
class ArgumentReader {
 public:
  ArgumentReader(const std::vector<base::Value>& values, QueuedStep& step) : values_(values), step_(step) {}

  void read(bool& flag);
  void read(int& number);
  void read(double& number);
  void read(std::string& text);
  void read(base::Point& point);
  void read(Event& event);
  void read(Unused& unused);
  void read(forms::HintMovie::Gradient& gradient);  // a list of its four members; may be left out
  // Null, or a list of enemies such as [[10001, 70], [10006, 30, 0, 6]]: each has its type, its weight, and possibly
  // the range of its flag (see `tables::EnemyRandomType`).
  void read(std::optional<hazards::Enemies>& enemies);
  void read(Delay& delay);
  void read(WaitFlag& waitFlag);
  template <class T, T fallback>
  void read(Optional<T, fallback>& argument) {
    if (isGiven()) return read(argument.value);
    ++index_;
  }
  void expectEnd() const;  // throws if there are more arguments

 private:
  bool isGiven() const { return index_ < values_.size() && !values_[index_].isNone(); }
  base::Value next();  // an empty value after the last one
  void expect(bool fits, const char* wanted) const;

  const std::vector<base::Value>& values_;
  QueuedStep& step_;  // receives the delay, and whether the guide waits
  std::size_t index_ = 0;
};

// Makes a step that calls this function. A function with a parameter `Battle&` isn't called if there is no battle.
template <class Receiver, class... Parameters>
QueuedStep makeStep(void (*function)(Receiver&, Parameters...), const std::vector<base::Value>& values) {
  QueuedStep step;
  ArgumentReader reader(values, step);
  std::tuple<std::decay_t<Parameters>...> arguments;
  std::apply([&](auto&... each) { (reader.read(each), ...); }, arguments);
  reader.expectEnd();

  auto call = [function, arguments](Receiver& receiver) {
    std::apply([&](const auto&... each) { function(receiver, each...); }, arguments);
  };
  if constexpr (std::is_same_v<Receiver, battle::Battle>) {
    step.act = [call](GuideManager&) {
      if (battle::Battle* running = battle::Battle::current()) call(*running);
    };
  } else {
    step.act = call;
  }
  return step;
}

}  // namespace guide
