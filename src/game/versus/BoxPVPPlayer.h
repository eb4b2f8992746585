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
  void playIconPVPLevelShadowEffect(Done over);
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
    std::function<void(Tab tab)> dress;
    std::function<void()> ranks;
  };
  BoxPVPPlayer(const resources::Drawing& drawing, Side side, Buttons buttons);
  void onCreate() override;

  bool isPlayerPrepared() const { return prepared_; }
  bool isSomebodyThere() const { return !userID_.empty(); }
  void setPlayer(const Contestant& player, bool slidesIn = false);  // does nothing if this player is already shown
  void clearPlayerData();
  void setRank(int rank);  // 0: unknown
  void setPVPLevel(int level) { level_->setPVPLevel(level); }
  void setShows(const common::BoxCellShow::Shows& shows) { show_->setShows(shows); }

  void startMatchingView();
  void stopMatchingView();
  void playBattlePrepareDialog(Done over);  // shows the greeting
  void hideDialog() { cloud_->setVisible(false); }

  // After a battle, `showResult` prepares the banner with the result, and `dropResult` lets it fall once the lobby is
  // visible.
  void showResult(Verdict verdict);
  void dropResult();
  void clearPVPBattleResultView();
  void playLevelUp(int level, Done over);

 private:
  void addButton(const char* frames, Tab tab);
  void addBoard();
  void addShow();
  void addCloud();
  void addBadge();

  const resources::Drawing drawing_;
  const Side side_;
  const Buttons buttons_;
  std::string userID_;  // the player who is shown
  bool prepared_ = false, seen_ = false;
  base::Ref<platform::DisplayObject> grid_, searching_;
  base::Ref<platform::Container> underLevel_, effects_, cloud_;
  base::Ref<platform::TextField> name_, rank_;
  base::Ref<common::BoxCellShow> show_;
  base::Ref<BoxPVPLevel> level_;
  base::Ref<media::Bitmap> badge_;
  base::Ref<forms::View> arrow_;
  base::Scope search_;
};

// The burning "VS" between the two players.
class BoxVSEffect : public forms::View {
 public:
  explicit BoxVSEffect(const resources::Drawing& drawing) : drawing_(drawing) {}
  void onCreate() override;
  void playEffectElectro(Done over);

 private:
  const resources::Drawing drawing_;
};

}  // namespace versus
