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
  void checkWindow();
  void rebuild(const base::Rect& window);  // takes the window's area, in coordinates of the stage
  void addTiles(const base::Rect& window);
  void addEdges(const base::Rect& window);

  base::Rect window_;
  base::Ref<platform::Batch> tiles_, edges_;
};

}  // namespace shell
