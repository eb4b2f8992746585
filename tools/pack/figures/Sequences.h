#pragma once
// Pictures that follow one another, for the frame animations of the game.
#include "pack/figures/Figure.h"
#include "pack/figures/Sheets.h"

namespace pack {

struct Sequence {
  std::string name;
  base::Rect frame;  // room for every picture, from the point that stands on the object's place
  base::Rect least;  // frame of the drawing itself, from that point
  double delay;      // ms
  int hit;           // number of the picture with the blow, from 1; 0: none
  const Drawings::Drawing* sheet;
  std::vector<std::string> pictures;  // drawings about that same point
};

// A figure in an action.
Sequence posed(const Sheets& sheets, const Tables& tables, const std::string& figure, const std::string& action);
// The frames NAME-1, NAME-2 … of a sheet, turned by some degrees.
Sequence drawn(const Sheets& sheets, const std::string& name, double turn = 0);

// One atlas file with all its sequences.
struct Image {
  std::string file;  // in the package
  double density;
  std::vector<Sequence> sequences;
};

std::string figureOf(int art);  // the drawing of a unit: unit-7, germ-3
std::vector<Image> unitImages(const Sheets& sheets, const Tables& tables);
std::vector<Image> effectImages(const Sheets& sheets);
Image cellImage(const Sheets& sheets, const Tables& tables);
std::vector<Image> pointerImages(const Sheets& sheets, const Tables& tables);

std::string actionName(int number);  // Action_07

}  // namespace pack
