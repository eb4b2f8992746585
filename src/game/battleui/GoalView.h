#pragma once
// What a battle asks for: one line, what limits it, and up to two things to collect with their counts. The battle, its
// banner and the information before it show the same.
#include "engine/forms/View.h"
#include "engine/resources/Drawing.h"
#include "rules/tables/DataLanxScene.h"

namespace battleui {

// What is counted in a battle, by its number, out of the battle's own atlas: there it costs no draw of its own.
base::Ref<media::BitmapData> goalIcon(int number);
base::Ref<media::BitmapData> starBottle(int star);  // `star` is 1, 2 or 3
// The bottle's middle, counted from the middle of its gem: beside a demon, and above the rounds of all other hazards.
inline constexpr base::Point kStarPosition{13, -12};

class GoalView : public forms::View {
 public:
  struct Options {
    int stage = 0, level = 0;
    bool bullets = true;                            // each line begins with a point, as in lists
    const char *goal = "goal", *rule = "goalRule";  // fields of the drawing
    bool progress = true;                           // counts are shown as "0/30", otherwise as "30"
    int seconds = 0;                                // the length of a battle between players; 0 takes the level's own
  };
  // The drawing also has the places "goalIcon0", "goalCount0" and so on, where it shows them.
  GoalView(const tables::XmlLanxSceneData& scene, const resources::Drawing& drawing, Options options)
      : scene_(scene), drawing_(drawing), options_(options) {}
  void onCreate() override;
  // For each thing to collect, how many the player has and how many are needed.
  void setBoxCounts(const std::vector<std::pair<int, int>>& counts);

  static std::string rule(const tables::XmlLanxSceneData& scene);  // the second line; "" for none
  static int boxes(const tables::XmlLanxSceneData& scene);         // how many things there are to collect

 private:
  std::string line(std::string text) const;
  const tables::XmlLanxSceneData& scene_;
  resources::Drawing drawing_;
  Options options_;
  std::vector<base::Ref<platform::TextField>> counts_;
};

// A campaign level's number and under it its name, in the drawing's fields "title" and "name".
void addLevelName(platform::Container& into, const resources::Drawing& drawing, int stage, int level);

}  // namespace battleui
