#pragma once
// Gradually changes numeric members of an object, such as its position, to given values. Times are in seconds.
//
//   Tween::to(view, 0.5, {{prop::y, 120}, {prop::alpha, 1}}, ease::backOut,
//             {.life = scope_, .completed = [this] { opened(); }});
//
// When a tween begins, running tweens of the same object stop changing the members that it changes. They continue with
// their other members. A tween that has none left ends without calling `completed`.
#include <functional>
#include <initializer_list>
#include <vector>

#include "base/Scope.h"

namespace platform {

class Animated;

// How to read and write a numeric member. Each member has exactly one such constant, so tweens compare their addresses.
struct Member {
  double (*get)(const base::Object&);
  void (*set)(base::Object&, double);
};

namespace detail {
template <class T>
struct ClassOf;
template <class R, class C>
struct ClassOf<R C::*> {
  using type = C;
};
}  // namespace detail

// Use `member<&View::count, &View::setCount>`, or `member<&View::angle>` for a public field.
template <auto get, auto... set>
inline constexpr Member member = {
    [](const base::Object& object) {
      using Class = typename detail::ClassOf<decltype(get)>::type;
      return double(std::invoke(get, static_cast<const Class&>(object)));
    },
    [](base::Object& object, double value) {
      using Class = typename detail::ClassOf<decltype(get)>::type;
      auto& target = static_cast<Class&>(object);
      if constexpr (sizeof...(set))
        (std::invoke(set, target, value), ...);
      else
        target.*get = value;
    }};

// Converts the elapsed share of the time (0 to 1) to the share of the change that the tween has made by then.
using Ease = double (*)(double);
namespace ease {
double quadOut(double t);
double linear(double t);
double backIn(double t);
double backOut(double t);
double bounceOut(double t);
double elasticOut(double t);
}  // namespace ease

class Tween : public base::Object {
 public:
  struct EndValue {
    EndValue(const Member& m, double v) : member(&m), value(v) {}
    const Member* member;
    double value;
  };
  struct Options {
    base::Life life = {};  // when it ends, the tween stops as with `stop`
    double delay = 0;
    bool endless = false;                  // runs back and forth until it is stopped
    bool from = false;                     // runs from the given values to the current ones
    bool replaceAll = false;               // first stops all other tweens of the object
    std::function<void()> updated = {};    // called after every step
    std::function<void()> completed = {};  // called once, after the end values are set
  };

  // Doesn't keep the object alive. The result is only needed to stop this tween.
  static base::Ref<Tween> to(
      base::Object* object, double seconds, std::initializer_list<EndValue> ends, Ease ease, Options options);
  static base::Ref<Tween> to(
      base::Object* object, double seconds, std::initializer_list<EndValue> ends, Ease ease = ease::quadOut) {
    return to(object, seconds, ends, ease, Options());
  }

  void stop();                                    // keeps the current values; doesn't call `completed`
  static void stopAll(base::Object* object);      // the same for all tweens of an object
  static void completeAll(base::Object* object);  // sets the end values and calls `completed` immediately
  static bool isMoving(const base::Object* object);

  static void advance(double seconds);  // called by the main loop
  static void forgetAll();              // at the end of the program

 private:
  struct Track {
    const Member* member;
    double start, end;
  };
  Tween(base::Object* object, double seconds, std::initializer_list<EndValue> ends, Ease ease, Options options);
  template <class T, class... Arguments>
  friend base::Ref<T> base::make(Arguments&&...);

  void begin();  // reads the start values, and takes over members from running tweens
  void step(double seconds);
  void setMembers(double share);
  void finish();
  bool over() const { return over_ || !object_ || options_.life.over(); }

  base::Weak<base::Object> object_;
  const Animated* animated_;  // the same object; null if its type can't be frozen
  std::vector<Track> tracks_;
  Options options_;
  Ease ease_;
  double seconds_, elapsed_ = 0;
  bool begun_ = false, over_ = false;
};

}  // namespace platform
