#pragma once
// The images of one screen: an atlas for all languages, and an overlay with the images that contain text in the current
// language. Both are loaded by the first call of `initResource`.
#include <functional>
#include <string>
#include <vector>

#include "base/Scope.h"
#include "engine/media/BitmapDataAtlas.h"

namespace resources {

class ScreenAtlas {
 public:
  // `file` is the `data-atlas` of the screen's drawing, `second` that of another drawing used on the same screen.
  explicit ScreenAtlas(const char* file, const char* second = "") : file_(file), second_(second) {
    all().push_back(this);
  }

  // Calls `done` once, even if a file is missing; `picture` then returns null for its images.
  void initResource(const base::Life& life, std::function<void()> done);
  bool isLoaded() const { return bool(atlas_); }
  void clear();
  // Windows call `addUser` when they open and `removeUser` when they close. Several windows can share an atlas; when
  // the last one closes, the atlas is cleared.
  void addUser() { ++users_; }
  void removeUser() {
    if (--users_ == 0) clear();
  }
  static void clearAll();

  base::Ref<media::BitmapData> picture(const std::string& name) const;  // from the overlay or an atlas; null if missing
  media::AnimationRes movie(const std::string& prefix, bool backwards = false) const;
  std::vector<base::Ref<media::BitmapData>> series(const std::string& prefix) const;

  const char* file() const { return file_; }
  static std::vector<ScreenAtlas*>& all() {
    static std::vector<ScreenAtlas*> atlases;
    return atlases;
  }

 private:
  struct WaitingCaller {
    base::Life life;
    std::function<void()> done;
  };
  const char *file_, *second_;
  int users_ = 0;
  void load();
  bool cleared_ = false;                // `clear` was called during the current load
  std::vector<WaitingCaller> waiting_;  // never empty during a load
  base::Ref<media::BitmapDataAtlas> atlas_, overlay_, secondAtlas_;
};

}  // namespace resources
