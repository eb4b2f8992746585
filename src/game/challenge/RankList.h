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
    const char* back;  // of the first row
    double gap;
    std::array<const char*, 4> turns;  // to the first page, the one before, the next, the last; or none
    std::function<base::Ref<RankRow>(int rankLevel, const OnlineScoreObject& info)> row;
  };
  RankList(const resources::Drawing& drawing, int board, Look look);
  void onCreate() override;
  void begin();  // with the friends on the account's own network, if there are any

  Ranking ranking;
  std::function<void()> changed = [] {};

  static bool hasNetworks();
  static int firstNetwork();  // on which the player is signed in, else the first of all
  void addNetworks(platform::Container& into, const resources::Drawing& drawing);  // a button for each, in a column
  void showFriends(int network);                                                   // -1: on the first that is signed in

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
