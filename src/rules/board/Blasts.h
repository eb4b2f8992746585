#pragma once
// Removes gems. Normally, a special gem fires when it is removed: it removes other gems, which can fire in turn. The
// board lets gems fall only when all of this is over.
#include <span>

#include "rules/arena/Arena.h"
#include "rules/board/ModelGem.h"

namespace board {

class GemMapData;

class Blasts {
 public:
  explicit Blasts(GemMapData& board) : board_(board) {}

  // Removes a gem; a special one fires. `waits`: no gem falls until this one has faded out. If a special gem fires,
  // gems always wait until that is over.
  void remove(ModelGem& gem, bool waits = true);
  void cancelAsNormal(ModelGem& gem, bool waits = true);  // a special gem doesn't fire
  void cancelAsMirage(ModelGem& gem, bool waits = true);
  void vanish(ModelGem& gem);  // removes a mirage whose time is up; it doesn't count in statistics and goals

  // Whether swapping these two always has an effect, even without a match: a rainbow flower with any gem, or two
  // special gems.
  static bool isPair(const ModelGem& gem1, const ModelGem& gem2);
  // Triggers the combined effect of such a pair. Returns false and does nothing for other gems.
  bool firePair(ModelGem& gem1, ModelGem& gem2);

 private:
  void fireStripe(ModelGem& gem, bool strengthen = false);
  void fireLType(ModelGem& gem, bool strengthen = false);
  void fireColorful(ModelGem& gem, int color);
  void removeAll(ModelGem& gem);

  Gems targets(const Cells& cells) const;  // gems in these cells that can still be removed
  Gems gemsOfColor(int color) const;
  int randomColor() const;  // one of the colors on the board, or -1 if there is none
  void blast(const Cells& range, Gems targets, int delay);
  void fade(ModelGem& gem, bool waits);

  GemMapData& board_;
};

}  // namespace board
