#pragma once
// A framed part of a costume, with its name.
#include <functional>
#include <optional>
#include <string>

#include "engine/media/TweenShadowVexel.h"
#include "game/common/BoxCellShow.h"
#include "platform/display/TextField.h"
#include "rules/tables/ItemPropertyManager.h"

namespace common {

// A costume that shows only this part. A character or a flower appears in front of the default scene.
BoxCellShow::Costume costumeOf(const tables::ItemProperty& item);

class BoxCellShowForSale : public forms::View {
 public:
  enum Type { Catalog, Won };
  explicit BoxCellShowForSale(Type type = Catalog, std::optional<tables::ItemProperty> show = std::nullopt)
      : type_(type), itemShowData_(std::move(show)) {}
  void onCreate() override;

  const std::optional<tables::ItemProperty>& itemShowData() const { return itemShowData_; }
  void setItemShowData(std::optional<tables::ItemProperty> show);  // does nothing if this part is already shown
  void setShowName(const std::string& name);
  BoxCellShow::Costume costume() const { return boxCellShow_ ? boxCellShow_->costume() : BoxCellShow::Costume(); }
  void setCostume(const BoxCellShow::Costume& costume);

  void registerSpecialClickEvent(std::function<void()> tapped);
  void startShowShadow();  // the frame glows until `stopShowShadow`
  void stopShowShadow();
  void tweenToDisappear(std::function<void()> done = {});

 protected:
  void onDisposed() override { removeBoxCellShow(); }
  virtual void initView();
  virtual void initTxtName();
  virtual void initEvent() {}
  virtual void initBoxCellShow();
  virtual void setBoxCellShowLocation();
  void removeBoxCellShow();

  Type type_;
  std::optional<tables::ItemProperty> itemShowData_;
  base::Ref<BoxCellShow> boxCellShow_;
  base::Ref<media::Bitmap> showBorder_;
  base::Ref<platform::TextField> txtName_;

 private:
  base::Ref<media::TweenShadowVexel> borderShadow_;
};

}  // namespace common
