/*
 * Updates a gem's type and its fall under gravity, and sends events once the new state is set.
 */
#include "rules/board/ModelGem.h"

namespace board {
namespace {

constexpr double kGravity = 3000;  // px/s²

}  // namespace

void ModelGem::resetGemType(int type, int subType) {
  if (type != Cancelled) type_ = type;
  subType_ = isGemGeneral() && subType >= Plain && subType <= LType ? subType : Plain;
  events.send(Event::TypeChanged);
}

void ModelGem::cancel() {
  type_ = Cancelled;
  subType_ = Plain;
  isRemoving = true;
  isAttached = falling_ = false;
  events.send(Event::Cancelled);
  events.clear();
}

void ModelGem::startFreelyFall(double speed) {
  if (falling_) return;
  falling_ = true;
  speed_ = speed;
  events.send(Event::Falls);
}

void ModelGem::tick(int milliseconds) {
  if (!falling_) return;
  double seconds = milliseconds / 1000., target = GemCoord::getYLocFromRow(cell.row);
  // Speed grows before the gem moves: from rest, a 20 ms tick gives 60 px/s and 1.2 px.
  speed_ += kGravity * seconds;
  position_.y += speed_ * seconds;
  if (position_.y < target) return;
  // Cuts off any overshoot, since `canMatch` needs the gem to be exactly at its cell's position.
  position_.y = target;
  speed_ = 0;
  falling_ = false;
  events.send(Event::Landed);
}

}  // namespace board
