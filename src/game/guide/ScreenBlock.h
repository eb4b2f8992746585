#pragma once
// A dark cover over the stage with holes: only there do touches reach what lies below. The guide opens holes over what
// a player is to use, and hears which of its targets was used.
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "base/Value.h"
#include "engine/forms/HintMovie.h"

namespace guide {

class ScreenBlock : public forms::View {
 public:
  // Called when a target was used, with the status that was given for it, or -1.
  using Callback = std::function<void(int status)>;
  struct Options {
    bool maskOnly = false;  // the cover is shown even without a hole, and has no targets
    std::uint32_t fillColor = 0;
    double fillAlpha = 0.5;
    double width = platform::kStageWidth, height = platform::kStageHeight;
    base::Rect open = {};  // a button in the dark that can be used all the same
  };
  explicit ScreenBlock(Callback targetCallBack = {}) : ScreenBlock(std::move(targetCallBack), Options()) {}
  ScreenBlock(Callback targetCallBack, Options options)
      : targetCallBack_(std::move(targetCallBack)), options_(options) {}
  void onCreate() override;
  void come();   // softly; what it covers is out of reach at once
  void leave();  // fades, and hears nothing any more

  bool maskOnly() const { return options_.maskOnly; }
  // For a cover with `maskOnly`: called for any touch that begins on it.
  void registerMouseTouch(std::function<void()> clickCallBack);
  void unregisterMouseTouch();

  // `x` and `y` are the middle of the hole.
  void addHole(double x, double y, double width, double height, bool isCircle = false) {
    add({{x - width / 2, y - height / 2, width, height}, isCircle, true});
  }
  void addHoleSimply(double x, double y, double width, double height, bool isCircle = false) {
    add({{x - width / 2, y - height / 2, width, height}, isCircle, false});
  }
  void clearHole();
  std::vector<base::Point> holes() const;  // the middles of all holes
  bool isOpen(base::Point place) const;    // it lies in a hole

  void addTarget(const std::string& name, int status = -1);
  void clearTarget() { targetList_.clear(); }
  const std::vector<std::string>& targetList() const { return targetList_; }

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

// Two covers side by side, each with holes and a callback of its own. Their holes count from each one's corner.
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
