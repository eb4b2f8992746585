#pragma once
// A board with a slot for each of ten levels, from the bottom up. The upper seven slots have a lamp on each side. The
// slots and lamps of the levels that the player has reached are lit.
#include "engine/forms/View.h"
#include "engine/resources/Drawing.h"

namespace research {

class CellLevelUpBoard : public forms::View {
 public:
  explicit CellLevelUpBoard(const resources::Drawing& drawing) : drawing_(drawing) {}
  void onCreate() override;
  void setCurrentLevelView(int level);  // -1 when the player has no level yet
  void doLevelUpHandle(int level, std::function<void()> done);

 private:
  static constexpr int kLevels = 10, kFirstLamp = 3;
  base::Ref<media::Bitmap> addLamp(int level, bool left);
  base::Ref<media::BitmapData> picture(const std::string& name) const { return drawing_.atlas().picture(name); }

  resources::Drawing drawing_;
  std::vector<base::Ref<media::Bitmap>> levelBoards_, leftLights_, rightLights_;
  base::Ref<media::Bitmap> number_;
};

}  // namespace research
