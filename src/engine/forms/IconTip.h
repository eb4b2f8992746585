#pragma once
// An icon with a line of text to its right. It doesn't react to touches.
#include <string>

#include "engine/media/Bitmap.h"
#include "platform/display/TextField.h"

namespace forms {

class IconTip : public platform::Container {
 public:
  struct Options {
    double textWidth, textHeight;
    double iconWidth = -1, iconHeight = -1;  // -1: size of the image
    double textSize = 14;
    std::string textFont = {};  // if empty: the default font
    std::uint32_t textColor = 0xFFFFFF;
    bool isStroke = true;  // adds a dark outline, but only to the default font
  };
  IconTip(base::Ref<media::BitmapData> icon, std::string tipsText, int type, Options options);
  void onCreate() override;

  void resetTips(base::Ref<media::BitmapData> icon, const std::string& tipsText);  // currently unused
  void resetStr(const std::string& tipsText);
  bool resLoaded() const { return bool(tipsIcon_->bitmapData()); }

  int type_, count_ = 0;  // not used here; the owner can store values in them

 private:
  void place();
  Options options_;
  base::Ref<media::Bitmap> tipsIcon_;
  base::Ref<platform::TextField> tipsField_;
};

}  // namespace forms
