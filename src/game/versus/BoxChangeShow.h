#pragma once
// Lets the player choose costumes for versus play: a character, a scene and a base. A tapped costume is previewed in
// the lobby, and worn once the player confirms.
#include <array>
#include <optional>

#include "engine/forms/Form.h"
#include "game/common/BoxCellShowForSale.h"

namespace versus {

class BoxCellShowForPlayer : public common::BoxCellShowForSale {
 public:
  explicit BoxCellShowForPlayer(const resources::Drawing& drawing) : drawing_(drawing) {}
  void setItemPack(const tables::ItemPack* pack);  // null empties the box

 private:
  void initView() override;
  void setBoxCellShowLocation() override;

  const resources::Drawing drawing_;
  base::Ref<platform::TextField> txtCount_;
};

class BoxChangeShow : public forms::Form {
 public:
  // `preview` gets the costumes that the lobby should show on the player: after each tap, and when the chooser closes.
  BoxChangeShow(
      int tab, std::function<void(const common::BoxCellShow::Costume&)> preview, std::function<void()> closed = {});
  static common::BoxCellShow::Costume worn();
  void back() override { finish(false); }

 private:
  static constexpr int kTabs = 3;
  void build() override;
  void onDisposed() override;
  void addTabs();
  void addPages();
  void addButtons();
  void openTab(int tab);
  void showList();
  void showPage(int page);
  void showNames();
  void tryOn(const BoxCellShowForPlayer& box);
  void finish(bool confirmed);

  const resources::Drawing drawing_, textDrawing_;
  int tab_, page_ = 0;
  std::function<void(const common::BoxCellShow::Costume&)> preview_;
  std::array<std::optional<int>, kTabs> chosen_;
  std::vector<tables::ItemPack> owned_;
  std::array<base::Ref<media::Bitmap>, kTabs> tabs_;
  std::array<base::Ref<BoxCellShowForPlayer>, 3> boxes_;
  base::Ref<platform::DisplayObject> next_, previous_;
  base::Ref<platform::TextField> wornName_, chosenName_, pages_;
};

}  // namespace versus
