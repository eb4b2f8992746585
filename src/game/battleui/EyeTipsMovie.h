#pragma once
// The eye between the gauges. When the player taps it, it requests a hint. Otherwise it blinks and looks around, and it
// laughs when a sun arrives.
#include "engine/forms/View.h"
#include "engine/media/BitmapMovie.h"
#include "engine/resources/Drawing.h"

namespace battleui {

class EyeTipsMovie : public forms::View {
 public:
  EyeTipsMovie(const resources::Drawing& drawing, std::function<void()> requestHint)
      : drawing_(drawing), requestHint_(std::move(requestHint)) {}
  void onCreate() override;

 private:
  void update();
  void moveLid(bool closes, std::function<void()> callback = {});
  void open();
  void randomAction();
  void glance();
  void laugh();
  void setLaughing(bool laughs);

  resources::Drawing drawing_;
  std::function<void()> requestHint_;
  base::Ref<media::Bitmap> white_, pupil_;
  base::Ref<media::BitmapMovie_Timer> lid_, laugh_;
  base::Point restPosition_;  // of the pupil
  std::uint32_t laughDelay_ = 0;
  bool isShut_ = false;  // because a finger is on it
};

}  // namespace battleui
