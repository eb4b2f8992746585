#pragma once
// The campaign's stages, hung on a rope that is dragged along.
#include "engine/forms/DragStrip.h"

namespace menu {

class StagePage : public forms::View {
 public:
  explicit StagePage(std::function<void(int stage)> open) : open_(std::move(open)) {}
  void onCreate() override;

 private:
  void addMode(const char* picture, const char* word);
  void addStage(int stage);

  std::function<void(int stage)> open_;
  base::Ref<forms::DragStrip> strip_;
};

}  // namespace menu
