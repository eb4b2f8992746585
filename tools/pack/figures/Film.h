#pragma once
// The timeline of a movie, as content/art/movie/opening.txt has it; movie.md beside it says what its lines mean.
#include <memory>

#include "pack/figures/Figure.h"

namespace pack {

// Channels of a layer beyond those of the moves.
enum { kFade = kChannels, kZoom, kDo, kWithout, kFilmChannels };

class Film {
 public:
  static constexpr double kRate = 15, kWidth = 960, kHeight = 640;

  // A drawing that moves as a whole, in the pixels of its sheet.
  struct Part {
    std::string drawing;
    const Drawings::Drawing* sheet;
    bool lettered;
    base::Rect frame;      // room that it may take
    double scale = 0;      // the largest in which it shows
    base::Rect seen = {};  // what of its plane is on the stage at some time
  };
  struct Draw {
    int part;
    base::Matrix place;
    double alpha;
  };
  struct Sound {
    int frame;  // from 1
    std::string file;
  };
  struct Child {
    std::string name;
    int from, to;  // frames in which it is seen
    std::vector<Draw> draws;
  };

  Film(Package& package, const Sheets& sheets, const Tables& tables);

  std::vector<Part> parts;
  std::vector<std::vector<Draw>> frames;  // from the back to the front
  std::vector<Sound> sounds;
  std::vector<Child> children;

 private:
  struct Layer {
    std::string name, what;
    std::array<Keys, kFilmChannels> rows;
    std::map<std::string, std::string> options;  // from, to, on, about, left, still
    int line = 0;

    double value(int channel, double time) const;
    const Key& word(int channel, double time) const;  // of what changes at once
    double from() const;
    double to() const;
  };
  struct Scene {
    double length;
    Layer camera;
    std::vector<Layer> layers;
    std::vector<std::pair<double, std::string>> sounds;
  };
  // A layer at a moment: what it shows in its own pixels, the point that lies at x, y, and how parts lie in it.
  struct Shown {
    std::vector<Draw> draws;
    base::Point about;
    const Move* move = nullptr;
    double time = 0;
  };

  std::vector<Scene> read(const fs::path& file, Layer& button);
  static Layer layerOf(const std::vector<std::string>& words, int line);
  void film(const std::vector<Scene>& scenes);
  std::vector<Draw> frame(const Scene& scene, double time);
  const Sheets::Symbol* symbolOf(const Layer& layer, const std::string& name, double time) const;
  Shown show(const Layer& layer, double time);
  Shown showText(const Layer& layer);
  Shown showFigure(const Layer& layer, const Sheets::Symbol& symbol, double time);
  const Move& move(
      const std::string& figure, const std::string& action, const std::string& look, const std::string& without);
  int part(const std::string& drawing, const Sheets::Symbol& symbol);
  void look(const Draw& draw);

  Package& package_;
  const Sheets& sheets_;
  const Tables& tables_;
  std::map<std::string, int> numbers_;  // of drawings with their sheet in front
  std::map<std::string, std::unique_ptr<Figure>> figures_;
  std::map<std::vector<std::string>, std::unique_ptr<Move>> moves_;
};

}  // namespace pack
