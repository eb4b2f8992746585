#pragma once
// The base of every window of the game. A form is its content and its actions; what they have in common is here: the
// half dark mask below, sliding in and out, the back key, holds on input, and the end of everything that was started.
//
// A subclass builds itself in `build` and closes with `close`. Once it has begun to close it takes no further command.
#include <optional>

#include "engine/forms/Input.h"
#include "engine/forms/Layers.h"
#include "engine/forms/View.h"
#include "engine/resources/Drawing.h"

namespace forms {

class Form : public View, public resources::Sliding {
 public:
  struct Options {
    Layer layer = Layer::Form;
    bool backdrop = true;
    double slide = 400, seconds = 0.5;  // the form slides in from this far above its place
    bool silent = false;
    std::optional<base::Point> home = {};  // the form closes by shrinking to this point
    std::function<void()> gone = {};       // called when the form has ended, for whatever reason
  };
  Form() = default;
  explicit Form(Options options) : options_(std::move(options)) {}

  // Builds, lays the mask, comes in. `opened` when it has landed.
  void open(std::function<void()> opened = {});
  // Leaves and is disposed; then `closed`. Asked for again, nothing happens. `clear` ends it at once, without an
  // answer.
  void close(std::function<void()> closed = {});
  bool closing() const { return closing_; }
  base::Point offRest() const override { return {0, parent() ? y() - rest_ : 0}; }
  // Hides the form with its mask while another form asks something that this one needs, and shows it again.
  void setShown(bool shown);

 protected:
  virtual void build() = 0;
  virtual void landed() {}          // it has come in
  virtual void back() { close(); }  // the device's back key

  // A button of this form: silent once the form has begun to close.
  void bind(
      const base::Ref<platform::DisplayObject>& button, std::function<void()> action,
      input::Press press = input::Press::Shrink, const std::string& sound = input::kPressSound);
  void ended() override;

 private:
  void backPressed();
  Options options_;
  base::Ref<platform::DisplayObject> mask_;
  InputHold hold_;
  double rest_ = 0;  // the y at which the form comes to rest
  bool closing_ = false;
};

void tellPicturesMissing();  // otherwise a tap on a button would seem to do nothing

}  // namespace forms
