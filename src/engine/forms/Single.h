#pragma once
// A form that exists at most once. It counts as existing while it loads, and is removed when the game ends. `Base` is
// `Form` or a class derived from it.
//
//   class FormHelp : public forms::Single<FormHelp> { … };
//
//   void FormHelp::show(int page) {
//     if (auto form = create(page)) form->load();
//   }
#include "engine/core/GameEnds.h"
#include "engine/forms/Form.h"

namespace forms {

template <class T, class Base = Form>
class Single : public Base {
 public:
  static T* getExistInstance() { return instance().get(); }  // null if the form doesn't exist
  // Removes the form without an animation. Does nothing if it doesn't exist.
  static void destroy() {
    if (base::Ref<T> form = instance()) form->dispose();
  }

 protected:
  using Base::Base;
  // Returns null if the form already exists.
  template <class... Arguments>
  static base::Ref<T> create(Arguments&&... arguments) {
    if (instance()) return nullptr;
    instance() = base::make<T>(std::forward<Arguments>(arguments)...);
    core::gameEnds().add(base::handler(instance().get(), &View::dispose));
    return instance();
  }
  void onDisposed() override {
    instance() = nullptr;  // first, since the callbacks of `Form` may open the form again
    Base::onDisposed();
  }

 private:
  static base::Ref<T>& instance() {
    static base::Ref<T> one;
    return one;
  }
};

}  // namespace forms
