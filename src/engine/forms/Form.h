#pragma once
// The base class of windows that open over a scene. It provides the dimmed backdrop, slides the window in and out,
// disables input meanwhile, and handles the back key.
//
// A subclass creates its content in `build`, and calls `close` to close itself. After that, its buttons no longer
// react.
#include <optional>

#include "engine/forms/Input.h"
#include "engine/forms/Layers.h"
#include "engine/forms/View.h"
#include "engine/resources/Drawing.h"

namespace forms {

class Form : public View, public resources::SlidingContainer {
 public:
  struct Options {
    Layer layer = Layer::Form;
    bool backdrop = true;
    double slide = 400, seconds = 0.5;  // the form slides in from this distance above its final position
    bool silent = false;
    std::optional<base::Point> shrinkTo = {};  // the form closes by shrinking to this point
    std::function<void()> onClosed = {};       // called when the form is removed, for whatever reason
  };
  Form() = default;
  explicit Form(Options options) : options_(std::move(options)) {}

  // Builds the form and slides it in, then calls `opened`. If `build` closes the form, `opened` is never called.
  void open(std::function<void()> opened = {});
  // Slides the form out and disposes of it, then calls `closed`. Further calls do nothing. `dispose` removes the form
  // immediately and never calls `closed`.
  void close(std::function<void()> closed = {});
  bool closing() const { return closing_; }
  base::Point distanceFromRest() const override { return {0, parent() ? y() - finalY_ : 0}; }
  // Hides the form and its backdrop, for example while it waits for another form, or shows them again.
  void setShown(bool shown);

 protected:
  virtual void build() = 0;
  virtual void onOpened() {}        // called when the form has slid in
  virtual void back() { close(); }  // called for the device's back key

  // Binds a button of this form. It no longer reacts when the form is closing.
  void bind(
      const base::Ref<platform::DisplayObject>& button, std::function<void()> action,
      input::Press press = input::Press::Shrink, const std::string& sound = input::kPressSound);
  void onDisposed() override;

 private:
  void backPressed();
  Options options_;
  base::Ref<platform::DisplayObject> backdrop_;
  InputHold hold_;
  double finalY_ = 0;
  bool closing_ = false;
};

void showImagesMissing();  // shows a message: a form can't open because its images are missing

}  // namespace forms
