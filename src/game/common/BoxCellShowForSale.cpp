/*
 * Draws one item of a costume inside a frame, with its name on a plate. The item passes through
 * `costumeOf` to the `BoxCellShow`, both at creation and when `setItemShowData` brings another
 * one. An item of a different type, or none, removes the `BoxCellShow` and leaves the frame. The
 * steps that build the view are virtual, so subclasses can change the layout.
 */
#include "game/common/BoxCellShowForSale.h"

#include "engine/media/FontManager.h"
#include "engine/resources/ScreenAtlases.h"
#include "rules/profile/Codes.h"

namespace common {

using profile::ItemConst;

static constexpr int kDefaultScene = 10003;  // behind a character or a flower

BoxCellShow::Costume costumeOf(const tables::ItemProperty& item) {
  switch (item.subType) {
    case ItemConst::ITEM_SUBTYPE_CELL_SHOW_SCENE:
      return {.scene = item.icon};
    case ItemConst::ITEM_SUBTYPE_CELL_SHOW_CHARACTER:
      return {.scene = kDefaultScene, .character = item.icon};
    // Every other subtype is taken for a flower, so callers must pass only parts of a costume.
    default:
      return {.scene = kDefaultScene, .flower = item.icon};
  }
}

void BoxCellShowForSale::onCreate() {
  Container::onCreate();
  initView();
  initEvent();
}

void BoxCellShowForSale::initView() {
  initBoxCellShow();
  showBorder_ = base::make<media::Bitmap>(resources::HudMenuMainResourceManager.picture("iconBorder"));
  showBorder_->setPosition(-128, -161);
  addChild(showBorder_);
  initTxtName();
}

void BoxCellShowForSale::initTxtName() {
  base::Ref<platform::DisplayObject> plate;
  if (type_ == Catalog) {
    plate = base::make<media::Bitmap>(resources::FormShowPurchaseResourceManager.picture("bgName"));
    plate->setPosition(-102, 8);
  } else {
    plate = base::make<platform::Quad>(232, 35, 0, 0.5);
    plate->setPosition(-115, -39);
  }
  addChild(plate);
  txtName_ = base::make<platform::TextField>(
      plate->width(), plate->height(), itemShowData_ ? itemShowData_->name : "",
      media::FontManager::BITMAP_FONT_BASIC_TXT, type_ == Catalog ? 36 : 30, 0xFFFFFF);
  // The text covers exactly the plate, so each layout needs to define only the plate's position
  // and size.
  txtName_->setPosition(plate->x(), plate->y());
  txtName_->setShrink(true);
  txtName_->setTouchable(false);
  addChild(txtName_);
}

void BoxCellShowForSale::initBoxCellShow() {
  if (!itemShowData_ || itemShowData_->type != ItemConst::ITEM_TYPE_CELL_SHOW) return removeBoxCellShow();
  if (!boxCellShow_) boxCellShow_ = base::make<BoxCellShow>();
  boxCellShow_->setCostume(costumeOf(*itemShowData_));
  setBoxCellShowLocation();
  // Index 0 keeps it behind the frame and the name, even when it is created after them.
  addChildAt(boxCellShow_, 0);
}

// Called once `boxCellShow_` exists, so overrides can use it. The frame at (-128, -161) begins 10
// pixels further left and 6 higher.
void BoxCellShowForSale::setBoxCellShowLocation() { boxCellShow_->setPosition(-118, -155); }

void BoxCellShowForSale::removeBoxCellShow() {
  stopShowShadow();
  if (boxCellShow_) boxCellShow_->removeFromParent(true);
  boxCellShow_ = nullptr;
}

void BoxCellShowForSale::setItemShowData(std::optional<tables::ItemProperty> show) {
  // The early return for an equal ID also keeps a name that was given through `setShowName`.
  if (disposed() || (show && itemShowData_ && show->ID == itemShowData_->ID)) return;
  itemShowData_ = std::move(show);
  initBoxCellShow();
  setShowName(itemShowData_ ? itemShowData_->name : "");
}

void BoxCellShowForSale::setShowName(const std::string& name) {
  if (txtName_) txtName_->setText(name);
}

void BoxCellShowForSale::setCostume(const BoxCellShow::Costume& costume) {
  if (boxCellShow_) boxCellShow_->setCostume(costume);
}

void BoxCellShowForSale::registerSpecialClickEvent(std::function<void()> tapped) {
  bind(this, std::move(tapped), input::Press::Fade);
}

void BoxCellShowForSale::startShowShadow() {
  if (!showBorder_) return;
  borderShadow_ = base::make<media::TweenShadowVexel>(showBorder_.get(), 50, 800, 2.5);
  borderShadow_->start();
}

void BoxCellShowForSale::stopShowShadow() { borderShadow_ = nullptr; }

void BoxCellShowForSale::tweenToDisappear(std::function<void()> done) {
  platform::Tween::to(
      this, 0.5, {{platform::prop::alpha, 0}}, platform::ease::quadOut,
      {.life = scope_, .completed = [this, done = std::move(done)] {
         // Keeps the object alive until `dispose`, since `done` may drop the last other reference
         // to it.
         base::Ref<BoxCellShowForSale> self(this);
         if (done) done();
         dispose();
       }});
}

}  // namespace common
