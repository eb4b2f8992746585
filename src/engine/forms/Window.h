#pragma once
// A form with one atlas, which can't be opened a second time while it is open. It loads its images before it opens, and
// frees them when it closes. To add one, make its drawing and a class like this:
//
//   inline resources::ScreenAtlas FormInviteDescriptionResourceManager{"gemui_vexel/forminvitedescription/…"};
//   struct FormInviteDescription : forms::Window<FormInviteDescription> {
//     static auto& art() { return FormInviteDescriptionResourceManager; }
//     FormInviteDescription() : Window("FormInviteDescription") {}
//     void build() override;
//   };
#include "engine/forms/LoadingAction.h"
#include "engine/forms/Single.h"
#include "engine/resources/Drawing.h"

namespace forms {

template <class T>
class Window : public Single<T> {
 public:
  // Creates the form, loads its images and opens it. Does nothing if the form already exists.
  template <class... Arguments>
  static void show(Arguments&&... arguments) {
    base::Ref<Window> created = Window::create(std::forward<Arguments>(arguments)...);
    if (!created) return;
    created->loading_ = LoadingAction::start();
    T::art().addUser();
    T::load(created->scope_, [window = created.get()] {
      base::Ref<Window> form(window);  // `open` or `dispose` may remove the last other reference
      form->loading_.end();
      if (T::art().isLoaded()) return form->open();
      form->dispose();
      showImagesMissing();
      form->onLoadFailed();
    });
  }
  // Loads the images of `art`. A form that also shows images from elsewhere hides this function with its own.
  static void load(const base::Life& life, std::function<void()> done) { T::art().initResource(life, std::move(done)); }

 protected:
  explicit Window(const std::string& drawing, Form::Options options = {})
      : Single<T>(std::move(options)), drawing_(T::art(), drawing) {
    this->name = drawing;
  }
  void onDisposed() override {
    loading_.end();
    T::art().removeUser();
    Single<T>::onDisposed();
  }
  // Called if the images can't be loaded, so the form never opens. Override it to answer callers that wait for it.
  virtual void onLoadFailed() {}
  resources::Drawing drawing_;

 private:
  LoadingAction loading_;
};

}  // namespace forms
