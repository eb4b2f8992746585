// Test scene "masks": everything that can hide a part of an image, such as masks, clips, scrolling and erasing.
#include "drive/Setup.h"
#include "engine/media/BitmapDataAtlas.h"
#include "platform/display/Image.h"
#include "platform/display/Shape.h"
#include "platform/files/Files.h"

namespace {

using namespace platform;
using base::make, base::Rect, base::Ref;

drive::Setup masks("masks", [] {
  Stage& stage = *Stage::current();
  auto read = [](const char* file) { return Files::read(Files::Place::Installation, file).value_or(base::Bytes()); };
  const char* kBase = "assets/gemui_vexel/formlogin/FormLogin";
  auto xml = Xml::parse(base::asText(read((std::string(kBase) + ".xml").c_str())));
  media::BitmapDataAtlas atlas(Texture::fromBytes(read((std::string(kBase) + ".atf").c_str())), xml ? *xml : Xml());
  auto image = [&](const char* name) { return make<Image>(atlas.getBitmapdata(name)); };
  auto add = [&](const Ref<DisplayObject>& object, double x, double y, const char* name = "") {
    object->setPosition(x, y);
    object->name = name;
    stage.addChild(object);
    return object;
  };
  add(image("ImageBack"), 0, 0)->setBlend(Blend::None);

  for (int i = 0; i < 5; ++i) {  // five stages of an image that is uncovered from left to right
    auto wiped = image("BtnSetting");
    wiped->setClip(Rect{0, 0, wiped->width() * i / 4, wiped->height()});
    add(wiped, 20 + i * 100, 20);
  }
  double filled[] = {0, 0.5, 1.2};
  for (int i = 0; i < 3; ++i) {  // progress bars that are empty, half full and full
    auto bar = make<Quad>(200, 24, 0xFFCB2E), mask = make<Quad>(200, 24, 0);
    mask->setScaleX(filled[i]);
    bar->setMask(mask);
    add(make<Quad>(200, 24, 0, 0.4), 700, 20 + i * 34);
    add(bar, 700, 20 + i * 34);
  }

  auto list = make<Container>();
  for (int i = 0; i < 12; ++i) {
    auto row = make<Quad>(180, 36, i % 2 ? 0x35B9A8 : 0x147A6E);
    row->setY(i * 40);
    row->name = "row" + std::to_string(i);
    list->addChild(row);
  }
  list->setScroll(Rect{0, 90, 180, 150});
  add(list, 40, 150, "list");

  auto card = make<Container>();  // a card from which the shape of a figure is erased
  card->addChild(make<Quad>(150, 150, 0xFFF4DC));
  auto silhouette = image("McFallingEye");
  silhouette->setPosition(35, 30);
  silhouette->setBlend(Blend::Erase);
  card->addChild(silhouette);
  add(card, 280, 150);

  auto outer = make<Container>(), inner = make<Container>();  // a clip inside another one, both rotated
  inner->addChild(make<Quad>(200, 200, 0xE0578A));
  inner->setPivot(100, 100);
  inner->setPosition(100, 100);
  inner->setRotation(30);
  inner->setClip(Rect{20, 20, 160, 160});
  outer->addChild(inner);
  outer->setClip(Rect{20, 40, 160, 120});
  outer->setRotation(-10);
  add(outer, 480, 170);

  auto cover = make<Shape>();
  cover->beginFill(0, 0.5);
  cover->drawRect(0, 0, kStageWidth, kStageHeight);
  cover->drawRoundRect(100, 430, 200, 120, 30, 30);
  cover->drawEllipse(560, 400, 260, 180);
  cover->endFill();
  add(cover, 0, 0, "cover");
});

}  // namespace
