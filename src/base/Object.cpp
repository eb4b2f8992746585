#include "base/Object.h"

#include <cxxabi.h>

#include <atomic>
#include <cstdlib>
#include <map>
#include <mutex>
#include <typeinfo>

namespace base {
namespace {
// An object that is being destroyed gets this reference count. Its members may still add and release references then,
// and the count must not reach 0 a second time.
constexpr int kDyingReferences = 1 << 30;
std::atomic<int> livingCount = 0;  // atomic, since worker threads also create objects
#ifdef VELBROOK_DEBUG
Object* newest = nullptr;
std::mutex listMutex;
#endif
}  // namespace

Object::Object() {
  livingCount.fetch_add(1, std::memory_order_relaxed);
#ifdef VELBROOK_DEBUG
  std::lock_guard lock(listMutex);
  previous_ = nullptr;
  next_ = newest;
  if (newest) newest->previous_ = this;
  newest = this;
#endif
}

Object::~Object() {
  livingCount.fetch_sub(1, std::memory_order_relaxed);
#ifdef VELBROOK_DEBUG
  std::lock_guard lock(listMutex);
  (previous_ ? previous_->next_ : newest) = next_;
  if (next_) next_->previous_ = previous_;
#endif
}

WeakCell* Object::weakCell() const {
  if (references_ > kDyingReferences / 2) return new WeakCell{nullptr, 0};
  if (!cell_) cell_ = new WeakCell{const_cast<Object*>(this), 0};
  return cell_;
}

void Object::destroy() const noexcept {
  references_ = kDyingReferences;
  if (cell_) {
    cell_->object = nullptr;
    if (cell_->count == 0) delete cell_;
    cell_ = nullptr;
  }
  delete this;
}

#ifdef VELBROOK_DEBUG
std::string livingObjects() {
  std::map<std::string, int> counts;
  for (Object* object = newest; object; object = object->next_) {
    char* name = abi::__cxa_demangle(typeid(*object).name(), nullptr, nullptr, nullptr);
    ++counts[name ? name : typeid(*object).name()];
    std::free(name);
  }
  std::string text;
  for (auto& [name, count] : counts) text += std::to_string(count) + " x " + name + "\n";
  return text;
}
#else
std::string livingObjects() { return {}; }
#endif

int countLivingObjects() { return livingCount; }

}  // namespace base
