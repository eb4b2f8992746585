#pragma once
// Shows a ranking, with six players per page.
//
//   FormLeaderBoard::show(Ranking::kVersusTotal);
#include "engine/forms/Window.h"
#include "engine/resources/ScreenAtlas.h"
#include "game/challenge/RankList.h"

namespace challenge {

inline resources::ScreenAtlas FormLeaderBoardResourceManager{"gemui_vexel/formleaderboard/formLeaderBoard"};

class FormLeaderBoard : public forms::Window<FormLeaderBoard> {
 public:
  static auto& art() { return FormLeaderBoardResourceManager; }
  // `vsMode` is a `Ranking::Id`. `removed` is called when the form is removed, even if the player hasn't closed it.
  explicit FormLeaderBoard(int vsMode, std::function<void()> removed = {})
      : Window("formLeaderBoard", {.slide = 500, .seconds = 0.6, .onClosed = std::move(removed)}), vsMode_(vsMode) {}

 private:
  void build() override;
  void addTabs();
  void showTabs();

  const int vsMode_;
  base::Ref<RankList> list_;
  // The tabs in two versions: one for the list of all players, one for the list of friends.
  std::array<base::Ref<platform::Container>, 2> tabs_;
  base::Ref<platform::DisplayObject> reset_;
  base::Ref<media::Bitmap> network_;  // the icon of the network whose friends are listed
};

}  // namespace challenge
