#pragma once
// The Fun Book: a grid of all germs or patients, and the description of the selected one.
#include "engine/forms/DragStrip.h"
#include "engine/forms/LoadingAction.h"
#include "game/common/MenuPage.h"

namespace rewards {

class FormFunBookNew : public common::MenuPage {
 public:
  FormFunBookNew();
  void onCreate() override;

 private:
  enum Tab { Enemy, Friend };
  struct Entry {
    bool isOpen;  // whether the player has met this germ or patient
    int index, picture;
    std::string name, description;
    int power = 0;  // two points are shown as one star
    std::string feature = {};
  };
  using Box = base::Ref<media::Sprite>;

  static std::vector<Entry> entriesOf(Tab tab);
  void build();
  void onDisposed() override;
  void addDetail();
  void showTab(Tab tab);
  Box makeBox(const Entry& entry);
  void showProgress();
  void boxSelectHandle(int index);
  void showFigure(const Entry& entry);
  void refreshEnemyStars(int power);
  void refreshDescription(const std::string& text);

  const resources::Drawing drawing_;
  forms::LoadingAction loading_;
  Tab tab_ = Enemy;
  std::vector<Entry> entries_;
  std::vector<Box> boxes_;
  int selected_ = -1;
  base::Ref<media::Sprite> enemyTab_, friendTab_;
  base::Ref<forms::DragStrip> grid_, descriptionStrip_;
  base::Ref<platform::Container> figureHolder_, feature_, stars_, scrollBar_;
  base::Ref<platform::DisplayObject> bar_, flag_, thumb_;
  base::Ref<platform::TextField> name_, featureText_, unknownPower_, progressText_, description_;
};

}  // namespace rewards
