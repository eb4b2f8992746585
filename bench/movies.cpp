// Measures how long it takes to animate and paint a frame with a hundred frame animations.
#include <fmt/format.h>

#include <algorithm>
#include <filesystem>

#include "Measure.h"
#include "engine/media/BitmapMovie.h"
#include "platform/display/Painter.h"
#include "platform/files/Files.h"
#include "platform/time/AnimationClock.h"

using namespace platform;

namespace {

base::Ref<media::BitmapDataAtlas> fighters() {
  auto read = [](const char* extension) {
    auto bytes = Files::read(
        Files::Place::Installation, std::string("assets/lanx/modelsbitmapmovie/lanx_battle_unit_movie") + extension);
    return bytes.value_or(base::Bytes());
  };
  return base::make<media::BitmapDataAtlas>(
      Texture::fromBytes(read(".atf")), Xml::parse(base::asText(read(".xml"))).value_or(Xml()));
}

}  // namespace

int main() {  // run it in the project's folder, which contains `package/`
  Files::setFolders("package", std::filesystem::temp_directory_path());
  auto atlas = fighters();
  auto stage = base::make<Stage>();
  for (int i = 0; i < 100; ++i) {
    auto movie = base::make<media::BitmapMovie_Timer>();
    movie->setResInfo(atlas->getBitmapFrameInfos(fmt::format("Action_{:02}", i % 30), "_"));
    movie->setPosition(i % 10 * 96, i / 10 * 64);
    movie->play();
    stage->addChild(movie);
  }
  DrawList list;
  std::vector<double> times;
  for (int frame = 0; frame < 600; ++frame) {
    double start = processorTime();
    AnimationClock::advance(1 / 60.);
    DisplayObject::sendFrames();
    list.reset();
    Painter(list, {}).paint(*stage);
    times.push_back(processorTime() - start);
  }
  std::sort(times.begin(), times.end());
  fmt::print(
      "100 animations: median {:.3f} ms, worst {:.3f} ms, {} quads in {} draw calls\n", times[300], times.back(),
      list.vertices.size() / 4, list.drawCalls());
  return 0;
}
