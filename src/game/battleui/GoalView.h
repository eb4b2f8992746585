#pragma once
// Shows what the player has to do in a battle: a line with the goal, a line with a restriction, and up to two kinds of
// things to collect, with their counts. It is used in the battle, on the banner before it, and where the level is
// described.
#include "engine/forms/View.h"
#include "engine/resources/Drawing.h"
#include "rules/tables/DataLanxScene.h"

namespace battleui {

// The icon with this number. It comes from the battle's texture atlas, so that it is drawn in one batch with its
// surroundings.
base::Ref<media::BitmapData> goalIcon(int number);
base::Ref<media::BitmapData> starBottle(int star);  // `star` is 1, 2 or 3
inline constexpr base::Point kStarOffset{25, 15};   // from the middle of a gem to the middle of its star's bottle

class GoalView : public forms::View {
 public:
  enum class Counts { Progress, Full, Required };  // "0/30", "30/30" or "30"
  struct Options {
    int stage = 0, level = 0;
    bool bullets = true;                                   // each line begins with a bullet point
    const char *goal = "goal", *restriction = "goalRule";  // names of the fields for the two lines
    Counts counts = Counts::Progress;
    bool isVersus = false;
  };
  // The drawing must also contain places named "goalIcon0", "goalCount0", "goalIcon1" and so on.
  GoalView(const tables::XmlLanxSceneData& scene, const resources::Drawing& drawing, Options options)
      : scene_(scene), drawing_(drawing), options_(options) {}
  void onCreate() override;
  // For each kind of thing to collect, how many the player has and how many are needed.
  void setBoxCounts(const std::vector<std::pair<int, int>>& counts);

  // The text of the line with the restriction, or "".
  static std::string restriction(const tables::XmlLanxSceneData& scene);
  static int goalCount(const tables::XmlLanxSceneData& scene);  // how many kinds of things there are to collect

 private:
  std::string formatLine(std::string text) const;
  const tables::XmlLanxSceneData& scene_;
  resources::Drawing drawing_;
  Options options_;
  std::vector<base::Ref<platform::TextField>> counts_;
};

// Adds the number of a campaign level, with its name below. They go into the drawing's fields "title" and "name".
void addLevelName(platform::Container& into, const resources::Drawing& drawing, int stage, int level);

}  // namespace battleui
