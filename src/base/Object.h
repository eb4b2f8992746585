#pragma once
// Reference-counted objects with strong references (`Ref`) and weak ones (`Weak`). The counts aren't atomic, so only
// one thread at a time may use an object.
#include <cstddef>
#include <string>
#include <type_traits>
#include <utility>

namespace base {

class Object;

// Tells weak references whether their object still exists. It is deleted once the object and all weak references to it
// are gone.
struct WeakCell {
  Object* object;
  int count;
};

class Object {
 public:
  Object(const Object&) = delete;
  Object& operator=(const Object&) = delete;

  // `make` calls this once, right after the constructor. Unlike a constructor, it can call virtual functions of derived
  // classes. If the base class has its own `onCreate`, an override must first call that.
  virtual void onCreate() {}

  void retain() const noexcept { ++references_; }
  void release() const noexcept {
    if (--references_ == 0) destroy();
  }
  bool isShared() const noexcept { return references_ > 1; }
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
// Lists the objects that still exist, in lines such as "12 x menu::Page", to find leaks. Always empty in release
// builds.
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

  // Takes over the reference that a new object begins with, instead of adding one.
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
  // Compares the cells, not the addresses, since a new object may have the address of a destroyed one.
  friend bool operator==(const Weak& a, const Weak& b) { return a.cell_ == b.cell_; }

 private:
  T* object_ = nullptr;
  WeakCell* cell_ = nullptr;
};

// Creates an object and calls its `onCreate`. Always use this instead of `new`.
template <class T, class... Arguments>
Ref<T> make(Arguments&&... arguments) {
  Ref<T> object = Ref<T>::adopt(new T(std::forward<Arguments>(arguments)...));
  object->onCreate();
  return object;
}

}  // namespace base
