#pragma once
// Wallpaper and a wooden frame around the stage. They fill the rest of the window if it is wider or higher than the
// stage, and are rebuilt when the window's size changes.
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
