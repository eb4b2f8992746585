#pragma once
// The ranking of the challenge, for this week or the last one, and the button that leads to a run.
#include "game/challenge/RankList.h"

namespace challenge {

class VSRankBox : public RankRow {
 public:
  static constexpr const char* kBack = "ImageBoxBack";
  static constexpr double kRowDistance = 69;
  VSRankBox(const resources::Drawing& drawing, bool lastWeek, int rankLevel, const OnlineScoreObject& info)
      : RankRow(drawing, kBack, kRowDistance, rankLevel, info), lastWeek_(lastWeek) {}
  void onCreate() override;

 private:
  const bool lastWeek_;
};

class PageVSRank : public forms::View {
 public:
  explicit PageVSRank(std::function<void()> start);
  void onCreate() override;

 private:
  void addList();
  void addWeeks();
  void showWeek(bool last);
  void updateButtons();

  const resources::Drawing drawing_;
  const std::function<void()> start_;
  base::Ref<RankList> list_;
  base::Ref<media::Bitmap> all_, thisWeek_, lastWeek_;
  base::Ref<platform::Container> countdown_;  // to the end of the week
};

}  // namespace challenge
