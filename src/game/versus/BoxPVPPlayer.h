#pragma once
// One side of the lobby, with a player's name, rank, level and costumes. The left side shows this device's player, the
// right side the opponent, once there is one.
#include "engine/media/TweenShadowVexel.h"
#include "engine/resources/Drawing.h"
#include "game/common/BoxCellShow.h"
#include "game/versus/Contestant.h"

namespace versus {

using Done = std::function<void()>;

// The badge with the player's level. It is hidden for level -1.
class BoxPVPLevel : public forms::View {
 public:
  explicit BoxPVPLevel(const resources::Drawing& drawing) : drawing_(drawing) {}
  void onCreate() override;
  void setPVPLevel(int level);
  void playIconPVPLevelShadowEffect(Done done);
  base::Point middle() const;

 private:
  const resources::Drawing drawing_;
  int level_ = -1;
  base::Ref<media::Bitmap> icon_;
  base::Ref<platform::TextField> text_;
  base::Ref<media::TweenShadowVexel> glow_;
};

class BoxPVPPlayer : public forms::View {
 public:
  enum Side { Left, Right };
  enum Tab { Character, Scene, Base };  // kinds of costumes
  struct Buttons {
    std::function<void(Tab tab)> openCostumes;
    std::function<void()> openRanking;
  };
  BoxPVPPlayer(const resources::Drawing& drawing, Side side, Buttons buttons);
  void onCreate() override;

  bool isPlayerPrepared() const { return isPrepared_; }
  void setPlayer(const Contestant& player, bool slidesIn = false);  // does nothing if this player is already shown
  void clearPlayerData();
  void setRank(int rank);  // 0: unknown
  void setPVPLevel(int level) { level_->setPVPLevel(level); }
  void setCostume(const common::BoxCellShow::Costume& costume) { show_->setCostume(costume); }

  void startMatchingView();
  void stopMatchingView();
  void playBattlePrepareDialog(Done done);  // shows the greeting
  void hideDialog() { speechBubble_->setVisible(false); }

  // After a battle, `showResult` prepares the banner with the result, and `dropResult` lets it fall once the lobby is
  // visible.
  void showResult(Verdict verdict);
  void dropResult();
  void clearPVPBattleResultView();
  void playLevelUp(int level, Done done);

 private:
  void addButton(const char* frames, Tab tab);
  void addPanel();
  void addShow();
  void addSpeechBubble();
  void addBanner();

  const resources::Drawing drawing_;
  const Side side_;
  const Buttons buttons_;
  std::string userID_;  // the player who is shown
  bool isPrepared_ = false;
  base::Ref<platform::DisplayObject> grid_, searching_;
  base::Ref<platform::Container> underLevel_, effects_, speechBubble_;
  base::Ref<platform::TextField> name_, rank_;
  base::Ref<common::BoxCellShow> show_;
  base::Ref<BoxPVPLevel> level_;
  base::Ref<media::Bitmap> banner_;
  base::Ref<forms::View> arrow_;
  base::Scope searchScope_;
};

// The burning "VS" between the two players.
class BoxVSEffect : public forms::View {
 public:
  explicit BoxVSEffect(const resources::Drawing& drawing) : drawing_(drawing) {}
  void onCreate() override;
  void playEffectElectro(Done done);

 private:
  const resources::Drawing drawing_;
};

}  // namespace versus
