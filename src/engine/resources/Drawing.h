#pragma once
// Creates the images and text fields of a screen, and puts each one where the screen's drawing shows it. These
// positions refer to the stage: the position of the container to which an object is added doesn't matter.
#include <initializer_list>

#include "engine/media/Bitmap.h"
#include "engine/resources/Figure.h"
#include "engine/resources/Places.h"
#include "engine/resources/ScreenAtlas.h"

namespace resources {

// A container that can be away from its final position, such as a form that is sliding in; `distanceFromRest` returns
// how far it is away. `Drawing` positions the objects in it as if it were there already.
class SlidingContainer {
 public:
  virtual base::Point distanceFromRest() const = 0;

 protected:
  ~SlidingContainer() = default;
};

class Drawing {
 public:
  Drawing(const ScreenAtlas& atlas, const std::string& name) : atlas_(atlas), places_(Places::of(name)) {}
  std::string state;  // the state of the screen for which positions are looked up
  // Returns the same drawing in another state.
  Drawing in(const std::string& other) const {
    Drawing drawing = *this;
    drawing.state = other;
    return drawing;
  }
  // Returns the drawing for one group. Names then refer to the parts of this group, even if other groups have parts
  // with the same names.
  Drawing of(const std::string& group) const {
    Drawing drawing = *this;
    drawing.groupPrefix_ = group + "/";
    return drawing;
  }

  // If the image is stretched in the drawing, it is stretched here, too.
  base::Ref<media::Bitmap> picture(platform::Container& into, const std::string& name) const;
  base::Ref<platform::TextField> field(
      platform::Container& into, const std::string& name, const std::string& text = "") const;
  // Creates several images in a container of their own, such as a button with its label.
  base::Ref<media::Sprite> group(platform::Container& into, std::initializer_list<const char*> pictures) const;

  // Creates a figure that is as wide as its box in the drawing. If the drawing has only a point for it, the figure
  // is placed on this point and takes its scale.
  base::Ref<Figure> figure(
      platform::Container& into, const std::string& name, std::uint32_t key,
      const std::string& animation = "animation") const;

  void put(platform::Container& into, const base::Ref<platform::DisplayObject>& object, const std::string& name) const;

  const Place& at(const std::string& name) const { return places_.at(fullName(name), state); }
  base::Point point(const std::string& name) const { return {at(name).box.x, at(name).box.y}; }
  const ScreenAtlas& atlas() const { return atlas_; }

 private:
  std::string fullName(const std::string& name) const;
  base::Ref<media::BitmapData> pictureOf(const std::string& name) const;
  const ScreenAtlas& atlas_;
  const Places& places_;
  std::string groupPrefix_;  // put before each name, such as "card1/"
};

}  // namespace resources
