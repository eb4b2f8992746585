// Test scene "characters": figures with several actions, facing left and right, and a flying figure that leaves a
// trail.
#include "drive/Setup.h"
#include "engine/media/Character_Animation.h"
#include "engine/media/TweenShadowVexel.h"
#include "platform/display/Image.h"
#include "platform/files/Files.h"
#include "platform/time/Tween.h"

namespace {

using namespace platform;

// Builds the action table for one figure from the .xml and .atf files that share its name. The
// scene calls it once per row, and the seven figures of that row share the result.
media::ActionTable actions(const std::string& name) {
  auto read = [&](const char* extension) {
    auto bytes = Files::read(Files::Place::Installation, "assets/lanx/modelsbitmapmovie/" + name + extension);
    // A file that can't be read counts as empty bytes, and XML that can't be parsed becomes an
    // empty document below.
    return bytes.value_or(base::Bytes());
  };
  auto xml = Xml::parse(base::asText(read(".xml"))).value_or(Xml());
  media::BitmapDataAtlas atlas(Texture::fromBytes(read(".atf")), xml);
  return atlas.getMultiBitmapFrameInfos(0, 2);
}

drive::Setup characters("characters", [] {
  Stage& stage = *Stage::current();
  stage.addChild(base::make<Quad>(kStageWidth, kStageHeight, 0xFFAB9B));
  auto add = [&](const media::ActionTable& table, double x, double y, bool forward) {
    auto figure = base::make<media::Character_Animation>(40, table, forward);
    figure->setPosition(x, y);
    stage.addChild(figure);
    return figure;
  };
  int row = 0;
  for (const char* name : {"BaoDe", "XinShu", "DaJiangShi"}) {
    auto table = actions(name);
    double y = 170 + 200 * row++;
    // Each action takes 200 pixels, with the figure facing left 90 pixels beside its twin: action
    // 1 stands at x 310 and 400.
    for (int action = 0; action < 3; ++action)
      for (bool forward : {true, false}) add(table, 110 + action * 200 + !forward * 90, y, forward)->gotoAction(action);
    auto changing = add(table, 720, y, true);  // strikes once, then turns around and walks
    // Captures a plain pointer, because a reference in the figure's own callback could keep the
    // figure alive forever.
    changing->gotoActionThenChangeDo(1, 0, [changing = changing.get()] { changing->setOrient(false); });
  }

  auto flying = add(actions("BaoDe"), 780, 560, false);
  flying->gotoAction(0);
  Tween::to(flying.get(), 1.2, {{prop::x, 920}, {prop::y, 160}});
  // Static, so that the trail outlives this function. Its `completed` callback drops the
  // reference.
  static base::Ref<media::TweenShadowVexel> trail;
  trail = base::make<media::TweenShadowVexel>(flying.get(), 60, 600, 1.3, 0x66CCFF);
  trail->start({.duration = 1200, .completed = [] { trail = nullptr; }});
});

}  // namespace
