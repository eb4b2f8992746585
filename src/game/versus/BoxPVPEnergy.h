#pragma once
// Shows the player's hearts, the time until the next one, and a button for using a heart bottle.
#include "engine/forms/View.h"
#include "engine/resources/Drawing.h"

namespace versus {

class BoxPVPEnergy : public forms::View {
 public:
  explicit BoxPVPEnergy(const resources::Drawing& drawing) : drawing_(drawing) {}
  void onCreate() override;

  double filled() const { return filled_; }
  void setFilled(double share);  // the filled part of the bar, from 0 to 1

 private:
  void showEnergy();
  void showTimer();
  void showBottles();

  const resources::Drawing drawing_;
  base::Ref<media::Bitmap> bar_;
  base::Ref<platform::TextField> energy_, timer_, bottles_;
  double filled_ = 1;
};

}  // namespace versus
