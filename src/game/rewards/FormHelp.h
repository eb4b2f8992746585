#pragma once
// Pages that explain a rule of the game, each a picture of its own. A player turns those that he has come to know; a
// lesson shows one alone, until it has said enough.
#include "engine/forms/Form.h"
#include "engine/forms/LoadingAction.h"

namespace rewards {

class FormHelp : public forms::Form {
 public:
  // While help is open or loading, a further call does nothing.
  static void show(int page) { open(page, false); }
  static void openGuideFormHelp(int page) { open(page, true); }
  static void closeGuideFormHelp();
  static void destroy();

  FormHelp(int page, bool guides);

 private:
  static void open(int page, bool guides);
  void load();
  void loadPage(int page, int side);
  void build() override;
  void back() override;
  void ended() override;
  void addArrow(int side);
  void turn(int side);
  void enter(const base::Ref<media::Sprite>& page, int side);
  void fail();

  int page_;
  const bool guides_;  // the page belongs to a lesson, and takes no touches
  forms::LoadingAction loading_;
  base::Ref<media::Sprite> shown_, next_;
  base::Ref<platform::Container> arrows_;
};

}  // namespace rewards
