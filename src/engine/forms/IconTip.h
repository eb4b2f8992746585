#pragma once
// An icon with a line of text to its right. Takes no touches.
#include <string>

#include "engine/media/Bitmap.h"
#include "platform/display/TextField.h"

namespace forms {

class IconTip : public platform::Container {
 public:
  struct Options {
    double textWidth, textHeight;
    double iconWidth = -1, iconHeight = -1;  // the picture's own
    double textSize = 14;
    std::string textFont = {};  // none: the system's, with a dark outline
    std::uint32_t textColor = 0xFFFFFF;
    bool isStroke = true;
  };
  IconTip(base::Ref<media::BitmapData> icon, std::string tipsText, int type, Options options);
  void onCreate() override;

  void resetTips(base::Ref<media::BitmapData> icon, const std::string& tipsText);  // not called by the game today
  void resetStr(const std::string& tipsText);
  bool resLoaded() const { return tipsIcon_ && tipsIcon_->bitmapData(); }
  void clear() override;  // stays where it is, empty

  int type_, count_ = 0;  // both belong to the owner, who gives them their meaning

 private:
  void place();
  Options options_;
  base::Ref<media::Bitmap> tipsIcon_;
  base::Ref<platform::TextField> tipsField_;
};

}  // namespace forms
