#pragma once
// A form of which there is one at most, and whose pictures are there while it is. A new one is its drawing and `build`:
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
  // Makes it, loads its pictures, opens it. While there is one, nothing happens.
  template <class... Arguments>
  static void show(Arguments&&... arguments) {
    if (instance()) return;
    instance() = base::make<T>(std::forward<Arguments>(arguments)...);
    core::gameEnds().add(base::handler(instance().get(), &View::dispose));
    instance()->loading_ = LoadingAction::start();
    T::art().use();
    T::art().initResource(instance()->scope_, [] {
      instance()->loading_.end();
      if (T::art().isLoaded()) return instance()->open();
      base::Ref<Window> form = instance();
      form->dispose();
      tellPicturesMissing();
      form->missed();
    });
  }
  static T* getExistInstance() { return instance().get(); }  // open, or still loading

 protected:
  explicit Window(const std::string& drawing, Options options = {})
      : Form(std::move(options)), drawing_(T::art(), drawing) {
    name = drawing;
  }
  void ended() override {
    instance() = nullptr;
    loading_.end();
    T::art().leave();
    Form::ended();
  }
  // Its pictures can't be loaded, so it never opens. What waits for its answer goes on from here.
  virtual void missed() {}
  resources::Drawing drawing_;

 private:
  LoadingAction loading_;
  static base::Ref<T>& instance() {
    static base::Ref<T> one;
    return one;
  }
};

}  // namespace forms
