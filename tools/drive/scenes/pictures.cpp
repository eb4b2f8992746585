// Test scene "pictures": images with each transformation, tint, clip and mask that the stage offers.
#include "drive/Setup.h"
#include "engine/media/Bitmap.h"
#include "engine/media/BitmapMovie.h"
#include "platform/display/Image.h"
#include "platform/files/Files.h"

namespace {

using namespace platform;
using media::Bitmap, media::BitmapDataAtlas;

// `base` is a path without its ending: ".atf" holds the picture and ".xml" the regions in it. A
// file that can't be read counts as empty, and XML that doesn't parse becomes an empty document,
// so a missing file doesn't stop the scene at this point.
base::Ref<BitmapDataAtlas> atlas(const std::string& base) {
  auto read = [](const std::string& file) {
    return Files::read(Files::Place::Installation, file).value_or(base::Bytes());
  };
  auto texture = Texture::fromBytes(read(base + ".atf"));
  auto xml = Xml::parse(base::asText(read(base + ".xml")));
  return base::make<BitmapDataAtlas>(texture, xml ? *xml : Xml());
}

drive::Setup pictures("pictures", [] {
  Stage& stage = *Stage::current();
  auto login = atlas("assets/gemui_vexel/formlogin/FormLogin");
  // Returns the object, so that a call can be appended, as the mirrored image below does with
  // `setScaleX`.
  auto add = [&](const base::Ref<DisplayObject>& object, double x, double y) {
    object->setPosition(x, y);
    stage.addChild(object);
    return object;
  };
  auto bitmap = [&](const char* name) { return base::make<Bitmap>(login->getBitmapdata(name)); };
  add(bitmap("ImageBack"), 0, 0);
  add(bitmap("cellRight"), 40, 40);
  // The negative scale mirrors the image about its own origin, so it extends to the left of x =
  // 240.
  add(bitmap("cellRight"), 240, 40)->setScaleX(-1);
  auto tinted = bitmap("cellRight");
  tinted->setTint(0x777777);
  add(tinted, 260, 40);
  auto turned = bitmap("BtnSetting");
  turned->setPivot(44, 44);
  turned->setRotation(30);
  add(turned, 420, 80);
  // The inner rectangle begins 30 from the left and top and measures 12 by 12. It stretches to
  // fill 300 by 120, while the corners keep their size.
  add(base::make<NineSlice>(login->getBitmapdata("bgLoginBox"), base::Rect{30, 30, 12, 12}, 300, 120), 500, 20);

  auto clipped = base::make<Container>();  // a rotated clip
  auto back = bitmap("bgLoginBox");
  clipped->addChild(back);
  clipped->setClip(base::Rect{40, 20, 200, 100});
  clipped->setRotation(15);
  add(clipped, 60, 180);

  auto masked = bitmap("newGame");
  // The mask is handed over without being added to the stage, so it has no place there as an image
  // of its own.
  masked->setMask(bitmap("BtnSystem"));
  add(masked, 380, 200);
  auto erased = bitmap("McFallingEye");
  erased->setBlend(Blend::Erase);
  add(erased, 560, 200);
  auto scrolled = base::make<Container>();
  scrolled->addChild(bitmap("ImageBack"));
  scrolled->setScroll(base::Rect{600, 360, 200, 160});
  add(scrolled, 700, 180);
  add(base::make<Quad>(100, 60, 0x66CCFF, 0.5), 40, 500);

  auto stretched = bitmap("BtnSetting");
  stretched->setWidth(160);
  stretched->setHeight(50);
  add(stretched, 180, 500);
  // An image whose transparent border was trimmed in the atlas: first at its original size, then without the border.
  auto cut = login->getBitmapFrameInfos("Action_01", "_")->frames[0];
  // `cut` still knows its trimmed border. The second texture is a region over all of its stored
  // pixels, with their size from `regionInRoot`, and so has no border.
  for (auto& texture : {cut, Texture::region(cut, {0, 0, cut->regionInRoot().width, cut->regionInRoot().height})}) {
    double x = texture == cut ? 600 : 780;
    // The half-transparent quad has the full size of the texture and lies behind the image, so a
    // border shows up as a white margin.
    add(base::make<Quad>(texture->width(), texture->height(), 0xFFFFFF, 0.5), x, 440);
    add(base::make<Bitmap>(texture), x, 440);
  }

  auto movie = base::make<media::BitmapMovie_Timer>();
  movie->setResInfo(login->getBitmapFrameInfos("Action_01", "_"));
  movie->name = "monster";
  movie->play();
  add(movie, 400, 440);
});

}  // namespace
