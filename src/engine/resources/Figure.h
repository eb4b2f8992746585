#pragma once
// Figures with animated parts, by number: patients, mascots, loading animations. A `Figure` can be positioned and
// scaled immediately; it appears once its files have been loaded.
#include <optional>

#include "engine/resources/AssetTable.h"

namespace resources {

extern SkeletonTable DataPatientMovieResource;

class Figure : public platform::Container {
 public:
  explicit Figure(
      std::uint32_t key, std::string animation = "animation", SkeletonTable& table = DataPatientMovieResource)
      : table_(table), key_(key), animation_(std::move(animation)) {}
  void onCreate() override;

  void play(const std::string& animation, bool loop = true);
  platform::SkeletonAnimation* movie() const { return movie_.get(); }  // null until the figure has been loaded
  // Scales the figure to this width, and puts its upper left corner at the origin. Without this call, the figure keeps
  // the size and origin of its file.
  void fit(double width);

 private:
  void applyWidth();
  SkeletonTable& table_;
  std::uint32_t key_;
  std::string animation_;
  bool loop_ = true;
  std::optional<double> width_;
  base::Ref<platform::SkeletonAnimation> movie_;
  base::Scope scope_;
};

}  // namespace resources
