#pragma once
#include "base/Value.h"
#include "pack/figures/Figure.h"

namespace pack {

// Figures that move together as one skeleton: its data, and the pictures that it is put together from.
class Skeleton {
 public:
  struct Picture {
    std::string name, drawing;
    base::Rect frame;  // in the drawing
  };

  void add(const Figure& figure);
  base::Value data() const;
  const std::vector<Picture>& pictures() const { return pictures_; }

 private:
  void addPictures(const Figure& figure, const std::vector<std::size_t>& places);
  void addAnimation(const Figure& figure, const std::string& action, const std::vector<std::size_t>& places);

  base::Rect box_;
  base::Value parts_ = base::Value::list(), draws_ = base::Value::list(), animations_ = base::Value::record();
  std::vector<Picture> pictures_;
};

}  // namespace pack
