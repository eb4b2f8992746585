/*
 * Forwards what the physics sets on its target to a display object. Only the position is changed
 * on the way: 3.7 becomes 3, and -3.7 becomes -3.
 */
#pragma once
// Lets a displayed object follow a `core::PhysicsItem`. Its position is rounded toward zero to whole units.
#include "base/Numbers.h"
#include "engine/core/PhysicsManager.h"
#include "platform/display/DisplayObject.h"

namespace media {

class PhysicsPicture : public core::PhysicsTarget {
 public:
  explicit PhysicsPicture(base::Ref<platform::DisplayObject> picture) : picture_(std::move(picture)) {}
  void setX(double value) override { picture_->setX(base::truncate(value)); }
  void setY(double value) override { picture_->setY(base::truncate(value)); }
  void setRotation(double value) override { picture_->setRotation(value); }
  void setAlpha(double value) override { picture_->setAlpha(value); }
  void setScaleX(double value) override { picture_->setScaleX(value); }
  void setScaleY(double value) override { picture_->setScaleY(value); }
  void setVisible(bool value) override { picture_->setVisible(value); }
  void removeFromParent() override { picture_->removeFromParent(); }

 private:
  // Held strongly, so the picture outlives its removal from the parent for as long as this object
  // exists. It must not be null, because the methods don't check it.
  base::Ref<platform::DisplayObject> picture_;
};

}  // namespace media
