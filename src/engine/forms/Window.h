#pragma once
// A form that can't be opened a second time while it is open. It loads its images before it opens, and frees them when
// it closes. To add one, make its drawing and a class like this:
//
//   inline resources::ScreenAtlas FormInviteDescriptionResourceManager{"gemui_vexel/forminvitedescription/…"};
//   struct FormInviteDescription : forms::Window<FormInviteDescription> {
//     static auto& art() { return FormInviteDescriptionResourceManager; }
//     FormInviteDescription() : Window("FormInviteDescription") {}
//     void build() override;
//   };
#include "engine/core/GameEnds.h"
#include "engine/forms/Form.h"
#include "engine/forms/LoadingAction.h"
#include "engine/resources/Drawing.h"

namespace forms {

template <class T>
class Window : public Form {
 public:
  // Creates the form, loads its images and opens it. Does nothing if the form already exists.
  template <class... Arguments>
  static void show(Arguments&&... arguments) {
    if (instance()) return;
    instance() = base::make<T>(std::forward<Arguments>(arguments)...);
    core::gameEnds().add(base::handler(instance().get(), &View::dispose));
    instance()->loading_ = LoadingAction::start();
    T::art().addUser();
    T::art().initResource(instance()->scope_, [] {
      instance()->loading_.end();
      if (T::art().isLoaded()) return instance()->open();
      base::Ref<Window> form = instance();
      form->dispose();
      showImagesMissing();
      form->onLoadFailed();
    });
  }
  static T* getExistInstance() { return instance().get(); }  // null if the form is neither open nor loading

 protected:
  explicit Window(const std::string& drawing, Options options = {})
      : Form(std::move(options)), drawing_(T::art(), drawing) {
    name = drawing;
  }
  void onDisposed() override {
    instance() = nullptr;
    loading_.end();
    T::art().removeUser();
    Form::onDisposed();
  }
  // Called if the images can't be loaded, so the form never opens. Override it to answer callers that wait for it.
  virtual void onLoadFailed() {}
  resources::Drawing drawing_;

 private:
  LoadingAction loading_;
  static base::Ref<T>& instance() {
    static base::Ref<T> one;
    return one;
  }
};

}  // namespace forms
