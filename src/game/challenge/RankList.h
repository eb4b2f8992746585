#pragma once
// A ranking on a screen: its rows, the ways to other pages and, where networks are set up, to the friends there. The
// rows can be dragged, too. The drawing has a field "page" for the number, and "empty" for why there is nobody.
#include "engine/forms/DragStrip.h"
#include "game/challenge/LeaderBoardBox.h"

namespace challenge {

class RankList : public forms::View {
 public:
  struct Look {
    int rows;
    const char* back;  // the background of the first row
    double gap;
    // The buttons to the first, previous, next and last page; null where there is none.
    std::array<const char*, 4> turns;
    std::function<base::Ref<RankRow>(int rankLevel, const OnlineScoreObject& info)> row;
  };
  RankList(const resources::Drawing& drawing, int board, Look look);
  void onCreate() override;
  void begin();  // begins with the friends on the account's own network, if there are any

  Ranking ranking;
  std::function<void()> changed = [] {};

  static bool hasNetworks();
  static int firstNetwork();  // the first network on which the player is signed in, otherwise the first of all
  void addNetworks(platform::Container& into, const resources::Drawing& drawing);  // a button for each, in a column
  // -1 takes the first network on which the player is signed in.
  void showFriends(int network);

 private:
  void ended() override { ranking.clear(); }
  void refreshPageView();
  void showRows();
  void showTurns();
  void showWheel();
  std::string description() const;
  double dragged();

  const resources::Drawing drawing_;
  const Look look_;
  base::Ref<forms::DragStrip> strip_;
  base::Ref<platform::TextField> page_, description_;
  std::array<base::Ref<media::Bitmap>, 4> turns_;
  std::map<int, base::Ref<media::Bitmap>> networks_;
  base::Ref<forms::View> wheel_;
};

}  // namespace challenge
