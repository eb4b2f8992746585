#pragma once
// A callback: a method of an object, or a function that is tied to a `Life`. Two handlers for the same object and
// method are equal, so a list of handlers can find duplicates and remove a certain one. The object is referenced
// weakly: once it is destroyed, calling the handler does nothing.
#include <cstring>
#include <functional>

#include "base/Object.h"
#include "base/ReentrantList.h"
#include "base/Scope.h"

namespace base {

// An object and one of its methods, as returned by `handler()`. It converts to a `Handler`.
template <class T, class Method>
struct BoundMethod {
  T* object;
  Method method;
};
template <class T, class R, class Class, class... P>
BoundMethod<T, R (Class::*)(P...)> handler(T* object, R (Class::*method)(P...)) {
  return {object, method};
}
template <class T, class R, class Class, class... P>
BoundMethod<const T, R (Class::*)(P...) const> handler(const T* object, R (Class::*method)(P...) const) {
  return {object, method};
}

template <class... Args>
class Handler {
 public:
  Handler() = default;
  Handler(std::nullptr_t) {}

  // The method must take either all arguments of the call or none.
  template <class T, class Method>
  Handler(BoundMethod<T, Method> bound) : object_(const_cast<std::remove_const_t<T>*>(bound.object)) {
    static_assert(sizeof(Method) == sizeof method_);
    std::memcpy(method_, &bound.method, sizeof method_);
    call_ = [](Object* object, const void* bytes, Args... args) {
      Method method;
      std::memcpy(&method, bytes, sizeof method);
      T* target = static_cast<T*>(object);
      if constexpr (std::is_invocable_v<Method, T*, Args...>)
        (target->*method)(std::forward<Args>(args)...);
      else
        (target->*method)();
    };
  }

  // This handler calls `function`, or does nothing once `life` is over. It is equal only to its own copies.
  template <class Function>
  Handler(const Life& life, Function function) : Handler(make<FunctionBox<Function>>(life, std::move(function))) {}

  void operator()(Args... args) const {
    Ref<Object> object = object_.lock();  // keeps the object alive until the call returns
    if (object) call_(object.get(), method_, std::forward<Args>(args)...);
  }

  // False if a call would do nothing: the handler is empty, its object is destroyed, or its function's scope has ended.
  explicit operator bool() const { return object_ && !(closure_ && closure_->life.over()); }
  Object* object() const { return object_.get(); }
  friend bool operator==(const Handler& a, const Handler& b) {
    return a.object_ == b.object_ && std::memcmp(a.method_, b.method_, sizeof a.method_) == 0;
  }

 private:
  struct Closure : Object {
    explicit Closure(const Life& l) : life(l) {}
    Life life;
  };
  template <class Function>
  struct FunctionBox : Closure {
    FunctionBox(const Life& l, Function f) : Closure(l), function(std::move(f)) {}
    void call(Args... args) {
      if (this->life.over()) return;
      if constexpr (std::is_invocable_v<Function&, Args...>)
        function(std::forward<Args>(args)...);
      else
        function();
    }
    Function function;
  };
  template <class Function>
  explicit Handler(Ref<FunctionBox<Function>> box)
      : Handler(BoundMethod<FunctionBox<Function>, void (FunctionBox<Function>::*)(Args...)>{
            box.get(), &FunctionBox<Function>::call}) {
    closure_ = box;
  }

  Weak<Object> object_;
  alignas(void*) unsigned char method_[2 * sizeof(void*)] = {};
  void (*call_)(Object*, const void*, Args...) = nullptr;
  Ref<Closure> closure_;  // owns the function, if the handler was made from one
};

// The listeners of one event. A handler that is added while `send` runs is first called by the next `send`.
template <class... Args>
class Signal {
 public:
  // First removes handlers that have no effect any more. Otherwise, signals that exist until the program ends would
  // grow without limit.
  bool add(Handler<Args...> handler) {
    handlers_.removeIf([](const Handler<Args...>& old) { return !old; });
    return handlers_.add(std::move(handler));
  }
  bool remove(const Handler<Args...>& handler) { return handlers_.remove(handler); }
  int removeAllOf(const Object* object) {
    return handlers_.removeIf([&](const Handler<Args...>& handler) { return handler.object() == object; });
  }
  bool contains(const Handler<Args...>& handler) const { return handlers_.contains(handler); }
  bool empty() const { return handlers_.empty(); }
  void clear() { handlers_.clear(); }
  void send(Args... args) const {
    handlers_.each([&](const Handler<Args...>& handler) { handler(args...); });
  }

 private:
  ReentrantList<Handler<Args...>> handlers_;
};

}  // namespace base
