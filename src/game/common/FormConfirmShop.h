#pragma once
// Asks whether to buy, and shows the goods. While one question is open or loads, further requests are dropped.
#include <functional>
#include <string>

#include "engine/forms/Form.h"

namespace common {

class FormConfirmShop {
 public:
  // The shop describes its goods, as this room doesn't know them.
  struct Goods {
    std::function<void(std::function<void()> done)> load = {};     // loads what `box` needs, before it is called
    std::function<base::Ref<platform::DisplayObject>()> box = {};  // drawn around its origin, mostly above it
    double scale = 1, top = 40;
  };
  // Yes starts the purchase and leaves the box up: the buyer takes it down with `removeForm`, or calls
  // `again` when nothing came of it. Until then a second yes does nothing. No and the back key cancel; so do
  // pictures that fail.
  using Confirm = std::function<void(std::function<void()> again)>;
  static void show(const std::string& contentString, Confirm confirmFun, std::function<void()> cancelFun, Goods goods);
  static forms::Form* getExistInstance();  // the open or loading box, or none
  static void removeForm();                // closes the question without calling anybody
  static void setVisible(bool value);
};

}  // namespace common
