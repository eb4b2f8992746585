#pragma once
// The lobby of versus play. It shows hearts, the player and the opponent, and below them the player's scores. The
// "Fight!" button starts the search for an opponent. Once there is one, the lobby takes a heart, lets both players
// greet each other, and starts the battle.
#include "engine/core/FuncOrderManager.h"
#include "engine/forms/DragStrip.h"
#include "engine/forms/LoadingAction.h"
#include "game/common/MenuPage.h"
#include "game/versus/BoxPVPPlayer.h"
#include "game/versus/PVPRoomConnectionManager.h"
#include "game/versus/ScorePage.h"

namespace versus {

class BoxChangeShow;

class FormPVP : public common::MenuPage {
 public:
  static constexpr int PVP_SCENE_STAGE_INDEX = 80, PVP_SCENE_LEVEL_INDEX = 0;

  explicit FormPVP(int initStatus = -1);  // above 0: opened after a battle, to show its result
  void onCreate() override;
  bool back() override;
  void interrupted() override;
  void leaving() override;

 private:
  void build();
  void addPlayers();
  void addPages();
  void addArrow(const char* group, int page);
  void addMatchButton();
  void addCover();
  void updatePages();
  void askRanks();
  void handleReturn();
  void showLevelUp();

  void onBtnMatch();
  void startMatching();
  void stopMatching();
  void showMatching(bool matching);
  void showSearchText(int dots);
  void countSecond();
  void fightRobot();
  void handleRoomInfo(const base::Value& roomInfo);
  void enterBattlePrepare(const base::Value& roomInfo);
  void handleOpponent(const base::Value& roomInfo, Matching::OpponentKind kind);
  void startBattlePrepareAction();
  void playIconEnergyFlyEffect(Done done);
  void greet();
  void enterBattleScenePVP();

  void openBoxChangeShow(int tab);
  void onDisposed() override;

  const bool isAfterBattle_;
  const base::Ref<PVPRoomConnectionManager> rooms_;
  const resources::Drawing drawing_;
  forms::LoadingAction loading_;
  core::FuncOrderManager::Hold popupHold_;  // keeps popups closed after a battle, during a search and before a battle
  base::Ref<platform::Container> content_;  // everything except the background, the cover and the "Fight!" button
  base::Ref<BoxVSEffect> emblem_;
  base::Ref<BoxPVPPlayer> player_, opponent_;
  base::Ref<forms::DragStrip> strip_;
  base::Ref<ScorePage> pages_[2];
  base::Ref<platform::DisplayObject> arrows_[2], hand_;
  base::Ref<platform::Container> matchButton_, cover_;
  base::Ref<media::Bitmap> fightLabel_, stopLabel_;
  base::Ref<platform::TextField> searchText_;
  base::Weak<BoxChangeShow> chooser_;

  platform::RepeatingTimer secondTimer_{1000}, dotTimer_{500};
  int secondsPassed_ = 0;  // seconds since the search began
};

}  // namespace versus
