#pragma once
// What surrounds the stage on a screen of another shape: wallpaper behind a wooden edge. It stands still, and is laid
// anew when the window changes.
#include "engine/forms/View.h"
#include "platform/display/Image.h"

namespace shell {

class Border : public forms::View {
 public:
  void onCreate() override;

 private:
  void follow();
  void lay(const base::Rect& seen);  // `seen` is the window, in units of the stage
  void addTiles(const base::Rect& seen);
  void addEdges(const base::Rect& seen);

  base::Rect seen_;
  base::Ref<platform::Batch> tiles_, edges_;
};

}  // namespace shell
