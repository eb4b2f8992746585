#pragma once
// Shows all costumes that can be won, by kind, and six at a time.
#include <array>

#include "engine/resources/Drawing.h"
#include "game/common/BoxCellShowForSale.h"
#include "rules/tables/ItemPropertyManager.h"

namespace shop {

class PageCellShow : public forms::View {
 public:
  explicit PageCellShow(std::function<void()> close);
  void onCreate() override;

 private:
  void showType(std::size_t type);
  void showPage(int page);  // does nothing if the page doesn't exist

  const std::function<void()> close_;
  const resources::Drawing drawing_;
  std::vector<tables::ItemProperty> itemShowDatas_;
  int curPage_ = 0;
  std::vector<base::Ref<media::Bitmap>> tabs_;
  std::array<base::Ref<common::BoxCellShowForSale>, 6> showBoxes_;
  base::Ref<platform::TextField> pageText_;
};

}  // namespace shop
