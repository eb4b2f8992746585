#pragma once
// Sequences of pictures, for the frame animations of the game.
#include "pack/figures/Figure.h"
#include "pack/figures/Symbols.h"

namespace pack {

struct Sequence {
  std::string name;
  base::Rect frame;     // area of every picture, relative to the object's position in the game
  base::Rect minFrame;  // area of the drawing without movement, relative to the same point
  double delay;         // ms from one picture to the next
  int hit;              // number of the picture that shows the hit, counted from 1; 0: none
  const Drawings::Drawing* sheet;
  std::vector<std::string> pictures;  // SVG text of each picture, relative to the same point
};

// Returns the pictures of a figure's action.
Sequence actionSequence(
    const Symbols& symbols, const MoveTables& tables, const std::string& figure, const std::string& action);
// Returns the symbols NAME-1, NAME-2 … as a sequence, rotated by `turn` degrees, which must be a multiple of 90.
Sequence effectSequence(const Symbols& symbols, const std::string& name, double turn = 0);

// One atlas file with all its sequences.
struct AnimationAtlas {
  std::string file;  // in the package
  double density;
  std::vector<Sequence> sequences;
};

std::string figureOf(int art);  // name of a unit's drawing, such as unit-7 or germ-3
std::vector<AnimationAtlas> unitAtlases(const Symbols& symbols, const MoveTables& tables);
std::vector<AnimationAtlas> effectAtlases(const Symbols& symbols);
AnimationAtlas gemAtlas(const Symbols& symbols, const MoveTables& tables);
std::vector<AnimationAtlas> pointerAtlases(const Symbols& symbols, const MoveTables& tables);

std::string actionName(int number);  // such as Action_07

}  // namespace pack
