#pragma once
// The help, whose pages are images that explain the game's rules. The player can turn the pages that are unlocked so
// far. A lesson shows a single page, and closes it by itself.
#include "engine/forms/LoadingAction.h"
#include "engine/forms/Single.h"

namespace rewards {

class FormHelp : public forms::Single<FormHelp> {
 public:
  // Both do nothing while a page is already open or loading.
  static void show(int page) { open(page, false); }
  static void openGuideFormHelp(int page) { open(page, true); }
  static void closeGuideFormHelp();

  FormHelp(int page, bool isLesson);

 private:
  static void open(int page, bool isLesson);
  void load();
  void loadPage(int page, int direction);
  void build() override;
  void back() override;
  void onDisposed() override;
  void addArrow(int direction);
  void turnPage(int direction);
  void slideIn(const base::Ref<media::Sprite>& page, int direction);
  void fail();

  int page_;
  const bool isLesson_;  // the page belongs to a lesson, and ignores touches
  forms::LoadingAction loading_;
  base::Ref<media::Sprite> shownPage_;
  base::Ref<platform::Container> arrows_;
};

}  // namespace rewards
