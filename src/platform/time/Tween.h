#pragma once
// Moves numeric members of any object to end values over real time, in seconds.
//
//   Tween::to(view, 0.5, {{prop::y, 120}, {prop::alpha, 1}}, ease::backOut,
//             {.life = scope_, .completed = [this] { opened(); }});
//
// A new tween takes over only the same members of older tweens of that object; they keep the rest.
#include <functional>
#include <initializer_list>
#include <vector>

#include "base/Scope.h"

namespace platform {

class Animated;

// A numeric member, known by the address of its static description.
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

// member<&View::count, &View::setCount>, or member<&View::angle> for a plain public field.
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

using Ease = double (*)(double);
namespace ease {  // progress 0 to 1 in, share of the way out
double quadOut(double t);
double linear(double t);
double backIn(double t);
double backOut(double t);
double bounceOut(double t);
double elasticOut(double t);
}  // namespace ease

class Tween : public base::Object {
 public:
  struct End {
    End(const Member& m, double v) : member(&m), value(v) {}
    const Member* member;
    double value;
  };
  struct Options {
    base::Life life = {};                  // once it is over the tween ends where it is, without a call
    double delay = 0;                      // s
    bool endless = false;                  // back and forth
    bool from = false;                     // start at the given values and run to the present ones
    bool replaceAll = false;               // end every other tween of the object, without their completion calls
    std::function<void()> updated = {};    // after every step
    std::function<void()> completed = {};  // once, after the end values are set
  };

  // Holds the object weakly. The result may be dropped; it serves to stop this one tween.
  static base::Ref<Tween> to(
      base::Object* object, double seconds, std::initializer_list<End> ends, Ease ease, Options options);
  static base::Ref<Tween> to(
      base::Object* object, double seconds, std::initializer_list<End> ends, Ease ease = ease::quadOut) {
    return to(object, seconds, ends, ease, Options());
  }

  void stop();                                    // values stay, no completion call
  static void stopAll(base::Object* object);      // the same for all tweens of an object
  static void completeAll(base::Object* object);  // to the end values, completion calls run inside this call
  static bool isMoving(const base::Object* object);

  static void advance(double seconds);  // called by the main loop
  static void forgetAll();              // at the end of the program

 private:
  struct Track {
    const Member* member;
    double start, end;
  };
  Tween(base::Object* object, double seconds, std::initializer_list<End> ends, Ease ease, Options options);
  template <class T, class... Arguments>
  friend base::Ref<T> base::make(Arguments&&...);

  void begin();  // takes over the members from older tweens
  void step(double seconds);
  void show(double progress);
  void finish();
  bool over() const { return over_ || !object_ || options_.life.over(); }

  base::Weak<base::Object> object_;
  const Animated* animated_;  // the same, when it can be frozen
  std::vector<Track> tracks_;
  Options options_;
  Ease ease_;
  double seconds_, elapsed_ = 0;
  bool begun_ = false, over_ = false;
};

}  // namespace platform
