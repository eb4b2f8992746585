#pragma once
// A mask: it darkens the stage, except for its holes. Touches reach the objects below only through the holes. A lesson
// makes a hole over each object that the player should use. It also gives the mask targets, which are names of events
// in `core::GuideEvent`. When the player's action sends one of them, the mask notifies the lesson.
#include <algorithm>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "base/Value.h"
#include "engine/forms/HintMovie.h"

namespace guide {

class ScreenBlock : public forms::View {
 public:
  // Called when the event of a target has been sent, with the status of this target. Without targets, the mask accepts
  // every event, with status -1.
  using Callback = std::function<void(int status)>;
  struct Options {
    bool maskOnly = false;  // darkens the stage even without a hole, and has no targets
    // These two apply only if the setting `NEW_GUIDE_BITMAP_OR_SHAPE_MASK` is false. Otherwise the mask is black, with
    // an alpha of 0.5.
    std::uint32_t fillColor = 0;
    double fillAlpha = 0.5;
    double width = platform::kStageWidth, height = platform::kStageHeight;
    base::Rect open = {};  // place of a button that can be used although it is dark
  };
  explicit ScreenBlock(Callback targetCallBack = {}) : ScreenBlock(std::move(targetCallBack), Options()) {}
  ScreenBlock(Callback targetCallBack, Options options)
      : targetCallBack_(std::move(targetCallBack)), options_(options) {}
  void onCreate() override;
  void fadeIn();   // fades in, but blocks touches immediately
  void fadeOut();  // fades out, and calls no callback any more

  bool maskOnly() const { return options_.maskOnly; }
  // Only for a mask with `maskOnly`. Called for each touch that begins on it.
  void registerMouseTouch(std::function<void()> clickCallBack);
  void unregisterMouseTouch();

  // `x` and `y` are the middle of the hole. `addHole` also shows an animated frame around it, to attract attention.
  void addHole(double x, double y, double width, double height, bool isCircle = false) {
    add({{x - width / 2, y - height / 2, width, height}, isCircle, true});
  }
  void addHoleSimply(double x, double y, double width, double height, bool isCircle = false) {
    add({{x - width / 2, y - height / 2, width, height}, isCircle, false});
  }
  void clearHole();
  std::vector<base::Point> holes() const;   // the middle of each hole
  bool isOpen(base::Point position) const;  // whether this point is inside a hole

  void addTarget(const std::string& name, int status = -1);
  void clearTarget() { targetList_.clear(); }
  bool hasTarget(std::string_view name) const { return std::ranges::count(targetList_, name); }

 private:
  struct Hole {
    base::Rect box;
    bool circle, hint;
  };
  void add(const Hole& hole);
  void redraw();
  void drawPieces();
  void drawShape();
  void touched(const platform::TouchEvent& event);
  void textLinkListener(std::string_view used);

  Callback targetCallBack_;
  std::function<void()> clicked_;
  Options options_;
  std::vector<Hole> holeList_;
  std::vector<std::string> targetList_;
  std::map<std::string, int> targetToStatusList_;
};

// Two masks side by side, each with its own holes and callbacks. The positions of holes are relative to the corner of
// their mask.
class ScreenTwoBlock : public platform::Container {
 public:
  explicit ScreenTwoBlock(double screenRate = 0.5, std::uint32_t fillColor = 0)
      : rate_(screenRate), color_(fillColor) {}
  void onCreate() override;
  ScreenBlock& left() { return *left_; }
  ScreenBlock& right() { return *right_; }

 private:
  double rate_;
  std::uint32_t color_;
  base::Ref<ScreenBlock> left_, right_;
};

}  // namespace guide
