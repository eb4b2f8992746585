#pragma once
// The box of a line of research: its picture and name, the level that the player has reached, and the next level's
// price. The data of all lines must be loaded already.
#include <functional>

#include "engine/forms/View.h"
#include "engine/resources/Drawing.h"

namespace research {

class TechBox : public forms::View {
 public:
  explicit TechBox(int techType);
  void onCreate() override;

  int techType() const { return techType_; }
  std::function<void()> upgraded;  // called after the movie that shows the new level
  std::string baseDescription() const;
  void upgradeTech(bool offersGold);  // with `offersGold`, the player can buy gold if there isn't enough

 private:
  void addPictures();
  void refreshBox();
  void showUpgrade(int price);
  void offerGold(int missing);

  const int techType_;
  resources::Drawing drawing_;
  base::Ref<media::Bitmap> back_;
  base::Ref<platform::TextField> level_, cost_;
};

}  // namespace research
