#pragma once
// The settings. On the title screen they have the sound, the opening movie, and a button that deletes the local game.
// In the menu they have music and sound effects, and a button that logs out, or returns a guest to the title screen.
#include "engine/forms/Window.h"
#include "engine/resources/ScreenAtlas.h"

namespace accounts {

inline resources::ScreenAtlas FormSettingResourceManager{"gemui_vexel/formsetting/formsetting"};

class FormSetting : public forms::Window<FormSetting> {
 public:
  enum Type { Title, Menu };
  static auto& art() { return FormSettingResourceManager; }
  explicit FormSetting(Type type = Title) : Window("formsetting"), type_(type) {}

  enum Change { Language = 1, Reset, Sound };  // numbers of the changes in the usage log
  static void log(Change change, int number = 0, const std::string& text = "");

 private:
  void build() override;
  // Adds a button that turns the sound on and off. While off, it is dark and crossed out by two plasters.
  void addSwitch(const char* picture, double (*volume)(), std::function<void(double)> set);
  void resetRecord();
  void logout();
  static void endSession();

  Type type_;
};

}  // namespace accounts
