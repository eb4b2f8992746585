#pragma once
// Shows a ranking: the rows of a page, and buttons to turn pages. For each social network, there can be a button that
// lists the friends there. Dragging the rows also turns the page. The drawing needs two fields: "page" for the page
// number, and "empty" for a message, such as why the list is empty.
#include "engine/forms/DragStrip.h"
#include "game/challenge/LeaderBoardBox.h"

namespace challenge {

class RankList : public forms::View {
 public:
  struct Layout {
    int rows;
    const char* back;    // the background of the first row
    double rowDistance;  // from the top of one row to the top of the next
    // The buttons to the first, previous, next and last page; null where there is none.
    std::array<const char*, 4> pageButtons;
    std::function<base::Ref<RankRow>(int rankLevel, const OnlineScoreObject& info)> row;
  };
  RankList(const resources::Drawing& drawing, int board, Layout layout);
  void onCreate() override;
  void begin();  // lists friends if the player is logged in to a social network, otherwise all players

  Ranking ranking;
  std::function<void()> changed = [] {};

  bool needsLogin() const;  // the player has no account, or isn't logged in to the chosen network
  static bool hasNetworks();
  // The first network to which the player is logged in, otherwise the first of all.
  static profile::Network firstNetwork();
  void addNetworks(platform::Container& into, const resources::Drawing& drawing);  // adds a column of buttons
  // Lists the friends on this network; `SNS_LOCAL`: on `firstNetwork()`.
  void showFriends(profile::Network network);

 private:
  void onDisposed() override { ranking.clear(); }
  void refreshPageView();
  void showRows();
  void showPageButtons();
  void showWheel();
  std::string description() const;
  double turnByDragging();

  const resources::Drawing drawing_;
  const Layout layout_;
  base::Ref<forms::DragStrip> strip_;
  base::Ref<platform::TextField> page_, description_;
  std::array<base::Ref<media::Bitmap>, 4> pageButtons_;
  std::map<profile::Network, base::Ref<media::Bitmap>> networks_;
  base::Ref<forms::View> wheel_;
};

}  // namespace challenge
