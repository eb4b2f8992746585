/*
 * Lays out an icon and a text field side by side. `place` derives the text's position from the
 * icon's current size, so it runs again after each change of icon or text.
 */
#include "engine/forms/IconTip.h"

namespace forms {

IconTip::IconTip(base::Ref<media::BitmapData> icon, std::string tipsText, int type, Options options)
    : type_(type),
      options_(std::move(options)),
      tipsIcon_(base::make<media::Bitmap>(std::move(icon))),
      tipsField_(base::make<platform::TextField>(
          options_.textWidth, options_.textHeight, std::move(tipsText), options_.textFont, options_.textSize,
          options_.textColor, true)) {}

void IconTip::onCreate() {
  Container::onCreate();
  setTouchable(false);
  // The size applies only if both sides are given.
  if (resLoaded() && options_.iconWidth >= 0 && options_.iconHeight >= 0) {
    tipsIcon_->setWidth(options_.iconWidth);
    tipsIcon_->setHeight(options_.iconHeight);
  }
  tipsField_->setAlign(platform::Align::Left);
  if (options_.textFont.empty() && options_.isStroke)
    tipsField_->setGlow(platform::Glow{.color = 0x531E06, .blur = 2, .strength = 16});
  addChild(tipsIcon_);
  addChild(tipsField_);
  place();
}

void IconTip::place() {
  // For an icon of 20 x 20 and a field 16 high, the text is at (22, 2).
  tipsField_->setPosition(tipsIcon_->width() + 2, (tipsIcon_->height() - tipsField_->height()) / 2);
}

void IconTip::resetTips(base::Ref<media::BitmapData> icon, const std::string& tipsText) {
  // Must be read before `setTexture`, which changes the answer. Later icons keep the size of the
  // first.
  bool first = !resLoaded();
  tipsIcon_->setTexture(std::move(icon));
  if (first) tipsIcon_->fitToTexture();
  resetStr(tipsText);
}

void IconTip::resetStr(const std::string& tipsText) {
  tipsField_->setText(tipsText);
  place();
}

}  // namespace forms
