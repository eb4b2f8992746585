#pragma once
// The masks of a guide, by name. They know where the player may touch, and whether a task can still be done.
//
// A mask blocks the guide until the player has done its task, which means that one of its targets has been used. A mask
// with `maskOnly` has no task, and never blocks.
#include <map>
#include <string>

#include "game/guide/ScreenBlock.h"

namespace guide {

class Masks : public platform::Container {
 public:
  // Replaces an earlier mask with this name.
  ScreenBlock& add(const std::string& name, ScreenBlock::Callback targetCallBack, const ScreenBlock::Options& options);
  ScreenBlock* find(const std::string& name) const;  // null if there is none with this name
  void remove(const std::string& name);
  void removeAll();

  // Whether a mask with a task is visible. The player can also do the task of an invisible one, but doesn't have to.
  bool isBlocking() const;
  bool isInHole(base::Point position) const;  // whether this point is in a hole for a task
  // Whether a task can still be done: by the player in a hole of its mask or, if there is none, by the running battle.
  bool isTaskPossible() const;

 private:
  // Whether this is true for any mask that has a task.
  bool anyTask(const std::function<bool(const ScreenBlock&)>& condition) const;

  std::map<std::string, base::Ref<ScreenBlock>> masks_;
};

}  // namespace guide
