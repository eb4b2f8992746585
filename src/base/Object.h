#pragma once
// Shared objects: counted references, weak references that become empty by themselves, and creation in two phases.
// An object belongs to one thread at a time: counts are plain numbers.
#include <cstddef>
#include <string>
#include <type_traits>
#include <utility>

namespace base {

class Object;

// Outlives its object for as long as somebody refers to the object weakly.
struct WeakCell {
  Object* object;
  int count;
};

class Object {
 public:
  Object(const Object&) = delete;
  Object& operator=(const Object&) = delete;

  // Runs once, right after construction, when hooks reach the most derived class. An override calls its base's first.
  virtual void onCreate() {}
  // Gives resources back and leaves an object on which every call does nothing. May be called twice, also from
  // inside itself.
  virtual void clear() {}

  void retain() const noexcept { ++references_; }
  void release() const noexcept {
    if (--references_ == 0) destroy();
  }
  WeakCell* weakCell() const;

 protected:
  Object();
  virtual ~Object();

 private:
  void destroy() const noexcept;

  mutable int references_ = 1;
  mutable WeakCell* cell_ = nullptr;
#ifdef VELBROOK_DEBUG
  friend std::string livingObjects();
  Object* previous_;
  Object* next_;
#endif
};

int countLivingObjects();
// What is still alive, as "12 x menu::Page" lines; empty when nothing is, and always in release builds.
std::string livingObjects();

template <class T>
class Ref {
 public:
  Ref() = default;
  Ref(std::nullptr_t) {}
  Ref(T* object) : object_(object) {
    if (object_) object_->retain();
  }
  Ref(const Ref& other) : Ref(other.object_) {}
  Ref(Ref&& other) noexcept : object_(std::exchange(other.object_, nullptr)) {}
  template <class U, class = std::enable_if_t<std::is_convertible_v<U*, T*>>>
  Ref(const Ref<U>& other) : Ref(other.get()) {}
  template <class U, class = std::enable_if_t<std::is_convertible_v<U*, T*>>>
  Ref(Ref<U>&& other) noexcept : object_(other.take()) {}
  ~Ref() {
    if (object_) object_->release();
  }
  Ref& operator=(Ref other) noexcept {
    std::swap(object_, other.object_);
    return *this;
  }

  // Takes over the reference that the object was born with.
  static Ref adopt(T* object) {
    Ref result;
    result.object_ = object;
    return result;
  }
  T* take() noexcept { return std::exchange(object_, nullptr); }

  T* get() const noexcept { return object_; }
  T* operator->() const noexcept { return object_; }
  T& operator*() const noexcept { return *object_; }
  explicit operator bool() const noexcept { return object_; }
  friend bool operator==(const Ref& a, const Ref& b) { return a.object_ == b.object_; }
  friend bool operator==(const Ref& a, const T* b) { return a.object_ == b; }

 private:
  T* object_ = nullptr;
};

template <class T>
class Weak {
 public:
  Weak() = default;
  Weak(std::nullptr_t) {}
  Weak(T* object) : object_(object), cell_(object ? object->weakCell() : nullptr) {
    if (cell_) ++cell_->count;
  }
  template <class U, class = std::enable_if_t<std::is_convertible_v<U*, T*>>>
  Weak(const Ref<U>& object) : Weak(static_cast<T*>(object.get())) {}
  Weak(const Weak& other) : object_(other.object_), cell_(other.cell_) {
    if (cell_) ++cell_->count;
  }
  Weak(Weak&& other) noexcept
      : object_(std::exchange(other.object_, nullptr)), cell_(std::exchange(other.cell_, nullptr)) {}
  ~Weak() {
    if (cell_ && --cell_->count == 0 && !cell_->object) delete cell_;
  }
  Weak& operator=(Weak other) noexcept {
    std::swap(object_, other.object_);
    std::swap(cell_, other.cell_);
    return *this;
  }

  T* get() const noexcept { return cell_ && cell_->object ? object_ : nullptr; }
  Ref<T> lock() const { return Ref<T>(get()); }
  T* operator->() const noexcept { return get(); }
  explicit operator bool() const noexcept { return get(); }
  // The same object, even when it is gone: addresses are used again, cells are not.
  friend bool operator==(const Weak& a, const Weak& b) { return a.cell_ == b.cell_; }

 private:
  T* object_ = nullptr;
  WeakCell* cell_ = nullptr;
};

// The one way to make an object.
template <class T, class... Arguments>
Ref<T> make(Arguments&&... arguments) {
  Ref<T> object = Ref<T>::adopt(new T(std::forward<Arguments>(arguments)...));
  object->onCreate();
  return object;
}

}  // namespace base
