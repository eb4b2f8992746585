#pragma once
// The choice between Baby Mode and Mustache Mode. Each has its own gold, levels and research.
#include "engine/forms/Window.h"
#include "engine/resources/ScreenAtlas.h"

namespace menu {

inline resources::ScreenAtlas FormChoiceDifficultyResourceManager{"gemui_vexel/formchoicediffcult/FormChoiceDifficut"};

class FormChoiceDifficulty : public forms::Window<FormChoiceDifficulty> {
 public:
  static auto& art() { return FormChoiceDifficultyResourceManager; }
  // `chosen` is called when the mode is stored and the form has closed, but not if the player closes the form without
  // choosing.
  FormChoiceDifficulty(bool online, std::function<void(int mode)> chosen)
      : Window("FormChoiceDifficut", {.slide = 500}), online_(online), chosen_(std::move(chosen)) {}

 private:
  void build() override;
  void addMode(int mode);
  void addExplanations();
  void addCurrentMark(int stored);
  void select(int mode);
  void confirm();

  const bool online_;
  const std::function<void(int mode)> chosen_;
  int selected_ = 1;
  std::vector<base::Ref<media::Sprite>> modes_;  // the buttons
};

}  // namespace menu
