#pragma once
// Builds a screen from its drawing: pictures of its atlas, groups and fields, each at its place on the stage, whatever
// container it goes into.
#include <initializer_list>

#include "engine/media/Bitmap.h"
#include "engine/resources/Figure.h"
#include "engine/resources/Places.h"
#include "engine/resources/ScreenAtlas.h"

namespace resources {

// What comes in from outside the stage: drawings place its parts as if it had arrived.
class Sliding {
 public:
  virtual base::Point offRest() const = 0;

 protected:
  ~Sliding() = default;
};

class Drawing {
 public:
  Drawing(const ScreenAtlas& atlas, const std::string& name) : atlas_(atlas), places_(Places::of(name)) {}
  std::string state;                            // in which places are looked up
  Drawing in(const std::string& other) const {  // the same drawing in another state
    Drawing drawing = *this;
    drawing.state = other;
    return drawing;
  }
  Drawing of(const std::string& group) const {  // of several boxes alike, the parts of this one
    Drawing drawing = *this;
    drawing.place_ = group + "/";
    return drawing;
  }

  // A board that the drawing stretches is stretched here, too.
  base::Ref<media::Bitmap> picture(platform::Container& into, const std::string& name) const;
  base::Ref<platform::TextField> field(
      platform::Container& into, const std::string& name, const std::string& text = "") const;
  // Pictures that make up one thing, a button with its word: a container at the corner of what they cover.
  base::Ref<media::Sprite> group(platform::Container& into, std::initializer_list<const char*> pictures) const;

  // As wide as its place. A place that is a point is where it stands, and has its scale.
  base::Ref<Figure> figure(
      platform::Container& into, const std::string& name, std::uint32_t key,
      const std::string& animation = "animation") const;

  void put(platform::Container& into, const base::Ref<platform::DisplayObject>& object, const std::string& name) const;

  const Place& at(const std::string& name) const { return places_.at(full(name), state); }
  base::Point point(const std::string& name) const { return {at(name).box.x, at(name).box.y}; }
  const ScreenAtlas& atlas() const { return atlas_; }

 private:
  std::string full(const std::string& name) const;
  base::Ref<media::BitmapData> pictureOf(const std::string& name) const;
  const ScreenAtlas& atlas_;
  const Places& places_;
  std::string place_;  // "card1/" before the names
};

}  // namespace resources
