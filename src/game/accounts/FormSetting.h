#pragma once
// Sound, opening movie and the local record from the title screen; music, effects and logging out from the menu.
#include "engine/forms/Form.h"
#include "engine/resources/Drawing.h"

namespace accounts {

class FormSetting : public forms::Form {
 public:
  enum Type { Title, Menu };
  static void show(Type type = Title);  // once its pictures are there
  static FormSetting* getExsitInstance();
  void clear() override;

 private:
  explicit FormSetting(Type type);
  template <class T, class... Arguments>
  friend base::Ref<T> base::make(Arguments&&...);
  void build() override;

  // A button that lies grey under a bandage while it is off.
  struct Switch {
    base::Ref<media::Bitmap> back, off;
    void show(bool on) const;
  };
  Switch makeSwitch(const char* picture, double (*volume)(), std::function<void(double)> set);
  void resetRecord();
  void logout();

  Type type_;
  resources::Drawing drawing_;
};

}  // namespace accounts
