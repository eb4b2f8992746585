#pragma once
// What the patient wishes, in a cloud over his head: what, how much of it, and how long he waits.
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
  void stand(const resources::Place& foot);  // grows or moves there
  void leave(bool met);                      // shrinks away, or bursts

 private:
  void showIcon();
  void follow();
  std::string amount() const;

  base::Ref<hazards::CancelRequire> wish_;
  resources::Drawing drawing_;
  base::Ref<platform::TextField> count_, time_;
  bool leaving_ = false;
};

}  // namespace battleui
