#pragma once
// Who made the game, on a long sheet of paper that rolls by itself and can be dragged and flung.
#include <functional>

#include "engine/forms/View.h"
#include "engine/resources/Drawing.h"

namespace accounts {

class FormCredits : public forms::View {
 public:
  static void show(std::function<void()> initCallback = {});

 private:
  void ended() override;
  void build();
  double writeText();  // returns where it ends
  void line(const std::string& text, double y, bool title);
  void coverWithPaper(double bottom);
  void tickHandler();
  void onTouchBgDrag(const platform::TouchEvent& event);
  double lowest() const { return 640 - length_; }

  resources::Drawing drawing_{art(), "formCredits"};
  static const resources::ScreenAtlas& art();
  base::Ref<platform::Container> sheets_, lines_, back_;
  double length_ = 902, pageAtTouch_ = 0, touchAt_ = 0;
  int fling_ = 0;
  bool rolling_ = true;
};

}  // namespace accounts
