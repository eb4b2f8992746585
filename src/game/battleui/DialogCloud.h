#pragma once
// A cloud over the patient's head with one wish: an icon, how much is needed, and how much time is left.
#include "engine/forms/View.h"
#include "engine/resources/Drawing.h"
#include "rules/hazards/CancelRequireManager.h"

namespace battleui {

class DialogCloud : public forms::View {
 public:
  DialogCloud(base::Ref<hazards::CancelRequire> wish, const resources::Drawing& drawing)
      : wish_(std::move(wish)), drawing_(drawing) {}
  void onCreate() override;
  const hazards::CancelRequire& wish() const { return *wish_; }
  void moveTo(const resources::Place& foot);  // grows at this point, or moves there if it is already visible
  void leave(bool isMet);                     // a fulfilled wish shrinks away, a failed one bursts

 private:
  void showIcon();
  void update();
  std::string amount() const;

  base::Ref<hazards::CancelRequire> wish_;
  resources::Drawing drawing_;
  base::Ref<platform::TextField> count_, time_;
  bool isLeaving_ = false;
};

}  // namespace battleui
