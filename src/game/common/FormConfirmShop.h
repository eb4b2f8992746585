#pragma once
// Asks whether to buy something, and shows it. While one question is open or loading, further ones are ignored.
#include <functional>
#include <string>

#include "engine/forms/Form.h"

namespace common {

class FormConfirmShop {
 public:
  struct Goods {
    // Creates the image of the goods, which this module doesn't know. Its origin is the middle of its lower edge.
    std::function<base::Ref<platform::DisplayObject>()> box = {};
    double scale = 1, top = 40;
  };
  // `confirmFun` is called each time the player says yes. The question stays open until the caller closes it with
  // `removeForm`. `cancelFun` is called for "No" and for the back key. Images that can't be loaded are left out.
  static void show(
      const std::string& contentString, std::function<void()> confirmFun, std::function<void()> cancelFun, Goods goods);
  static forms::Form* getExistInstance();  // even if it is still loading; null if there is none
  static void removeForm();                // closes the question without a callback
  static void setVisible(bool value);
};

}  // namespace common
