#pragma once
// How gems go: plainly, or firing what they hold. A special gem that is hit fires in turn. All of it belongs to one
// wave, which the board ends when nobody holds it any more.
#include <span>

#include "rules/arena/Arena.h"
#include "rules/board/ModelGem.h"

namespace board {

class GemMapData;

class Blasts {
 public:
  explicit Blasts(GemMapData& board) : board_(board) {}

  // The wave waits until the gem has faded; special ones are waited for until their own blast is over.
  void remove(ModelGem& gem, bool waits = true);
  void cancelAsNormal(ModelGem& gem, bool waits = true);  // fires nothing
  void cancelAsMirage(ModelGem& gem, bool waits = true);
  void vanish(ModelGem& gem);  // removes a mirage whose rounds are over; it counts for nothing

  // A colourful gem and any other, or two special ones: swapped, they always act.
  static bool isPair(const ModelGem& gem1, const ModelGem& gem2);
  // What they do together. False, and nothing happens, when they are no such pair.
  bool pair(ModelGem& gem1, ModelGem& gem2);

 private:
  void fireStripe(ModelGem& gem, bool strengthen = false);
  void fireLType(ModelGem& gem, bool strengthen = false);
  void fireColorful(ModelGem& gem, int color);
  void sweep(ModelGem& gem);

  Gems targets(const Cells& cells) const;  // the gems in these cells that aren't picked for removal yet
  Gems ofColor(int color) const;
  int anyColor() const;  // -1: none on the board
  void blast(const Cells& range, Gems targets, int delay);
  void fade(ModelGem& gem, bool waits);

  GemMapData& board_;
};

}  // namespace board
