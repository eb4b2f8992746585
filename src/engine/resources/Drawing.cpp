#include "engine/resources/Drawing.h"

#include <algorithm>

#include "base/Log.h"

namespace resources {

// Returns the position of the container's corner on the stage, as if it and all containers around it were at their
// final positions.
static base::Point cornerOf(const platform::Container& container) {
  base::Point corner = container.toStage({0, 0});
  for (const platform::Container* at = &container; at; at = at->parent())
    if (auto* sliding = dynamic_cast<const SlidingContainer*>(at)) corner = corner - sliding->distanceFromRest();
  return corner;
}

std::string Drawing::fullName(const std::string& name) const {
  std::string inner = groupPrefix_ + name;
  return places_.has(inner, state) ? inner : name;
}

base::Ref<media::BitmapData> Drawing::pictureOf(const std::string& name) const {
  std::string nameInAtlas = name.substr(name.rfind('/') + 1);  // names in the atlas don't include the group
  auto picture = atlas_.picture(nameInAtlas);
  // Tests fail if the log contains this message: see `FAIL_REGULAR_EXPRESSION` in `CMakeLists.txt`.
  if (!picture) base::log("the atlas has no picture {}", nameInAtlas);
  return picture;
}

void Drawing::put(
    platform::Container& into, const base::Ref<platform::DisplayObject>& object, const std::string& name) const {
  object->name = name.substr(name.rfind('/') + 1);
  into.addChild(object);
  places_.put(*object, fullName(name), state);
  base::Point origin = cornerOf(into);
  object->setPosition(object->x() - origin.x, object->y() - origin.y);
}

base::Ref<media::Bitmap> Drawing::picture(platform::Container& into, const std::string& name) const {
  auto bitmap = base::make<media::Bitmap>(pictureOf(name));
  const Place& place = at(name);
  if (!place.slice.empty()) bitmap->stretch(place.slice, place.box.width, place.box.height);
  put(into, bitmap, name);
  return bitmap;
}

base::Ref<platform::TextField> Drawing::field(
    platform::Container& into, const std::string& name, const std::string& text) const {
  auto field = places_.field(fullName(name), state, text);
  put(into, field, name);
  return field;
}

base::Ref<Figure> Drawing::figure(
    platform::Container& into, const std::string& name, std::uint32_t key, const std::string& animation) const {
  auto figure = base::make<Figure>(key, animation);
  double width = at(name).box.width;
  if (width > 1) figure->fit(width);
  put(into, figure, name);
  return figure;
}

base::Ref<media::Sprite> Drawing::group(platform::Container& into, std::initializer_list<const char*> pictures) const {
  auto group = base::make<media::Sprite>();
  group->name = *pictures.begin();
  into.addChild(group);
  base::Point corner{1e9, 1e9}, origin = cornerOf(into);
  for (const char* name : pictures) corner = {std::min(corner.x, at(name).box.x), std::min(corner.y, at(name).box.y)};
  group->setPosition(corner.x - origin.x, corner.y - origin.y);
  for (const char* name : pictures) picture(*group, name);
  return group;
}

}  // namespace resources
