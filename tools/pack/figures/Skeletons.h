#pragma once
// For large figures: instead of an image for every frame, the package has their parts, which the game moves itself.
#include "base/Value.h"
#include "pack/figures/Figure.h"
#include "pack/figures/Pictures.h"

namespace pack {

// One or more figures that are animated as one skeleton. Contains the skeleton's data, and the pictures of its parts.
class Skeleton {
 public:
  void add(const Figure& figure);
  base::Value data() const;
  const std::vector<Picture>& pictures() const { return pictures_; }

 private:
  void addPictures(const Figure& figure, const std::vector<std::size_t>& partIndexes);
  void addAnimation(const Figure& figure, const std::string& action, const std::vector<std::size_t>& partIndexes);

  base::Rect box_;
  base::Value parts_ = base::Value::list(), pictureEntries_ = base::Value::list(), animations_ = base::Value::record();
  std::vector<Picture> pictures_;
};

}  // namespace pack
