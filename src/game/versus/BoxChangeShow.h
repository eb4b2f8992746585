#pragma once
// What the player wears in versus play, out of all that he owns: a character, a scene, a base. What he taps is shown
// on him at once; he wears it once he confirms.
#include <array>
#include <optional>

#include "engine/forms/Form.h"
#include "game/common/BoxCellShowForSale.h"
#include "rules/tables/ItemPropertyManager.h"

namespace versus {

class BoxCellShowForPlayer : public common::BoxCellShowForSale {
 public:
  explicit BoxCellShowForPlayer(const resources::Drawing& drawing) : drawing_(drawing) {}
  void setItemPack(std::optional<tables::ItemPack> pack);
  const std::optional<tables::ItemPack>& itemPack() const { return pack_; }

 private:
  void initView() override;
  void setBoxCellShowLocation() override;

  const resources::Drawing drawing_;
  std::optional<tables::ItemPack> pack_;
  base::Ref<platform::TextField> txtCount_;
};

class BoxChangeShow : public forms::Form {
 public:
  // `tried` hears how the player would look, and in the end how he does look.
  BoxChangeShow(int tab, std::function<void(const common::BoxCellShow::Shows&)> tried);
  static common::BoxCellShow::Shows worn();

 private:
  static constexpr int kTabs = 3;
  void build() override;
  void back() override { leave(false); }
  void ended() override;
  void addTabs();
  void addPages();
  void addButtons();
  void openTab(int tab);
  void showList();
  void showPage(int page);
  void showNames();
  void tryOn(const BoxCellShowForPlayer& box);
  void leave(bool confirmed);

  const resources::Drawing drawing_, words_;
  int tab_, page_ = 0;
  std::function<void(const common::BoxCellShow::Shows&)> tried_;
  std::array<std::optional<int>, kTabs> chosen_;
  std::vector<tables::ItemPack> owned_;
  std::array<base::Ref<media::Bitmap>, kTabs> tabs_;
  std::array<base::Ref<BoxCellShowForPlayer>, 3> boxes_;
  base::Ref<platform::DisplayObject> next_, previous_;
  base::Ref<platform::TextField> before_, after_, pages_;
};

}  // namespace versus
