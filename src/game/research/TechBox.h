#pragma once
// The box of a line of research: its picture and name, the level that the player has reached, and the next level's
// price. The data of all lines must be loaded already.
#include <functional>
#include <optional>

#include "engine/forms/View.h"
#include "engine/resources/Drawing.h"
#include "rules/tables/DataTechLine.h"

namespace research {

class TechBox : public forms::View {
 public:
  explicit TechBox(int techType);
  void onCreate() override;

  int techType() const { return techType_; }
  std::function<void()> changed;  // called when the level has risen
  std::string baseDescription() const;
  int level() const { return techInfo_ ? techInfo_->level : -1; }
  bool isTop() const { return techInfo_ && (level() + 1 >= maxLevel_ || techInfo_->gold_required < 0); }
  // With `offersGold`, the player can buy gold if there isn't enough. `callback` is called with the result of
  // `Progress::upgradeTech`.
  void upgradeTech(bool offersGold, std::function<void(int result)> callback = {});

 private:
  void addPictures();
  void refreshBox();
  void handleResult(int result, bool offersGold);
  void offerGold();

  const int techType_;
  resources::Drawing drawing_;
  base::Ref<media::Bitmap> back_;
  base::Ref<platform::TextField> level_, cost_;
  std::optional<tables::TechInfoDetail> techInfo_;  // the player's level in this line, with the price of the next one
  int maxLevel_ = 0;
};

}  // namespace research
