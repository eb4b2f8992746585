#pragma once
// Asks whether to buy something, and shows it. While one question is open or loading, further ones are ignored.
#include <functional>
#include <string>

#include "engine/forms/Form.h"

namespace common {

class FormConfirmShop {
 public:
  // Functions that show the goods on offer. The shop passes them, because this module doesn't know the shop's goods.
  struct Goods {
    std::function<void(std::function<void()> done)> load = {};  // called first, to load what `box` needs
    // Creates the image of the goods. Its origin is the middle of its lower edge.
    std::function<base::Ref<platform::DisplayObject>()> box = {};
    double scale = 1, top = 40;
  };
  // `confirmFun` is called when the player says yes. The question stays open until the caller closes it with
  // `removeForm`. `cancelFun` is called for "No" and for the back key, and also if the images can't be loaded.
  static void show(
      const std::string& contentString, std::function<void()> confirmFun, std::function<void()> cancelFun, Goods goods);
  static forms::Form* getExistInstance();  // even if it is still loading; null if there is none
  static void removeForm();                // closes the question without a callback
  static void setVisible(bool value);
};

}  // namespace common
