#pragma once
// Fills the window around the stage if they differ in shape: with wallpaper, and a wooden frame along the stage. It is
// rebuilt when the window's size changes.
#include "engine/forms/View.h"
#include "platform/display/Image.h"

namespace shell {

class Border : public forms::View {
 public:
  void onCreate() override;

 private:
  void follow();
  void lay(const base::Rect& seen);  // takes the window's area, in coordinates of the stage
  void addTiles(const base::Rect& seen);
  void addEdges(const base::Rect& seen);

  base::Rect seen_;
  base::Ref<platform::Batch> tiles_, edges_;
};

}  // namespace shell
