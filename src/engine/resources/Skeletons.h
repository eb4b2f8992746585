#pragma once
// Figures in parts by their number: patients, mascots, spinners.
#include "engine/loading/DataMainBase.h"
#include "platform/display/Skeleton.h"

namespace resources {

class DataPatientMovieResource : public loading::DataMainBase<base::Ref<platform::SkeletonData>> {
 public:
  static DataPatientMovieResource& instance();
  struct Row {
    std::uint32_t id;
    const char* file;
  };
  static const std::vector<Row>& rows();

 protected:
  void _getSingleServerData(std::uint32_t key, std::function<void()> done) override;
};

// A figure that plays one animation on and on as soon as it is there. None when there is no such figure.
void createSimpleAnimationMovie(const base::Life& life, std::uint32_t key,
                                std::function<void(base::Ref<platform::SkeletonAnimation>)> done,
                                const std::string& animation = "animation", bool loop = true);

}  // namespace resources
