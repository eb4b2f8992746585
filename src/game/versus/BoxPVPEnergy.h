#pragma once
// Shows the player's hearts, the time until the next one, and a button for using a heart bottle.
#include "engine/forms/View.h"
#include "engine/resources/Drawing.h"

namespace versus {

class BoxPVPEnergy : public forms::View {
 public:
  explicit BoxPVPEnergy(const resources::Drawing& drawing) : drawing_(drawing) {}
  void onCreate() override;

 private:
  void showHearts();
  void showTimer();
  void showHeartBottles();

  const resources::Drawing drawing_;
  base::Ref<media::Bitmap> bar_;
  base::Ref<platform::TextField> hearts_, timer_, heartBottles_;
};

}  // namespace versus
