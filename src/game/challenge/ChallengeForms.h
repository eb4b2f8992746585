#pragma once
// Two forms about the challenge: one announces that it is open now, the other explains how it works and ignores the
// back key.
#include "engine/forms/Window.h"
#include "engine/resources/ScreenAtlas.h"

namespace challenge {

inline resources::ScreenAtlas FormVsOpenResourceManager{"gemui_vexel/formvsopen/formVsOpen"};

class FormVsOpen : public forms::Window<FormVsOpen> {
 public:
  static auto& art() { return FormVsOpenResourceManager; }
  // `closed` is called when the form has closed, or immediately if such a form is already open.
  static void announce(int vsOpenType, std::function<void()> closed);
  FormVsOpen(int vsOpenType, std::function<void()> closed)
      : Window(
            "formVsOpen",
            {.slide = 500, .seconds = 0.6, .shrinkTo = base::Point{450, 320}, .onClosed = std::move(closed)}),
        vsOpenType_(vsOpenType) {}

 private:
  void build() override;
  const int vsOpenType_;
};

class FormVSHelp : public forms::Single<FormVSHelp> {
 public:
  static void show();
  FormVSHelp() { name = "FormVSHelp"; }

 private:
  void build() override;
  void back() override {}
};

}  // namespace challenge
