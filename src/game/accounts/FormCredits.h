#pragma once
// The credits: a long sheet of paper with names, which scrolls by itself and can be dragged.
#include "engine/forms/DragStrip.h"
#include "engine/forms/Window.h"
#include "engine/resources/ScreenAtlas.h"

namespace accounts {

inline resources::ScreenAtlas FormCreditsResourceManager{"gemui_vexel/credits/formCredits"};

class FormCredits : public forms::Window<FormCredits> {
 public:
  static auto& art() { return FormCreditsResourceManager; }
  explicit FormCredits(std::function<void()> initCallback = {})
      : Window("formCredits", {.backdrop = false, .slide = 0, .seconds = 0, .silent = true}),
        initCallback_(std::move(initCallback)) {}

 private:
  void build() override;
  double writeText();  // returns the y coordinate at which the text ends
  void addPaper(double bottom);
  base::Ref<media::Bitmap> addPart(const char* picture, double offsetY = 0);
  void roll();

  std::function<void()> initCallback_;
  base::Ref<forms::DragStrip> strip_;
  base::Ref<platform::Container> sheets_, lines_;
};

}  // namespace accounts
