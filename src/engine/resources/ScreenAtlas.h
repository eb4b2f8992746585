#pragma once
// The pictures of one screen: its atlas, and what is lettered from the current language's overlay. Loaded at the first
// request; later ones join it or are answered at once.
#include <functional>
#include <string>
#include <vector>

#include "base/Scope.h"
#include "engine/media/BitmapDataAtlas.h"

namespace resources {

class ScreenAtlas {
 public:
  // The `data-atlas` of the screen's drawing, and of a second drawing on the same screen.
  explicit ScreenAtlas(const char* file, const char* second = "") : file_(file), second_(second) {
    all().push_back(this);
  }

  // Answers once, also when a file is missing: its pictures are then none.
  void initResource(const base::Life& life, std::function<void()> done);
  bool isLoaded() const { return state_ == Loaded; }
  void clear();
  // For windows, of which several may share an atlas: the last one to close clears it.
  void use() { ++users_; }
  void leave() {
    if (--users_ == 0) clear();
  }
  static void clearAll();

  base::Ref<media::BitmapData> picture(const std::string& name) const;  // by its own name, from whichever atlas has it
  media::AnimationRes movie(const std::string& prefix, bool backwards = false) const;
  std::vector<base::Ref<media::BitmapData>> series(const std::string& prefix) const;

  const char* file() const { return file_; }
  static std::vector<ScreenAtlas*>& all() {
    static std::vector<ScreenAtlas*> atlases;
    return atlases;
  }

 private:
  enum State { Empty, Loading, Loaded };
  struct Waiting {
    base::Life life;
    std::function<void()> done;
  };
  const char *file_, *second_;
  State state_ = Empty;
  int users_ = 0;
  void load();
  bool cleared_ = false;  // while it was loading
  std::vector<Waiting> waiting_;
  base::Ref<media::BitmapDataAtlas> atlas_, overlay_, extra_;
};

}  // namespace resources
