#include "rules/board/ModelGem.h"

namespace board {
namespace {

constexpr double kGravity = 3000;  // px/s2

}  // namespace

void ModelGem::resetGemType(int type, int subType) {
  if (type != Cancelled) type_ = type;
  subType_ = isGemGeneral() && subType >= Plain && subType <= LType ? subType : Plain;
  told.send(News::Kind);
}

void ModelGem::cancel() {
  type_ = Cancelled;
  subType_ = Plain;
  isRemoving = true;
  isAttached = falling_ = false;
  told.send(News::Cancelled);
  told.clear();
}

void ModelGem::startFreelyFall(double speed) {
  if (falling_) return;
  falling_ = true;
  speed_ = speed;
  told.send(News::Falls);
}

void ModelGem::tick(int milliseconds) {
  if (!falling_) return;
  double seconds = milliseconds / 1000., target = GemCoord::getYLocFromRow(cell.row);
  speed_ += kGravity * seconds;
  position_.y += speed_ * seconds;
  if (position_.y < target) return;
  position_.y = target;
  speed_ = 0;
  falling_ = false;
  told.send(News::Landed);
}

void ModelGem::mark(bool& flag, bool value) {
  if (flag == value) return;
  flag = value;
  told.send(News::Marks);
}

}  // namespace board
