// Test scenes with animations from the package:
//
//   fighters    the frame animations of all units on the lane
//   skeletons   skeleton animations and particles
//   views       the same skeleton twelve times, with different settings, and a particle trail
#include "drive/Setup.h"
#include "engine/media/BitmapMovie.h"
#include "platform/display/Particles.h"
#include "platform/display/Skeleton.h"
#include "platform/files/Files.h"
#include "platform/time/AnimationClock.h"

namespace {

using namespace platform;

// Returns empty bytes if the file can't be read, so callers get no sign of a missing asset except
// an empty result.
base::Bytes read(const std::string& file) {
  return Files::read(Files::Place::Installation, file).value_or(base::Bytes());
}

// Falls back to an empty document if the file is missing or its XML can't be parsed.
Xml xmlOf(const std::string& file) { return Xml::parse(base::asText(read(file))).value_or(Xml()); }

// Has to run before a scene adds its figures, since later children of the stage are drawn over
// earlier ones.
void addBackground(std::uint32_t color) {
  Stage::current()->addChild(base::make<Quad>(kStageWidth, kStageHeight, color));
}

drive::Setup fighters("fighters", [] {
  addBackground(0xFFAB9B);
  const std::string image = "assets/lanx/modelsbitmapmovie/lanx_battle_unit_movie";
  auto atlas = base::make<media::BitmapDataAtlas>(Texture::fromBytes(read(image + ".atf")), xmlOf(image + ".xml"));
  int shown = 0;
  // Tries every number from 0 to 101. `%02d` pads to at least two digits, so the names run from
  // Action_00 over Action_99 to Action_101.
  for (int action = 0; action < 102; ++action) {
    char name[24];
    std::snprintf(name, sizeof name, "Action_%02d", action);
    auto frames = atlas->getBitmapFrameInfos(name, "_");
    // Numbers without frames are skipped before `shown` is raised, so they leave no gaps in the
    // grid.
    if (!frames || frames->frames.empty()) continue;
    auto movie = base::make<media::BitmapMovie_Timer>();
    movie->setResInfo(frames);
    movie->play();
    // Nine movies per row, placed by the count of those shown and not by the action number: the
    // eleventh has `shown` 10, which is column 1 of row 1, at (166, 146).
    movie->setPosition(60 + shown % 9 * 106, 78 + shown / 9 * 68);
    Stage::current()->addChild(movie);
    ++shown;
  }
});

drive::Setup skeletons("skeletons", [] {
  addBackground(0xC4ECE2);
  // `file` is a path below assets/ without its extension, because the texture, the atlas
  // description and the skeleton are three files with the same base name.
  struct Figure {
    const char *file, *animation;
    double x, y;
  };
  constexpr Figure figures[] = {
      {"patientmovie/GanMao", "JingXia", 90, 200},
      {"patientmovie/YouLing3", "DaiJi", 270, 200},
      {"patientmovie/CaiPanPVP", "QuWei", 450, 200},
      {"patientmovie/HellDoorXiaoChou", "DaXiao", 620, 190},
      {"patientmovie/FormLoadingMicro", "Loading", 760, 120},
      {"patientmovie/JianSheHongXin", "animation", 870, 120},
      {"patientmovie/VelbrookShadow", "XingZou", 130, 460},
      {"patientmovie/DaKaBi", "TieBianJin", 400, 420},
      {"patientmovie/JiaoMai", "ChuiLaBa", 620, 360},
      {"patientmovie/MovieMeiRiJiangLi", "RengQian", 760, 360},
      {"pvpres/charactershowmovie/CharacterShowMovie_11003", "QingZhu", 600, 560},
      {"pvpres/flowershowmovie/FlowerShowMovie_12003", "QuWei", 740, 560},
      {"patientmovie/QiaoChuiZi", "animation", 860, 480},
  };
  for (const Figure& it : figures) {
    std::string path = std::string("assets/") + it.file;
    auto atlas = base::make<TextureAtlas>(Texture::fromBytes(read(path + ".atf")), xmlOf(path + ".xml"));
    auto figure = base::make<SkeletonAnimation>(SkeletonData::fromJson(read(path + ".json"), atlas));
    figure->setAnimation(it.animation, true);
    figure->setPosition(it.x, it.y);
    Stage::current()->addChild(figure);
    // Being on the stage only makes a figure visible; the clock is what moves it. It gets a plain
    // pointer, so the reference that keeps the figure alive has to be held elsewhere, here by the
    // stage.
    AnimationClock::add(figure.get());
  }
  auto pictures = base::make<TextureAtlas>(
      Texture::fromBytes(read("assets/particleeffect/ParticalTexture.png")),
      xmlOf("assets/particleeffect/ParticalTexture.xml"));
  double x = 200;
  // Each name is used twice: for the picture in the shared atlas and for the .pex file with the
  // settings of the system.
  for (const char* kind : {"TrailStarWhite", "TrailStarPurple", "StarBottlePartical", "SuperTime"}) {
    auto system = base::make<ParticleSystem>(
        pictures->texture(kind), xmlOf(std::string("assets/particleeffect/") + kind + ".pex"));
    // `x` grows before it is used, so the emitters stand at 280, 360, 440 and 520.
    system->setEmitterX(x += 80);
    system->setEmitterY(580);
    system->start();
    Stage::current()->addChild(system);
    AnimationClock::add(system.get());
  }
});

drive::Setup views("views", [] {
  addBackground(0xC4ECE2);
  const std::string path = "assets/patientmovie/GanMao";
  auto atlas = base::make<TextureAtlas>(Texture::fromBytes(read(path + ".atf")), xmlOf(path + ".xml"));
  // Parsed once and shared by all twelve views; pose, mix and animation belong to the single view.
  auto data = SkeletonData::fromJson(read(path + ".json"), atlas);
  constexpr const char* animations[] = {"DaiJi", "JingXi", "JingXia", "QuWei"};
  for (int i = 0; i < 12; ++i) {
    // The last row gets a mix of 2 instead of 0.1, so that its change of animation below is slow
    // enough to watch.
    auto view = base::make<SkeletonAnimation>(data, SkeletonMix(i < 8 ? 0.1 : 2));
    // Four columns and three rows: view 6 is in column 2 of row 1, at (600, 410).
    view->setPosition(120 + i % 4 * 240, 200 + i / 4 * 210);
    view->setAnimation(animations[i % 4], true);
    // Gives each view a different starting time, so that they don't move in step. View 4 never
    // joins the clock and therefore stays in the pose it has at 1.2.
    view->advanceTime(i * 0.3);
    Stage::current()->addChild(view);
    if (i == 4) continue;  // this one isn't animated
    AnimationClock::add(view.get());
    if (i == 5) view->setScaleX(-1);
    if (i == 6) view->setScale(0.6);
    if (i == 7) view->setRotation(15);
    // Follows the first `setAnimation`, so there is something to blend from. View 8 goes from
    // DaiJi to JingXi, and view 11 wraps around from QuWei to DaiJi.
    if (i >= 8) view->setAnimation(animations[(i + 1) % 4], true);  // a slow transition from the first animation
  }
  auto pictures = base::make<TextureAtlas>(
      Texture::fromBytes(read("assets/particleeffect/ParticalTexture.png")),
      xmlOf("assets/particleeffect/ParticalTexture.xml"));
  auto trail = base::make<ParticleSystem>(
      pictures->texture("TrailStarPurple"), xmlOf("assets/particleeffect/TrailStarPurple.pex"));
  trail->setEmitterX(100);
  trail->setEmitterY(600);
  trail->start();
  Stage::current()->addChild(trail);
  AnimationClock::add(trail.get());
  // Two tweens instead of one, because x moves linearly while y uses the default easing. Both take
  // 0.6 and bring the emitter from (100, 600) to (860, 60).
  Tween::to(trail.get(), 0.6, {{prop::emitterX, 860}}, ease::linear);
  Tween::to(trail.get(), 0.6, {{prop::emitterY, 60}});
});

}  // namespace
