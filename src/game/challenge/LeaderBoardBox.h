#pragma once
// The row of one player in a ranking. Each page of the ranking creates new rows.
#include "engine/forms/View.h"
#include "engine/resources/Drawing.h"
#include "rules/challenge/Ranking.h"

namespace challenge {

class RankRow : public forms::View {
 public:
  // The drawing has several rows, but each part only in some of them. `moveToFirstRow` moves a part to the first row.
  RankRow(
      const resources::Drawing& drawing, const char* back, double rowDistance, int rankLevel,
      const OnlineScoreObject& info)
      : info_(info),
        drawing_(drawing),
        top_(drawing.at(back).box.y),
        rowDistance_(rowDistance),
        rankLevel_(rankLevel) {}
  void onCreate() override;

 protected:
  base::Ref<media::Bitmap> picture(const char* part);
  base::Ref<platform::TextField> field(const char* part, const std::string& text);
  void addRank(const std::array<const char*, 4>& cups, const std::array<double, 4>& sizes);
  void addHead(const char* frame);
  void addName();
  void moveToFirstRow(platform::DisplayObject& part) const;

  const OnlineScoreObject info_;
  const resources::Drawing drawing_;

 private:
  const double top_, rowDistance_;
  const int rankLevel_;  // the player's rank, counted from 0
};

class LeaderBoardBox : public RankRow {
 public:
  static constexpr const char* kBack = "IconBox";
  static constexpr double kRowDistance = 53;
  LeaderBoardBox(const resources::Drawing& drawing, int vsMode, int rankLevel, const OnlineScoreObject& info)
      : RankRow(drawing, kBack, kRowDistance, rankLevel, info), vsMode_(vsMode) {}
  void onCreate() override;

 private:
  const int vsMode_;
};

}  // namespace challenge
