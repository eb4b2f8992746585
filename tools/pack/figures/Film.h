#pragma once
// Reads the opening movie from content/art/movie/opening.txt, and computes what each frame shows. movie.md in the same
// folder explains the format.
#include <memory>

#include "pack/figures/Figure.h"

namespace pack {

// Additional channels of movie layers. They continue the enumeration `Channel`.
enum { kFade = kChannelCount, kZoom, kDo, kWithout, kFilmChannelCount };

class Film {
 public:
  static constexpr double kRate = 15, kWidth = 960, kHeight = 640;

  // A drawing that moves as a whole. Both areas are in its own coordinates.
  struct Part {
    std::string drawing;
    const Drawings::Drawing* sheet;
    bool lettered;
    base::Rect frame;             // the area that it may cover
    double scale = 0;             // the largest scale at which it is shown
    base::Rect visibleArea = {};  // the area that is on the stage in at least one frame
  };
  struct Draw {
    int part;
    base::Matrix transform;
    double alpha;
  };
  struct Sound {
    int frame;  // counted from 1
    std::string file;
  };
  struct Child {
    std::string name;
    int from, to;  // first and last frame in which it is visible
    std::vector<Draw> draws;
  };

  Film(Package& package, const Symbols& symbols, const MoveTables& tables);

  std::vector<Part> parts;
  std::vector<std::vector<Draw>> frames;  // each from back to front
  std::vector<Sound> sounds;
  std::vector<Child> children;

 private:
  struct Layer {
    std::string name, image;
    std::array<Keys, kFilmChannelCount> rows;
    std::map<std::string, std::string> options;  // the options from, to, on, about, left and still, if they are given
    int line = 0;

    double value(int channel, double time) const;
    const Key& wordAt(int channel, double time) const;  // the word that applies at `time`, such as a look
    double from() const;
    double to() const;
  };
  struct Scene {
    double length;
    Layer camera;
    std::vector<Layer> layers;
    std::vector<std::pair<double, std::string>> sounds;
  };
  // The picture that a layer shows at one time, in coordinates of its own drawing. `anchor` is the point that is placed
  // at the layer's x and y. Other layers can be attached to a part of a figure: `move` and `time` give its position.
  struct LayerContent {
    std::vector<Draw> draws;
    base::Point anchor;
    const Move* move = nullptr;
    double time = 0;
  };

  std::vector<Scene> read(const fs::path& file, Layer& button);
  static Layer readLayer(const std::vector<std::string>& words, int line);
  void renderScenes(const std::vector<Scene>& scenes);
  std::vector<Draw> renderFrame(const Scene& scene, double time);
  const Symbols::Symbol* symbolOf(const Layer& layer, const std::string& name, double time) const;
  LayerContent contentAt(const Layer& layer, double time);
  LayerContent textContent(const Layer& layer);
  LayerContent figureContent(const Layer& layer, const Symbols::Symbol& symbol, double time);
  const Move& moveOf(
      const std::string& figure, const std::string& action, const std::string& look, const std::string& without);
  int partIndex(const std::string& drawing, const Symbols::Symbol& symbol);
  void recordVisibleArea(const Draw& draw);

  Package& package_;
  const Symbols& symbols_;
  const MoveTables& tables_;
  std::map<std::string, int> partIndexes_;  // index in `parts`, by sheet and drawing
  std::map<std::string, std::unique_ptr<Figure>> figures_;
  std::map<std::vector<std::string>, std::unique_ptr<Move>> moves_;
};

}  // namespace pack
