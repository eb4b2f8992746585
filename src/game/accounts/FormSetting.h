#pragma once
// Sound, opening movie and the local record from the title screen; music, effects and the way out from the menu. That
// logs an account out, but only leads a guest to the title.
#include "engine/forms/Window.h"
#include "engine/resources/ScreenAtlas.h"

namespace accounts {

inline resources::ScreenAtlas FormSettingResourceManager{"gemui_vexel/formsetting/formsetting"};

class FormSetting : public forms::Window<FormSetting> {
 public:
  enum Type { Title, Menu };
  static auto& art() { return FormSettingResourceManager; }
  explicit FormSetting(Type type = Title) : Window("formsetting"), type_(type) {}

  enum Changed { Language = 1, Reset, Sound };  // the numbers that the usage log has for these changes
  static void log(Changed what, int number = 0, const std::string& text = "");

 private:
  void build() override;

  // A button that lies dark under two plasters while it is off.
  struct Switch {
    base::Ref<media::Bitmap> back, off;
    void show(bool on) const;
  };
  Switch makeSwitch(const char* picture, double (*volume)(), std::function<void(double)> set);
  void resetRecord();
  void logout();
  static void endSession();

  Type type_;
};

}  // namespace accounts
